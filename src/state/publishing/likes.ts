import { isDuplicate } from '#/lib/isDuplicate'
import { oneAtATime } from '#/lib/oneAtATime'
import { supabase } from '#/lib/supabase'

type Likes = 'post_likes' | 'reel_likes' | 'comment_likes' | 'reel_comment_likes'
type Like = { user_id: string } & ({ post_id: string } | { reel_id: string } | { comment_id: string })

export const withLike = <Item extends { liked: boolean; likeCount: number }>(item: Item, liked: boolean) =>
  item.liked === liked ? item : { ...item, liked, likeCount: Math.max(0, item.likeCount + (liked ? 1 : -1)) }

/**
 * Shows a like, or its taking back, at once and writes it. What the backend refuses is taken back on screen, and
 * `explain` tells members why if they may do nothing at all: the app's `isRestrictedFrom`.
 */
export async function changeLike(
  table: Likes,
  like: Like,
  liked: boolean,
  show: (liked: boolean) => void,
  explain: (feature: 'all') => Promise<boolean>,
) {
  show(liked)
  try {
    await oneAtATime(`${table} ${JSON.stringify(like)}`, () => writeLike(table, like, liked))
  } catch (error) {
    show(!liked)
    void explain('all')
    throw error
  }
}

async function writeLike(table: Likes, like: Like, liked: boolean) {
  const likes = supabase.from(table as 'post_likes')
  const { error } = liked ? await likes.insert(like as never) : await likes.delete().match(like)
  // Liked on another device already.
  if (error && !isDuplicate(error)) throw error
}

/** For what is not held. */
export async function isLiked(table: Likes, like: Like) {
  const { count, error } = await supabase
    .from(table as 'post_likes')
    .select('user_id', { count: 'exact', head: true })
    .match(like)
  if (error) throw error
  return Boolean(count)
}
