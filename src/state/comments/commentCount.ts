import type { Comment } from '#/state/records'

/** Replies don't count, as long as every thread is held. Of a longer discussion only the whole number is known. */
export function commentCount(threads: Comment[], item: { commentCount: number }) {
  const held = threads.reduce((sum, thread) => sum + 1 + thread.replyCount, 0)
  return held > 0 && held >= item.commentCount ? threads.length : item.commentCount
}
