import { useState } from 'react'
import { View } from 'react-native'
import { Counts } from '#/features/admin/Counts'
import { Decisions } from '#/features/admin/Decisions'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages, useStatusCounts } from '#/features/admin/staffPages'
import { changedRow } from '#/lib/changedRow'
import { dateAndTime } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { inTitleCase, inWords } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'

const TITLE = 'Manage Disputes'

const statuses = ['pending', 'resolved', 'auto_resolved'] as const
type Status = (typeof statuses)[number]

/** Where staff see every request to end a relationship, and close open ones. */
export const AdminDisputesScreen = () => (
  <StaffGate title="Disputes" atLeast="moderator">
    <Disputes />
  </StaffGate>
)

const readPage = (status: Status | null) => {
  const rows = supabase
    .from('disputes')
    .select('id, dispute_type, description, status, resolution, auto_resolve_at, created_at')
  return status ? rows.eq('status', status) : rows
}
type Dispute = NonNullable<Awaited<ReturnType<typeof readPage>>['data']>[number]

function Disputes() {
  const [status, setStatus] = useState<Status | null>(null)
  const disputes = useStaffPages<Dispute>(['disputes', status], last =>
    readBehind(last, 'created_at', readPage(status), PAGE),
  )
  const { data: counts } = useStatusCounts('disputes', statuses)

  const reason = reasonOr('Failed to load disputes')

  if (disputes.isError && !disputes.data) {
    return (
      <Screen title={TITLE}>
        <ErrorState
          title="Failed to load disputes"
          text={reason(disputes.error)}
          onRetry={disputes.refetch}
        />
      </Screen>
    )
  }
  return (
    <StaffList
      title={TITLE}
      query={disputes}
      onFailure={error => alert('Error', reason(error))}
      renderItem={dispute => <DisputeCard dispute={dispute} />}
      empty={<EmptyState icon="shield-outline" title={status ? 'No disputes found' : 'No disputes yet'} />}
      header={
        <Counts
          counts={[
            { value: 'pending', title: 'Pending', count: counts?.get('pending') },
            { value: 'resolved', title: 'Resolved', count: counts?.get('resolved') },
            { value: 'auto_resolved', title: 'Auto-Resolved', count: counts?.get('auto_resolved') },
          ]}
          value={status}
          onChange={setStatus}
        />
      }
    />
  )
}

/** Closes the request. The relationship stays as it is, whatever the verdict. */
const resolveDispute = (id: string, resolution: string) =>
  carryOut(
    () =>
      changedRow(
        supabase
          .from('disputes')
          .update({
            status: 'resolved',
            resolution,
          })
          .eq('id', id)
          .select('id'),
      ),
    { done: 'Dispute resolved', failed: () => 'Failed to resolve dispute' },
  )

const tones = new Map<string, ToneName>([
  ['pending', 'warning'],
  ['resolved', 'success'],
])

function DisputeCard({ dispute }: { dispute: Dispute }) {
  const { id, status, description, resolution, auto_resolve_at } = dispute
  const isOpen = status === 'pending'
  return (
    <Card>
      <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
        <Fact inline label="Type:" value={inTitleCase(dispute.dispute_type)} />
        <Badge title={inWords(status).toUpperCase()} tone={tones.get(status) ?? 'neutral'} />
      </View>
      {description && (
        <Notice tone="neutral" icon="chatbox-outline">
          {description}
        </Notice>
      )}
      <View>
        <Text variant="caption" color="secondary">
          Created: {dateAndTime(dispute.created_at)}
        </Text>
        {isOpen && auto_resolve_at && (
          <Text variant="caption" color="secondary">
            Auto-resolve: {dateAndTime(auto_resolve_at)}
          </Text>
        )}
      </View>
      {resolution && <Fact inline label="Resolution:" value={resolution} />}
      {isOpen && (
        <Decisions
          about={`request of ${dateAndTime(dispute.created_at)}`}
          decisions={[
            { title: 'Approve', tone: 'success', take: () => resolveDispute(id, 'Approved by admin') },
            { title: 'Reject', tone: 'danger', take: () => resolveDispute(id, 'Rejected by admin') },
          ]}
        />
      )}
    </Card>
  )
}
