/*
 * Keeps the comments of posts in the app's state and offers the actions on them. The work itself
 * is done by `threadActions`, which is handed the post side of it: the table names, where the
 * threads are held, and how to find a post's author and change its comment count. Reads are passed
 * through as they come, while writes run inside `attempt` with a label and null or false. A
 * successful edit or removal is also written to the activity log. Comments and their count live in
 * different places, `postComments` and `posts`.
 */
import { attempt } from '#/lib/attempt'
import type { Row } from '#/lib/database.types'
import type { Comment } from '#/state/records'
import type { Slice } from '#/state/slice'
import { type Threads, threadActions } from './threads'

const held = {
  /** The newest threads of each held post, oldest first. */
  postComments: {} as Threads,
}

interface Actions {
  loadComments(): Promise<void>
  /** Reads what others wrote on a post since it was loaded. True when there may be earlier comments than are held. */
  refreshComments(postId: string): Promise<boolean>
  /** Reads on where the held comments of a post begin, or the held replies of one. True when there may be more. */
  loadEarlierComments(postId: string, parentCommentId?: string): Promise<boolean>
  getComments(postId: string): Comment[]
  addComment(
    postId: string,
    content: string,
    parentCommentId?: string | null,
    stickerId?: string | null,
    messageType?: 'text' | 'sticker',
  ): Promise<Comment | null>
  editComment(commentId: string, content: string): Promise<Row<'comments'> | null>
  deleteComment(commentId: string): Promise<boolean>
  toggleCommentLike(commentId: string, postId: string): Promise<boolean>
}

export type CommentsSlice = typeof held & Actions

/**
 * One shared array, so that a post without held comments gives the same reference on each call. A
 * new `[]` every time would look like a change to whoever compares by reference.
 */
const none: Comment[] = []

export const commentsSlice: Slice<CommentsSlice> = (set, get) => {
  const threads = threadActions(
    {
      noun: 'post',
      feature: 'comments',
      column: 'post_id',
      field: 'postId',
      likes: 'comment_likes',
      held: state => state.postComments,
      hold: postComments => ({ postComments }),
      heldItems: state => state.posts.map(post => post.id),
      authorOf: (state, postId) => state.posts.find(post => post.id === postId)?.userId,
      // The result is kept at 0 or above: if a post counts 2 and a thread with 3 replies is
      // removed, 2 - 1 - 3 gives -2, which becomes 0. A post that isn't held changes nothing.
      count: (state, postId, change) => ({
        posts: state.posts.map(post =>
          post.id === postId ? { ...post, commentCount: Math.max(0, change(post.commentCount)) } : post,
        ),
      }),
    },
    set,
    get,
  )

  return {
    ...held,
    loadComments: threads.load,
    refreshComments: threads.refresh,
    loadEarlierComments: threads.loadEarlier,
    getComments: postId => get().postComments[postId] ?? none,
    addComment: (...comment) => attempt('Add comment error:', null, () => threads.add(...comment)),
    editComment: (commentId, content) =>
      attempt('Edit comment error:', null, async () => {
        const row = await threads.edit(commentId, content)
        // `edit` gives null to a member who is signed out or restricted, and then there is nothing
        // to log.
        if (row) await get().logActivity('edit_comment', 'comment', commentId)
        return row
      }),
    deleteComment: commentId =>
      attempt('Delete comment error:', false, async () => {
        const deleted = await threads.remove(commentId)
        if (deleted) await get().logActivity('delete_comment', 'comment', commentId)
        return deleted
      }),
    toggleCommentLike: (commentId, postId) =>
      attempt('Toggle comment like error:', false, () => threads.toggleLike(commentId, postId)),
  }
}
