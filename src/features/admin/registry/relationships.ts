import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

export const relationshipStatuses = ['pending', 'verified', 'ended'] as const
export type RelationshipStatus = (typeof relationshipStatuses)[number]

const COLUMNS =
  'id, status, partner_name, partner_phone, type, privacy_level, start_date, verified_date, created_at, updated_at'

const rowsOf = (status: RelationshipStatus | null) => {
  const rows = supabase.from('relationships').select(COLUMNS)
  return status ? rows.eq('status', status) : rows
}

export type RegisteredRelationship = NonNullable<Awaited<ReturnType<typeof rowsOf>>['data']>[number]

/** The backend searches the names and numbers of partners. */
async function find(search: string, status: RelationshipStatus | null, last: RegisteredRelationship | null) {
  const { data } = await supabase
    .rpc('find_relationships', {
      search,
      at_most: PAGE,
      ...(status && { only_status: status }),
      ...(last && { last_created_at: last.created_at, last_id: last.id }),
    })
    .select(COLUMNS)
    .throwOnError()
  return data
}

/** Newest first. */
export const useRelationships = (status: RelationshipStatus | null, search: string) =>
  useStaffPages<RegisteredRelationship>(['relationships', status, search], last =>
    search ? find(search, status, last) : readBehind(last, 'created_at', rowsOf(status), PAGE),
  )

// What staff end or delete, the backend ends or deletes for both partners.

export const verifyRelationship = ({ id, updated_at }: RegisteredRelationship) =>
  carryOut(
    () => supabase.rpc('staff_verify_relationship', { relationship: id, seen: updated_at }).throwOnError(),
    { done: 'Relationship verified', failed: reasonOr('Failed to verify relationship') },
  )

export const rejectRelationship = async (relationship: string) =>
  (await confirm({
    title: 'Reject Relationship',
    message: 'Are you sure you want to reject this relationship?',
    yes: 'Reject',
    destructive: true,
  })) &&
  carryOut(() => supabase.rpc('staff_end_relationship', { relationship }).throwOnError(), {
    done: 'Relationship rejected',
    failed: () => 'Failed to reject relationship',
  })

export const endRelationship = async (relationship: string) =>
  (await confirm({
    title: 'End Relationship',
    message:
      'This will send an end relationship request to both partners. The relationship will end once one of them confirms or after 7 days, unless one of them declines. Continue?',
    yes: 'End Relationship',
    destructive: true,
  })) &&
  carryOut(() => supabase.rpc('staff_request_relationship_end', { relationship }).throwOnError(), {
    done: ({ data }) =>
      data.status === 'resolved'
        ? 'The relationship has ended. Its partner had not accepted it, so nobody was asked.'
        : 'End relationship request created. Both partners will be notified.',
    failed: reasonOr('Failed to end relationship'),
  })

export const deleteRelationship = async (relationship: string) =>
  (await confirm({
    title: 'Delete Relationship',
    message: 'Are you sure you want to permanently delete this relationship? This action cannot be undone.',
    yes: 'Delete',
    destructive: true,
  })) &&
  carryOut(() => supabase.rpc('staff_delete_relationship', { relationship }).throwOnError(), {
    done: 'Relationship deleted',
    failed: reasonOr('Failed to delete relationship'),
  })
