import { useInfiniteQuery } from '@tanstack/react-query'
import { isVideo } from '#/lib/isVideo'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/** A post or reel as one square of a profile. */
export interface Tile {
  id: string
  created_at: string
  /** Whether others see it: the author also has what waits for review or was turned down. */
  isPublished: boolean
  /** A post's text or a reel's caption. */
  text: string
  picture?: string | undefined
  /** What opens: a post's photos, or a reel's film. */
  photos: string[]
  video?: string
}

const PAGE = 30

/** What members see, and what the one who looks has waiting for review. */
const shownTo = (viewerId: string | undefined) => `moderation_status.eq.approved,user_id.eq.${viewerId}`

const content = {
  posts: async (userId: string, viewerId: string | undefined, last: Tile | null): Promise<Tile[]> => {
    const posts = supabase
      .from('posts')
      .select('id, created_at, content, media_urls, moderation_status')
      .eq('user_id', userId)
      .or(shownTo(viewerId))
    const rows = await readBehind(last, 'created_at', posts, PAGE)
    return rows.map(({ content: text, media_urls, moderation_status, ...post }) => {
      const photos = (media_urls ?? []).filter(uri => !isVideo(uri))
      return {
        ...post,
        isPublished: moderation_status === 'approved',
        text: text ?? '',
        picture: photos[0],
        photos,
      }
    })
  },
  reels: async (userId: string, viewerId: string | undefined, last: Tile | null): Promise<Tile[]> => {
    const reels = supabase
      .from('reels')
      .select('id, created_at, caption, thumbnail_url, video_url, moderation_status')
      .eq('user_id', userId)
      .or(shownTo(viewerId))
    const rows = await readBehind(last, 'created_at', reels, PAGE)
    return rows.map(({ caption, thumbnail_url, video_url, moderation_status, ...reel }) => ({
      ...reel,
      isPublished: moderation_status === 'approved',
      text: caption ?? '',
      picture: thumbnail_url ?? undefined,
      photos: [],
      video: video_url,
    }))
  },
}
export type ContentKind = keyof typeof content

/** What a member published, newest first, in pages. */
export function useMemberContent(kind: ContentKind, userId: string) {
  const viewerId = useApp(state => state.currentUser?.id)
  return useInfiniteQuery({
    queryKey: ['member content', kind, userId, viewerId],
    queryFn: ({ pageParam }) => content[kind](userId, viewerId, pageParam),
    initialPageParam: null as Tile | null,
    getNextPageParam: page => (page.length === PAGE ? page.at(-1) : undefined),
  })
}
