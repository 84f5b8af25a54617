/*
 * Keeps the last known presence of members by id, for the signed-in one and for others. Statuses
 * are read through `readStatus`, which asks for several members in one call and holds the answers.
 * The member's own changes are written to the backend first and then merged into the held status
 * by `holdOwn`, without reading it back. After each request, the result is held only if the same
 * member is still signed in.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import { inBatches } from '#/lib/inBatches'
import { supabase } from '#/lib/supabase'
import { type Presence, toUserStatus, type UserStatus, type Visibility } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

const held = {
  /** By member id, as last read or heard of. */
  userStatuses: {} as Record<string, UserStatus>,
}

interface Actions {
  /** Who doesn't show their presence counts as offline. Null when it can't be read. */
  getUserStatus(userId: string): Promise<UserStatus | null>
  loadUserStatus(userId: string): Promise<UserStatus | null>
  /** An empty text takes the stored one away. */
  updateUserStatus(statusType: Presence, customStatusText?: string): Promise<boolean>
  updateStatusPrivacy(statusVisibility: Visibility, lastSeenVisibility: Visibility): Promise<boolean>
  /** Tells that the member is still here. */
  stayOnline(): Promise<void>
}

export type PresenceSlice = typeof held & Actions

export const presenceSlice: Slice<PresenceSlice> = (set, get) => {
  const isHere = isSignedInNow(get)

  // Replaces the statuses of the given members and leaves those of all others in place.
  const hold = (statuses: UserStatus[]) =>
    set(({ userStatuses }) => ({
      userStatuses: { ...userStatuses, ...Object.fromEntries(statuses.map(one => [one.userId, one])) },
    }))

  /** Stores something of the member's own presence, and holds it. */
  const change = async (columns: Partial<Row<'user_status'>>, fields: Partial<UserStatus>) => {
    const me = get().currentUser
    if (!me) return false
    // `user_id` comes after the spread, so nothing in `columns` can direct the write at another
    // member.
    const { error } = await supabase.from('user_status').upsert({ ...columns, user_id: me.id })
    if (error) throw error
    if (isHere(me.id)) holdOwn(me.id, fields)
    return true
  }

  // Starts from the held status, or from `unseen` if there is none, so fields that weren't changed
  // survive. Both times come from the device's clock and stand until the status is read again.
  const holdOwn = (userId: string, fields: Partial<UserStatus>) => {
    const now = new Date().toISOString()
    const status = get().userStatuses[userId] ?? unseen(userId)
    hold([{ ...status, ...fields, lastActiveAt: now, updatedAt: now }])
  }

  const readStatus = inBatches(async (userIds: string[]) => {
    const me = get().currentUser
    const { data, error } = await supabase.rpc('presence_of', { member_ids: userIds })
    if (error) throw error
    const shown = new Map(data.map(row => [row.user_id, toUserStatus(row)]))
    const statusOf = (userId: string) => shown.get(userId) ?? unseen(userId)
    // Members missing from the answer are held as offline too. If a and b are asked for and only a
    // comes back, an earlier "online" of b is overwritten instead of staying on show.
    if (me && isHere(me.id)) hold(userIds.map(statusOf))
    return statusOf
  })

  const loadUserStatus = (userId: string) =>
    attempt('Load user status error:', null, async () => (get().currentUser ? readStatus(userId) : null))

  return {
    ...held,
    loadUserStatus,
    getUserStatus: loadUserStatus,

    // Without a text, the stored one is left alone. With an empty text, the column becomes null
    // and the held field is explicitly undefined, which overwrites the old text when `holdOwn`
    // spreads the fields.
    updateUserStatus: (statusType, customStatusText) =>
      attempt('Update user status error:', false, () =>
        customStatusText === undefined
          ? change({ status_type: statusType }, { statusType })
          : change(
              { status_type: statusType, custom_status_text: customStatusText || null },
              { statusType, customStatusText: customStatusText || undefined },
            ),
      ),

    updateStatusPrivacy: (statusVisibility, lastSeenVisibility) =>
      attempt('Update status privacy error:', false, () =>
        change(
          { status_visibility: statusVisibility, last_seen_visibility: lastSeenVisibility },
          { statusVisibility, lastSeenVisibility },
        ),
      ),

    stayOnline: async () => {
      const me = get().currentUser
      if (!me || get().isSigningOut) return
      const { data } = await supabase.rpc('stay_online')
      // The backend decides which status to show. A call that fails brings no data, so the held
      // status and its times stay as they were.
      if (data && isHere(me.id)) holdOwn(me.id, { statusType: data as Presence })
    },
  }
}

/**
 * Stands in for a member whose presence isn't known or shown. It has no time of last activity, so
 * none can be displayed.
 */
const unseen = (userId: string): UserStatus => ({
  userId,
  statusType: 'offline',
  statusVisibility: 'contacts',
  lastSeenVisibility: 'contacts',
})
