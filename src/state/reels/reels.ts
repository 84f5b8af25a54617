/*
 * Keeps the list of reels in the shared state in step with the database. Loading replaces the
 * list, live changes reread one reel from `feed_reels`, and the member's own actions write to the
 * database first and touch the list afterwards. Since the member can change during a wait,
 * loading, live changes and creating check again who is signed in before they store anything.
 * Editing and deleting work only on reels that the list holds.
 */
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { oneAtATime } from '#/lib/oneAtATime'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'
import { type FeedChange, IN_REVIEW } from '#/state/feed/posts'
import { tellMember } from '#/state/notifications/notifications'
import { changeLike, isLiked, withLike } from '#/state/publishing/likes'
import { share } from '#/state/publishing/sharing'
import { type Reel, toReel } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'

/**
 * Limits the loading query only; reels put in front later can make the list longer.
 */
const HELD_REELS = 50

const held = {
  /** Approved reels and the member's own: newest first, then those that changed in front. */
  reels: [] as Reel[],
}

interface Actions {
  loadReels(): Promise<void>
  /** For live changes of `feed_changes` with the kind "reel". */
  receiveReelChange(change: FeedChange): Promise<void>
  createReel(videoUrl: string, caption: string, thumbnailUrl?: string): Promise<Reel | null>
  editReel(reelId: string, caption: string): Promise<Row<'reels'> | null>
  deleteReel(reelId: string): Promise<boolean>
  toggleReelLike(reelId: string): Promise<void>
  shareReel(reelId: string): Promise<void>
}

export type ReelsSlice = typeof held & Actions

export const reelsSlice: Slice<ReelsSlice> = (set, get) => {
  const isHere = isSignedInNow(get)

  // Does nothing to the reels when the id isn't held, so callers needn't check first.
  const changeReel = (reelId: string, change: (reel: Reel) => Reel) =>
    set(state => ({ reels: state.reels.map(reel => (reel.id === reelId ? change(reel) : reel)) }))

  const dropReel = (reelId: string) =>
    set(state => ({ reels: state.reels.filter(reel => reel.id !== reelId) }))

  // Looks only in the held list, so the member's own reel is refused too when it isn't loaded. It
  // throws, and therefore has to run before the write.
  const requireOwnReel = (reelId: string) => {
    const reel = get().reels.find(({ id }) => id === reelId)
    if (!reel || reel.userId !== get().currentUser?.id) throw new Error('Unauthorized')
  }

  return {
    ...held,

    loadReels: async () => {
      const me = get().currentUser
      if (!me) return
      const { data } = await supabase
        .from('feed_reels')
        .select('*')
        .or(`moderation_status.eq.approved,user_id.eq.${me.id}`)
        .order('created_at', { ascending: false })
        .limit(HELD_REELS)
        .throwOnError()
      // The answer may arrive after the member has signed out or changed, and it was selected for
      // the earlier one.
      if (isHere(me.id)) set({ reels: data.map(toReel) })
    },

    receiveReelChange: change =>
      oneAtATime(`reel ${change.item_id}`, async () => {
        const me = get().currentUser
        if (!me || get().isSigningOut) return
        const isOwn = get().reels.some(({ id, userId }) => id === change.item_id && userId === me.id)
        // Others lose a reel that is no longer visible without another read. The author keeps
        // theirs and goes on to fetch its new state.
        if (!change.visible && !isOwn) return dropReel(change.item_id)

        const { data, error } = await supabase
          .from('feed_reels')
          .select('*')
          .eq('id', change.item_id)
          .maybeSingle()
        // A failed read leaves the list alone. A missing row isn't an error with `maybeSingle`; it
        // gives null data, and the reel is dropped.
        if (error || !isHere(me.id)) return
        if (!data) return dropReel(change.item_id)
        // The author's own stays where they are looking at it.
        if (isOwn) return changeReel(change.item_id, () => toReel(data))
        // Taking the old entry out first keeps the id unique, so a changed reel moves to the
        // front.
        set(state => ({ reels: [toReel(data), ...state.reels.filter(reel => reel.id !== change.item_id)] }))
      }),

    createReel: (videoUrl, caption, thumbnailUrl) =>
      attempt('Create reel error:', null, async () => {
        const me = get().currentUser
        if (!me || (await get().isRestrictedFrom('reels'))) return null
        const data = await storeOnce('reels', {
          user_id: me.id,
          video_url: videoUrl,
          thumbnail_url: thumbnailUrl,
          caption,
        })

        // Put together from the arguments and the member, with the id and date of the stored row.
        // It starts as 'pending' with no likes, comments or views.
        const reel: Reel = {
          id: data.id,
          userId: me.id,
          userName: me.fullName,
          userAvatar: me.profilePicture,
          videoUrl,
          thumbnailUrl,
          caption,
          moderationStatus: 'pending',
          likeCount: 0,
          liked: false,
          commentCount: 0,
          viewCount: 0,
          createdAt: data.created_at,
        }
        // The live change for this reel may have arrived first, so an entry with the same id is
        // replaced.
        if (isHere(me.id))
          set(state => ({ reels: [reel, ...state.reels.filter(({ id }) => id !== reel.id)] }))
        return reel
      }),

    editReel: (reelId, caption) =>
      attempt('Edit reel error:', null, async () => {
        if (!get().currentUser || (await get().isRestrictedFrom('reels'))) return null
        requireOwnReel(reelId)
        const row = await changedRow(supabase.from('reels').update({ caption }).eq('id', reelId).select())
        // `IN_REVIEW` is spread last so that its fields replace those the reel had.
        changeReel(reelId, reel => ({ ...reel, caption, ...IN_REVIEW }))
        await get().logActivity('edit_reel', 'reel', reelId)
        return row
      }),

    deleteReel: reelId =>
      attempt('Delete reel error:', false, async () => {
        if (!get().currentUser) return false
        requireOwnReel(reelId)
        // Comes before the drop: if it throws, the reel stays in the list.
        await changedRow(supabase.from('reels').delete().eq('id', reelId).select('id'))
        dropReel(reelId)
        await get().logActivity('delete_reel', 'reel', reelId)
        return true
      }),

    toggleReelLike: reelId =>
      attempt('Toggle reel like error:', undefined, async () => {
        const me = get().currentUser
        if (!me) return
        const like = { reel_id: reelId, user_id: me.id }
        const reel = get().reels.find(({ id }) => id === reelId)
        // The state to reach, the opposite of the present one. A reel that isn't held has no
        // `liked` to read, so the table is asked.
        const liked = !(reel ? reel.liked : await isLiked('reel_likes', like))
        await changeLike(
          'reel_likes',
          like,
          liked,
          liked => changeReel(reelId, reel => withLike(reel, liked)),
          get().isRestrictedFrom,
        )
        // The author is told only about a new like from somebody else, and only when the reel is
        // held, as its author's id is read from there.
        if (!liked || !reel || reel.userId === me.id) return
        // `NotificationType` has no kind for liked reels, so they go as 'post_like' with a
        // `reelId`.
        await tellMember(get(), reel.userId, 'post_like', { reelId })
      }),

    shareReel: async reelId => {
      const id = reelId.trim()
      const reel = get().reels.find(reel => reel.id === id)
      if (!reel) return
      const shared = await share({ kind: 'reel', id, text: reel.caption ?? '', author: reel.userName })
      // Logged only when `share` reports success.
      if (shared) await get().logActivity('share_reel', 'reel', id)
    },
  }
}
