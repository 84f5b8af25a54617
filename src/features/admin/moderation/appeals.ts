/*
 * Reads the appeals against bans page by page and sends the verdict of staff to the backend. One
 * select, built by rows, serves both the paging and the Appeal type, so the columns asked for and
 * the fields known to TypeScript cannot drift apart.
 */
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

/**
 * The type below is derived from this list, so a status added here is accepted by useAppeals as
 * well.
 */
export const appealStatuses = ['pending', 'approved', 'rejected', 'under_review'] as const
export type AppealStatus = (typeof appealStatuses)[number]

/**
 * A function, so that each page starts from a fresh query to filter; nothing is sent until the
 * query is awaited. The name after "!" tells PostgREST which foreign key to join users by.
 */
const rows = () =>
  supabase.from('ban_appeals').select(
    `id, user_id, appeal_type, restricted_feature, reason, status, admin_response, reviewed_at, created_at,
     member:users!ban_appeals_user_id_fkey(full_name, profile_picture),
     restriction:user_restrictions(reason, restricted_at,
       report:reported_content(content_type, description, snapshot))`,
  )
export type Appeal = NonNullable<Awaited<ReturnType<typeof rows>>['data']>[number]

/** Newest first; all of them without a status. */
export const useAppeals = (status: AppealStatus | null) =>
  useStaffPages<Appeal>(['ban_appeals', status], last =>
    readBehind(last, 'created_at', status ? rows().eq('status', status) : rows(), PAGE),
  )

/** The member is told the verdict and the response. */
export const handleAppealAction = (appeal: Appeal, approved: boolean, response: string, close: () => void) =>
  carryOut(() => supabase.rpc('decide_appeal', { appeal: appeal.id, approved, response }).throwOnError(), {
    done: `Appeal ${approved ? 'approved' : 'rejected'} successfully`,
    close,
    failed: reasonOr('Failed to process appeal'),
  })
