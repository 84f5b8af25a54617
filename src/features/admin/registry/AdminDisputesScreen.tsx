/*
 * Lists requests to end a relationship, newest or filtered by status, and lets moderators approve
 * or reject those still pending. Each page is read together with the relationship and both
 * partners, from which a card works out the names and who asked. A decision is one database call
 * with the dispute's id and a yes or no; what follows for the relationship happens there and not
 * in this code. The counts in the header are a query of their own.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { Counts } from '#/features/admin/Counts'
import { Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages, useStatusCounts } from '#/features/admin/staffPages'
import { dateAndTime } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { inTitleCase, inWords } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { RowIcon } from '#/ui/ListRow'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'

const TITLE = 'Manage Disputes'

/**
 * The filters and the counts use these exact values, so they have to match what the status column
 * holds.
 */
const statuses = ['pending', 'resolved', 'auto_resolved'] as const
type Status = (typeof statuses)[number]

/** Where staff see every request to end a relationship, and decide about open ones. */
export const AdminDisputesScreen = () => (
  <StaffGate title="Disputes" atLeast="moderator">
    <Disputes />
  </StaffGate>
)

/**
 * Two foreign keys lead from relationships to users, so each join names the one it follows;
 * without that Supabase couldn't tell owner from partner and would refuse the query. A null status
 * leaves the rows unfiltered.
 */
const readPage = (status: Status | null) => {
  const rows = supabase.from('disputes').select(
    `id, dispute_type, description, status, resolution, can_be_declined, auto_resolve_at, created_at, initiated_by,
       relationship:relationships(partner_name, user_id, partner_user_id,
         owner:users!relationships_user_id_fkey(full_name, profile_picture),
         partner:users!relationships_partner_user_id_fkey(full_name, profile_picture))`,
  )
  return status ? rows.eq('status', status) : rows
}
/**
 * Derived from the select above, so a column added or dropped there changes this type, and the
 * compiler points out the places that used it.
 */
type Dispute = NonNullable<Awaited<ReturnType<typeof readPage>>['data']>[number]

function Disputes() {
  const [status, setStatus] = useState<Status | null>(null)
  // The status is part of the key, so the pages of one filter aren't mixed with those of another.
  // Paging goes by created_at, which must therefore stay among the selected columns.
  const disputes = useStaffPages<Dispute>(['disputes', status], last =>
    readBehind(last, 'created_at', readPage(status), PAGE),
  )
  const { data: counts } = useStatusCounts('disputes', statuses)

  // Turns an error into the text to show. The full-page error and the alert share it, so both word
  // a failure alike.
  const reason = reasonOr('Failed to load disputes')

  // The whole screen gives way to the error only when there is nothing to show. If a later read
  // fails, the rows already loaded stay and onFailure reports it in an alert.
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

/** Approved, the relationship ends as if the partner had agreed; rejected, it stays. */
const decide = (dispute: string, approved: boolean) =>
  carryOut(() => supabase.rpc('decide_relationship_end', { dispute, approved }).throwOnError(), {
    done: approved
      ? 'Dispute resolved. The relationship has ended, and both partners are told.'
      : 'Dispute resolved. The relationship continues, and both partners are told.',
    failed: reasonOr('Failed to resolve dispute'),
  })

/** The two whom it is about, and which of them asked. Staff may have asked them both. */
function peopleOf({ relationship, initiated_by }: Dispute) {
  const one = relationship?.owner?.full_name || 'Unknown'
  // A partner with an account goes by the name there. Otherwise the name written on the
  // relationship is used, and 'Unknown' if that is missing or empty too.
  const other = relationship?.partner?.full_name || relationship?.partner_name || 'Unknown'
  // With user_id 'a' and partner_user_id 'b', a request by 'b' names the partner and one by 'c' an
  // administrator. The extra check for initiated_by matters when it is null and the partner has no
  // account: null would equal null, and the partner would be named as asking.
  const asker =
    initiated_by === relationship?.user_id
      ? one
      : initiated_by && initiated_by === relationship?.partner_user_id
        ? other
        : 'An administrator'
  return { couple: `${one} & ${other}`, asker }
}

/**
 * 'auto_resolved' has no entry and so gets the neutral tone where the badge is drawn, as would any
 * status not known here.
 */
const tones = new Map<string, ToneName>([
  ['pending', 'warning'],
  ['resolved', 'success'],
])

function DisputeCard({ dispute }: { dispute: Dispute }) {
  const { id, status, description, resolution, auto_resolve_at, can_be_declined } = dispute
  const { couple, asker } = peopleOf(dispute)
  // Governs all that concerns a decision: the time of automatic resolution, the note about
  // declining and the buttons. When can_be_declined is false, Reject stays visible but disabled
  // and the note says why, leaving Approve as the one choice.
  const isOpen = status === 'pending'
  return (
    <Card>
      <MemberHead
        leading={<RowIcon icon="heart-dislike-outline" tone="danger" />}
        name={couple}
        badges={<Badge title={inWords(status).toUpperCase()} tone={tones.get(status) ?? 'neutral'} />}
        lines={[`Asked by ${asker}`]}
      />
      <Fact inline label="Type:" value={inTitleCase(dispute.dispute_type)} />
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
      {isOpen && !can_be_declined && (
        <Text variant="small" color="secondary">
          This request can't be declined.
        </Text>
      )}
      {isOpen && (
        <Decisions
          about={`request of ${couple}`}
          decisions={[
            { title: 'Approve', tone: 'success', take: () => decide(id, true) },
            { title: 'Reject', tone: 'danger', disabled: !can_be_declined, take: () => decide(id, false) },
          ]}
        />
      )}
    </Card>
  )
}
