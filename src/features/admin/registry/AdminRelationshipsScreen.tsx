/*
 * Lists registered relationships for admins, narrowed by status and by a search, with the actions
 * that each one's status permits. Both filters go into one query, so they apply together. The
 * counts come from a separate query that takes neither, so they describe the whole registry and
 * don't shrink while somebody searches. The actions themselves live in the relationships module; a
 * card only chooses which to offer.
 */
import { useState } from 'react'
import { Counts } from '#/features/admin/Counts'
import { Decisions } from '#/features/admin/Decisions'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { reasonOr } from '#/features/admin/staffAction'
import { useStatusCounts } from '#/features/admin/staffPages'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { capitalized } from '#/lib/text'
import { useSettled } from '#/lib/useSettled'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { ListRow } from '#/ui/ListRow'
import { SearchField } from '#/ui/SearchField'
import {
  deleteRelationship,
  endRelationship,
  type RegisteredRelationship,
  type RelationshipStatus,
  rejectRelationship,
  relationshipStatuses,
  useRelationships,
  verifyRelationship,
} from './relationships'

/** Where admins see the whole registry and put right what is wrong in it. */
export const AdminRelationshipsScreen = () => (
  <StaffGate title="Relationships" atLeast="admin">
    <Relationships />
  </StaffGate>
)

function Relationships() {
  const [status, setStatus] = useState<RelationshipStatus | null>(null)
  // The field shows this at once, while the query waits for `search`, the settled form. Reading by
  // this value instead would start a new query at every keystroke.
  const [typed, setTyped] = useState('')
  // Trimmed before it settles, so " Ann " and "Ann" are the same search and spaces alone count as
  // none.
  const search = useSettled(typed.trim())
  const relationships = useRelationships(status, search)
  const { data: counts } = useStatusCounts('relationships', relationshipStatuses)
  // Adds up every status that was asked for, not just the two shown beside it. With 5 verified, 2
  // pending and 3 of another status the total is 10, not 7. It is undefined until the counts
  // arrive.
  const total = counts && [...counts.values()].reduce((sum, count) => sum + count, 0)

  return (
    <StaffList
      title="Manage Relationships"
      query={relationships}
      onFailure={error => alert('Error', reasonOr('Failed to load relationships')(error))}
      renderItem={relationship => <RelationshipCard relationship={relationship} />}
      empty={
        <EmptyState
          icon="heart-outline"
          title={search || status ? 'No relationships found' : 'No relationships yet'}
        />
      }
      header={
        <>
          <Counts
            counts={[
              { value: null, title: 'Total', count: total },
              { value: 'verified', title: 'Verified', count: counts?.get('verified') },
              { value: 'pending', title: 'Pending', count: counts?.get('pending') },
            ]}
            value={status}
            onChange={setStatus}
          />
          <SearchField label="Search by partner's name or phone" value={typed} onChange={setTyped} />
        </>
      }
    />
  )
}

function RelationshipCard({ relationship }: { relationship: RegisteredRelationship }) {
  const { id, status, type, privacy_level, start_date, verified_date } = relationship
  const name = relationship.partner_name || 'Unknown'
  // Offered whatever the status is, and placed last, after the decisions that depend on it.
  const remove = {
    title: 'Delete',
    tone: 'danger',
    variant: 'plain',
    // Takes just the id, as rejecting and ending do; verifying is the one action that is handed
    // the whole relationship.
    take: () => deleteRelationship(id),
  } as const
  // Has entries for two statuses only, so the status must be checked before it is looked up, as is
  // done below. A relationship in any other status can only be deleted: a pending one offers
  // Verify, Reject and Delete, a verified one End Relationship and Delete.
  const decisions = {
    pending: [
      { title: 'Verify', tone: 'success', take: () => verifyRelationship(relationship) },
      { title: 'Reject', tone: 'danger', take: () => rejectRelationship(id) },
    ],
    verified: [{ title: 'End Relationship', tone: 'danger', take: () => endRelationship(id) }],
  } as const

  return (
    <Card>
      <ListRow
        icon="heart-outline"
        tone="danger"
        title={name}
        subtitle={relationship.partner_phone ?? ''}
        trailing={
          <Badge title={status.toUpperCase()} tone={status === 'verified' ? 'verified' : 'pending'} />
        }
      />
      <Facts>
        <Fact inline label="Type:" value={capitalized(type)} />
        <Fact inline label="Privacy:" value={capitalized(privacy_level ?? 'public')} />
        <Fact inline label="Started:" value={shortDate(start_date ?? new Date().toISOString())} />
        {verified_date && <Fact inline label="Verified:" value={shortDate(verified_date)} />}
      </Facts>
      <Decisions
        about={name}
        decisions={[...(status === 'pending' || status === 'verified' ? decisions[status] : []), remove]}
      />
    </Card>
  )
}
