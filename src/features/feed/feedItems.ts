import type { Advertisement, Post } from '#/state/records'

export type FeedItem = { id: string } & ({ post: Post } | { ad: Advertisement })

/**
 * An ad follows every third post; when there are more such places than ads, they begin again. Counted from the post that
 * was first when the reader came, so that newer ones move no ad.
 */
export function feedItems(posts: Post[], ads: Advertisement[], firstId?: string): FeedItem[] {
  const newer = Math.max(
    0,
    posts.findIndex(({ id }) => id === firstId),
  )
  return posts.flatMap((post, place) => {
    const index = place - newer
    const ad = index >= 0 && (index + 1) % 3 === 0 && ads[Math.floor(index / 3) % ads.length]
    return ad
      ? [
          { id: post.id, post },
          { id: `ad after ${post.id}`, ad },
        ]
      : [{ id: post.id, post }]
  })
}
