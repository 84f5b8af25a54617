/*
 * Lists what members reported, filtered by status, and offers on each card the decisions that fit
 * it. Deleting, resolving and dismissing go straight to handlers in reports.ts, while banning
 * first sets `banning`, which opens a modal over the list. Which buttons a card gets depends on
 * the kind of content, on whether its author is known and on the report's status.
 */
import { useState } from 'react'
import { Counts } from '#/features/admin/Counts'
import { type Decision, Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { reasonOr } from '#/features/admin/staffAction'
import { asListed, useStatusCounts } from '#/features/admin/staffPages'
import { dateAndTime } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { capitalized } from '#/lib/text'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { Notice } from '#/ui/Notice'
import { BanUserModal } from './BanUserModal'
import { ReportedContent } from './ReportedContent'
import {
  dismissReport,
  handleDeleteReportedContent,
  type Report,
  type ReportStatus,
  reportStatuses,
  resolveReport,
  useReports,
} from './reports'

/** Where staff decide about what members reported. */
export const AdminReportsScreen = () => (
  <StaffGate title="Reports" atLeast="moderator">
    <Reports />
  </StaffGate>
)

function Reports() {
  // Null means that no status is chosen. The header has no "All" entry here, unlike the one for
  // appeals.
  const [status, setStatus] = useState<ReportStatus | null>(null)
  const [banning, setBanning] = useState<Report | null>(null)
  const reports = useReports(status)
  // The report as the query holds it now, not as it was when "Ban User" was tapped. The modal
  // shows only while that one is pending, so it disappears once the report has been settled.
  const banned = asListed(reports, banning)
  const { data: counts } = useStatusCounts('reported_content', reportStatuses)

  return (
    <StaffList
      title="Reported Content"
      query={reports}
      onFailure={error => alert('Error', reasonOr('Failed to load reports')(error))}
      renderItem={report => <ReportCard report={report} onBan={() => setBanning(report)} />}
      empty={<EmptyState icon="warning-outline" title="No reports yet" />}
      header={
        <Counts
          counts={reportStatuses.map(value => ({
            value,
            title: capitalized(value),
            count: counts?.get(value),
          }))}
          value={status}
          onChange={setStatus}
        />
      }
    >
      {banned?.status === 'pending' && <BanUserModal report={banned} onClose={() => setBanning(null)} />}
    </StaffList>
  )
}

/**
 * Any status not listed here gets a neutral badge.
 */
const badgeTones = new Map([
  ['pending', 'warning'],
  ['reviewing', 'primary'],
  ['resolved', 'success'],
] as const)

function ReportCard({ report, onBan }: { report: Report; onBan: () => void }) {
  const { author, status, description, action_taken } = report
  // A report without a content type is treated as one of a post, in the labels and in the
  // decisions alike.
  const type = report.content_type ?? 'post'
  const name = author?.full_name || 'Unknown'
  // A profile can't be deleted as content, so its list is empty. The same list serves twice: among
  // the decisions on a pending report, and by itself on a resolved one whose content may remain.
  const removal: Decision[] =
    type === 'profile'
      ? []
      : [{ title: 'Delete Content', tone: 'danger', take: () => handleDeleteReportedContent(report) }]
  // Restricting or banning its author leaves the content where it is.
  const mayRemain = status === 'resolved' && report.snapshot !== null && !action_taken?.endsWith('deleted')
  // Without an author there is nobody to ban. A post with a known author has two decisions here,
  // which makes four with the closing pair and so two rows. A profile with an author, or a post
  // without one, comes to three in a single row; a profile without an author leaves just "Resolve"
  // and "Dismiss".
  const against: Decision[] = [
    ...removal,
    ...(author ? [{ title: 'Ban User', tone: 'danger' as const, take: async () => onBan() }] : []),
  ]
  // These two are offered on every pending report, whatever its content and author.
  const closing: Decision[] = [
    { title: 'Resolve', tone: 'success', take: () => resolveReport(report) },
    { title: 'Dismiss', tone: 'neutral', take: () => dismissReport(report) },
  ]
  // Three stand in one row on a phone, four don't.
  const rows = against.length > 1 ? { against, closing } : { all: [...against, ...closing] }
  // The two blocks of buttons at the end exclude each other: the first needs a pending report, the
  // second a resolved one. The second also needs a snapshot and an `action_taken` that doesn't end
  // in "deleted"; a report resolved without any action counts as content that may remain.
  return (
    <Card>
      <MemberHead
        leading={<Avatar uri={author?.profile_picture} name={name} />}
        name={name}
        lines={[`Reported: ${dateAndTime(report.created_at)}`]}
        badges={
          <Badge
            title={status.toUpperCase()}
            tone={badgeTones.get(status as ReportStatus) ?? 'neutral'}
            icon="warning-outline"
          />
        }
      />
      <Facts>
        <Fact inline label="Type:" value={capitalized(type)} />
        <Fact inline label="Reason:" value={capitalized(report.reason ?? '')} />
      </Facts>
      <ReportedContent snapshot={report.snapshot} author={name} />
      {description && (
        <Notice tone="warning" icon="flag-outline" title="What the reporter says">
          {description}
        </Notice>
      )}
      {action_taken && <Fact inline label="Action:" value={action_taken} />}
      {status === 'pending' &&
        Object.entries(rows).map(([row, decisions]) => (
          <Decisions key={row} about={`${type} by ${name}`} decisions={decisions} />
        ))}
      {mayRemain && removal.length > 0 && <Decisions about={`${type} by ${name}`} decisions={removal} />}
    </Card>
  )
}
