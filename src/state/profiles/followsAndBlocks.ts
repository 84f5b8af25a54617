/*
 * Holds whom the signed-in member follows and has blocked, and writes changes of both to the
 * backend. A change reaches the store only after the database took it, so `isFollowing` and
 * `isBlocked` answer at once from what was last confirmed, and from empty lists before the loads.
 * Failures of loading and following are caught by `attempt` and end in a fallback, while those of
 * blocking and unblocking reach the caller. Blocking someone also ends the member's own follow of
 * them.
 */
import { allPages } from '#/lib/allPages'
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import { isDuplicate } from '#/lib/isDuplicate'
import { oneAtATime } from '#/lib/oneAtATime'
import { supabase } from '#/lib/supabase'
import { tellMember } from '#/state/notifications/notifications'
import { FOLLOW_COLUMNS, type Follow, toFollow } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

const held = {
  /** Whom the member follows. Followers can be many, and are counted by the backend. */
  follows: [] as Follow[],
  blockedUserIds: [] as string[],
}

interface Actions {
  loadFollows(): Promise<void>
  loadBlocks(): Promise<void>
  followUser(userId: string): Promise<Follow | null>
  unfollowUser(userId: string): Promise<void>
  isFollowing(userId: string): boolean
  /** Answers nothing when the user was blocked already. Fails with what the backend said. */
  blockUser(userId: string): Promise<Row<'blocked_users'> | undefined>
  unblockUser(userId: string): Promise<void>
  isBlocked(userId: string): boolean
}

export type FollowsAndBlocksSlice = typeof held & Actions

export const followsAndBlocksSlice: Slice<FollowsAndBlocksSlice> = (set, get) => {
  // Tells whether the member who began a request is still the one signed in. Another may have come
  // while it ran, and the first one's answer must not land in the second one's lists.
  const isHere = isSignedInNow(get)

  // Takes the id out before adding it, so a repeated block leaves one entry: `['a', 'b']` with `a`
  // becomes `['b', 'a']`.
  const holdBlocked = (userId: string) =>
    set(state => ({ blockedUserIds: [...state.blockedUserIds.filter(id => id !== userId), userId] }))

  return {
    ...held,

    loadFollows: () =>
      attempt('Load follows error:', undefined, async () => {
        const me = get().currentUser
        if (!me) return
        // Pages are cut by position, so they need the fixed order by `id`: without it, rows could
        // repeat or go missing between two pages.
        const rows = await allPages((from, to) =>
          supabase
            .from('follows')
            .select(FOLLOW_COLUMNS)
            .eq('follower_id', me.id)
            .order('id')
            .range(from, to),
        )
        if (isHere(me.id)) set({ follows: rows.map(toFollow) })
      }),

    loadBlocks: () =>
      attempt('Load blocks error:', undefined, async () => {
        const me = get().currentUser
        if (!me) return
        const rows = await allPages((from, to) =>
          supabase
            .from('blocked_users')
            .select('blocked_id')
            .eq('blocker_id', me.id)
            .order('id')
            .range(from, to),
        )
        if (isHere(me.id)) set({ blockedUserIds: rows.map(row => row.blocked_id) })
      }),

    // Null stands for signed out, followed already or failed; the answer alone doesn't tell which.
    // The key given to `oneAtATime` is the same in `unfollowUser`, which ties both directions for
    // one user together.
    followUser: userId =>
      oneAtATime(`follow ${userId}`, () =>
        attempt('Follow user error:', null, async () => {
          const me = get().currentUser
          if (!me || get().isFollowing(userId)) return null
          const { data, error } = await supabase
            .from('follows')
            .insert({ follower_id: me.id, following_id: userId })
            .select(FOLLOW_COLUMNS)
            .single()
          // Followed already, though not held here. The list stays as it is until `loadFollows`
          // runs, which `toggleFollow` sees to.
          if (isDuplicate(error)) return null
          if (error) throw error

          const follow = toFollow(data)
          if (isHere(me.id)) set(state => ({ follows: [...state.follows, follow] }))
          // The follow stands, whether or not its notice gets through.
          await attempt('Follow notification error:', undefined, () =>
            tellMember(get(), userId, 'follow', {}),
          )
          return follow
        }),
      ),

    unfollowUser: userId =>
      oneAtATime(`follow ${userId}`, () =>
        attempt('Unfollow user error:', undefined, async () => {
          const me = get().currentUser
          const follow = get().follows.find(({ followingId }) => followingId === userId)
          if (!me || !follow) return
          const { error } = await supabase
            .from('follows')
            .delete()
            .match({ follower_id: me.id, following_id: userId })
          if (error) throw error
          set(state => ({ follows: state.follows.filter(({ id }) => id !== follow.id) }))
        }),
      ),

    isFollowing: userId => get().follows.some(({ followingId }) => followingId === userId),

    blockUser: async userId => {
      const me = get().currentUser
      if (!me) return
      const { data, error } = await supabase
        .from('blocked_users')
        .insert({ blocker_id: me.id, blocked_id: userId })
        .select()
        .single()
      if (error && !isDuplicate(error)) {
        console.error('Block user error:', error.message)
        throw error
      }
      if (!isHere(me.id)) return
      // Held also when the backend knew of the block already, since this list may have missed it.
      // `data` is null then, and the follow isn't touched.
      holdBlocked(userId)
      if (!data) return
      // A failure in here is caught by `unfollowUser` itself, so the new block is still answered.
      await get().unfollowUser(userId)
      return data
    },

    unblockUser: async userId => {
      const me = get().currentUser
      if (!me) return
      const { error } = await supabase
        .from('blocked_users')
        .delete()
        .match({ blocker_id: me.id, blocked_id: userId })
      if (error) {
        console.error('Unblock user error:', error.message)
        throw error
      }
      set(state => ({ blockedUserIds: state.blockedUserIds.filter(id => id !== userId) }))
    },

    isBlocked: userId => get().blockedUserIds.includes(userId),
  }
}
