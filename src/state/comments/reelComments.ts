/*
 * Does for reels what the slice of post comments does for posts, by handing `threadActions` the
 * reel tables, the `reelComments` threads and the reels' own comment counts. Writes run inside
 * `attempt`, reads go straight through. Unlike there, editing and removing write nothing to the
 * activity log.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import type { Comment } from '#/state/records'
import type { Slice } from '#/state/slice'
import { type Threads, threadActions } from './threads'

const held = {
  /** The newest threads of each held reel, oldest first. */
  reelComments: {} as Threads,
}

interface Actions {
  loadReelComments(): Promise<void>
  /** As `refreshComments`, for a reel. */
  refreshReelComments(reelId: string): Promise<boolean>
  /** As `loadEarlierComments`, for a reel. */
  loadEarlierReelComments(reelId: string, parentCommentId?: string): Promise<boolean>
  getReelComments(reelId: string): Comment[]
  addReelComment(
    reelId: string,
    content: string,
    parentCommentId?: string | null,
    stickerId?: string | null,
    messageType?: 'text' | 'sticker',
  ): Promise<Comment | null>
  editReelComment(commentId: string, content: string): Promise<Row<'reel_comments'> | null>
  deleteReelComment(commentId: string): Promise<boolean>
  toggleReelCommentLike(commentId: string, reelId: string): Promise<boolean>
}

export type ReelCommentsSlice = typeof held & Actions

/**
 * Shared for the same reason as with posts: a stable reference while a reel has no held comments.
 */
const none: Comment[] = []

export const reelCommentsSlice: Slice<ReelCommentsSlice> = (set, get) => {
  const threads = threadActions(
    {
      noun: 'reel',
      feature: 'reel_comments',
      column: 'reel_id',
      field: 'reelId',
      likes: 'reel_comment_likes',
      held: state => state.reelComments,
      // Names just its own key, so that storing threads of reels leaves those of posts untouched.
      hold: reelComments => ({ reelComments }),
      heldItems: state => state.reels.map(reel => reel.id),
      // Undefined for a reel that isn't held, and then a new top-level comment on it notifies
      // nobody.
      authorOf: (state, reelId) => state.reels.find(reel => reel.id === reelId)?.userId,
      count: (state, reelId, change) => ({
        reels: state.reels.map(reel =>
          reel.id === reelId ? { ...reel, commentCount: Math.max(0, change(reel.commentCount)) } : reel,
        ),
      }),
    },
    set,
    get,
  )

  return {
    ...held,
    loadReelComments: threads.load,
    refreshReelComments: threads.refresh,
    loadEarlierReelComments: threads.loadEarlier,
    getReelComments: reelId => get().reelComments[reelId] ?? none,
    addReelComment: (...comment) => attempt('Add reel comment error:', null, () => threads.add(...comment)),
    // The shared actions address both tables under the type of `comments`, so `edit` promises a
    // row of that table. Here the row comes from `reel_comments`, which the cast puts right for
    // callers.
    editReelComment: (commentId, content) =>
      attempt(
        'Edit reel comment error:',
        null,
        () => threads.edit(commentId, content) as Promise<Row<'reel_comments'> | null>,
      ),
    deleteReelComment: commentId =>
      attempt('Delete reel comment error:', false, () => threads.remove(commentId)),
    toggleReelCommentLike: (commentId, reelId) =>
      attempt('Toggle reel comment like error:', false, () => threads.toggleLike(commentId, reelId)),
  }
}
