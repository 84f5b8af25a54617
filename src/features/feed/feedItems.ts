import type { Advertisement, Post } from '#/state/records'

export type FeedItem = { id: string } & ({ post: Post } | { ad: Advertisement })

/** An ad follows every third post; when there are more such places than ads, they begin again. */
export const feedItems = (posts: Post[], ads: Advertisement[]): FeedItem[] =>
  posts.flatMap((post, index) => {
    const ad = (index + 1) % 3 === 0 && ads[Math.floor(index / 3) % ads.length]
    return ad
      ? [
          { id: post.id, post },
          { id: `ad after ${post.id}`, ad },
        ]
      : [{ id: post.id, post }]
  })
