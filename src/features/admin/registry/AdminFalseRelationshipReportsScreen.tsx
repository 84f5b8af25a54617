/*
 * Lists reports of false relationships with a status filter and opens one of them in a sheet,
 * where it is decided. Pressing a card stores the report as the selection; the sheet is then drawn
 * from what asListed makes of that selection and the list. Closing the sheet clears the selection,
 * and the sheet calls the same function after a successful decision.
 */
import { useState } from 'react'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { asListed, useStatusCounts } from '#/features/admin/staffPages'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { ListRow } from '#/ui/ListRow'
import { PickOne } from '#/ui/Pick'
import { Text } from '#/ui/Text'
import { FalseReportSheet } from './FalseReportSheet'
import { type FalseReport, type ReportStatus, reportTones, useFalseReports } from './falseReports'

const TITLE = 'False Relationship Reports'

/**
 * Null stands for no filter, both here and in the state and the query that take this value.
 */
const filters: { value: ReportStatus | null; title: string }[] = [
  { value: null, title: 'All' },
  { value: 'pending', title: 'Pending' },
  { value: 'reviewing', title: 'Reviewing' },
  { value: 'resolved', title: 'Resolved' },
  { value: 'dismissed', title: 'Dismissed' },
]

/** Where staff decide about relationships that somebody called false. */
export const AdminFalseRelationshipReportsScreen = () => (
  <StaffGate title={TITLE} text="You don't have admin permissions" atLeast="moderator">
    <Reports />
  </StaffGate>
)

function Reports() {
  const [status, setStatus] = useState<ReportStatus | null>(null)
  const [selected, setSelected] = useState<FalseReport | null>(null)
  const reports = useFalseReports(status)
  // The sheet depends on this and not on `selected` itself, so it shows only while asListed gives
  // a report back.
  const report = asListed(reports, selected)
  // Only the two statuses that still await a decision are counted; the other filters never carry a
  // number.
  const { data: counts } = useStatusCounts('false_relationship_reports', ['pending', 'reviewing'])

  /** What waits is counted where it is listed. */
  const titleOf = ({ value, title }: (typeof filters)[number]) => {
    // With 4 pending and 2 reviewing, All shows "Pending (4)" and "Reviewing (2)". With Pending
    // chosen, Reviewing gets 0 and loses its number. For All, Resolved and Dismissed the lookup
    // finds nothing, so their titles stay plain; the cast only lets them be looked up.
    const count = status === null || status === value ? counts?.get(value as 'pending') : 0
    return count ? `${title} (${count})` : title
  }

  return (
    <StaffList
      title={TITLE}
      query={reports}
      onFailure={() => alert('Error', 'Failed to load reports')}
      renderItem={report => <ReportCard report={report} onPress={() => setSelected(report)} />}
      empty={<EmptyState icon="warning-outline" title="No reports found" />}
      header={
        <PickOne
          label="Status"
          options={filters.map(filter => ({ ...filter, title: titleOf(filter) }))}
          value={status}
          onChange={setStatus}
        />
      }
    >
      {report && <FalseReportSheet report={report} onClose={() => setSelected(null)} />}
    </StaffList>
  )
}

function ReportCard({ report, onPress }: { report: FalseReport; onPress: () => void }) {
  const { status, relationship, reason } = report
  // A dismissed report has no tone of its own and falls back to neutral. Icon and badge share the
  // result.
  const tone = reportTones.get(status) ?? 'neutral'
  return (
    <Card onPress={onPress}>
      <ListRow
        icon="warning-outline"
        tone={tone}
        title={`Report by ${report.reporter?.full_name || 'Unknown User'}`}
        subtitle={shortDate(report.created_at)}
        trailing={<Badge title={status.toUpperCase()} tone={tone} />}
      />
      {relationship && (
        <Fact inline label="Relationship:" value={`${relationship.partner_name} (${relationship.type})`} />
      )}
      {reason && <Fact inline label="Reason:" value={reason} />}
      <Text variant="label" color="on-primary">
        View Details
      </Text>
    </Card>
  )
}
