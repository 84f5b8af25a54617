/*
 * Carries out what staff decide about a dating profile: moderating, deleting, granting and
 * removing badges. Each decision goes through carryOut with its messages and, when it comes from a
 * sheet, a function to close it. Deleting a profile and removing a badge ask first and do nothing
 * if the answer is no.
 */
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { changedRow } from '#/lib/changedRow'
import { confirm } from '#/lib/dialogs'
import { supabase } from '#/lib/supabase'
import { inWords } from '#/lib/text'
import type { StaffProfile } from './datingLists'

/**
 * The sheet for granting offers them in this order and starts with 'verified'.
 */
export const badgeTypes = [
  'verified',
  'good_conversationalist',
  'replies_fast',
  'respectful_member',
  'active_member',
]

/**
 * The message for success comes first, then the one for failure. The keys are also the decisions
 * that moderateProfile accepts.
 */
const verdicts = {
  suspend: ['Profile suspended', 'Failed to suspend profile'],
  unsuspend: ['Profile unsuspended', 'Failed to unsuspend profile'],
  limit: ['Profile limited', 'Failed to limit profile'],
  unlimit: ['Profile limits removed', 'Failed to remove the limits'],
} as const

export const moderateProfile = (
  { id, admin_suspended_at, admin_limited_at }: StaffProfile,
  decision: keyof typeof verdicts,
  { reason, close }: { reason?: string; close?: () => void } = {},
) => {
  const [done, failed] = verdicts[decision]
  // Both 'suspend' and 'unsuspend' end with "suspend", so they send the time of the suspension,
  // and the other two that of the limit. A null becomes undefined, which leaves the argument out
  // of the request.
  const seen = (decision.endsWith('suspend') ? admin_suspended_at : admin_limited_at) ?? undefined
  return carryOut(
    () => supabase.rpc('moderate_dating_profile', { profile: id, decision, seen, reason }).throwOnError(),
    { done, close, failed: reasonOr(failed) },
  )
}

/** Photos, videos, matches and likes go along. */
export async function deleteProfile({ user_id }: StaffProfile, close: () => void) {
  const isSure = await confirm({
    title: 'Delete Profile',
    message: 'Are you sure you want to permanently delete this dating profile? This action cannot be undone.',
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  // Goes by the id of the user, whereas moderateProfile goes by that of the profile.
  await carryOut(() => supabase.rpc('delete_dating_profile', { member: user_id }).throwOnError(), {
    done: 'Profile deleted',
    close,
    failed: reasonOr('Failed to delete profile'),
  })
}

/** Who holds the badge already has earned it anew. */
export const grantBadge = ({ user_id }: StaffProfile, badge_type: string, close: () => void) =>
  carryOut(
    async () => {
      const badges = supabase.from('user_dating_badges')
      const earned_at = new Date().toISOString()
      // Selecting the id shows whether a row was updated. One row means the badge was held and has
      // a new date, none means it has to be inserted.
      const { data: renewed } = await badges
        .update({ earned_at })
        .match({ user_id, badge_type })
        .select('id')
        .throwOnError()
      if (!renewed.length) await badges.insert({ user_id, badge_type, earned_at }).throwOnError()
    },
    { done: `Badge "${inWords(badge_type)}" granted`, close, failed: reasonOr('Failed to grant badge') },
  )

export async function removeBadge({ user_id }: StaffProfile, badge_type: string) {
  const isSure = await confirm({
    title: 'Remove Badge',
    message: `Remove "${inWords(badge_type)}" badge?`,
    yes: 'Remove',
    destructive: true,
  })
  if (!isSure) return
  // Matches user and type together, so the other badges of the user stay.
  await carryOut(
    () =>
      changedRow(supabase.from('user_dating_badges').delete().match({ user_id, badge_type }).select('id')),
    { done: 'Badge removed', failed: reasonOr('Failed to remove badge') },
  )
}
