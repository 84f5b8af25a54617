/*
 * Reads a post and its comments straight from Supabase for the shared-link screen. `readPost`
 * fetches one post and turns its media into full addresses; useSharedComments loads the comments
 * page by page and joins them into one list.
 */
import { useInfiniteQuery } from '@tanstack/react-query'
import { found, inTime } from '#/features/links/useSharedItem'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

// Read from the tables, which visitors may do too.

const LIMIT_MS = 18_000

/**
 * maybeSingle gives null and no error when no row matches, so that case is left to `found`.
 */
export async function readPost(id: string) {
  const request = supabase
    .from('posts')
    .select('id, content, media_urls, author:users!posts_user_id_fkey(full_name, profile_picture)')
    .eq('id', id)
    .maybeSingle()
  const { media_urls, ...post } = found(await inTime(request, LIMIT_MS), 'post')
  // Empty entries are dropped before addressOf, which would make a bucket address even of an empty
  // string.
  return { ...post, media: (media_urls ?? []).filter(Boolean).map(addressOf) }
}

export type SharedPost = Awaited<ReturnType<typeof readPost>>

/** Some are stored as a place in the bucket. */
const addressOf = (url: string) =>
  /^https?:\/\//.test(url) ? url : supabase.storage.from('media').getPublicUrl(url).data.publicUrl

const PAGE = 30

/**
 * The name after `users!` is the foreign key to join through.
 */
const COMMENT_COLUMNS =
  'id, content, message_type, created_at, sticker_image_url, author:users!comments_user_id_fkey(full_name, profile_picture)'

interface SharedComment {
  id: string
  content: string
  message_type: string
  created_at: string
  author: { full_name: string; profile_picture: string | null } | null
  sticker_image_url: string | null
}

/** The comments on a post without their replies, oldest first. The newest are read first. */
export function useSharedComments(postId: string) {
  const { data, ...query } = useInfiniteQuery({
    queryKey: ['shared', 'post', postId, 'comments'],
    queryFn: ({ pageParam }) => {
      const comments = supabase
        .from('comments')
        .select(COMMENT_COLUMNS)
        .eq('post_id', postId)
        .is('parent_comment_id', null)
      return readBehind<SharedComment, 'created_at'>(pageParam, 'created_at', comments, PAGE)
    },
    initialPageParam: null as SharedComment | null,
    // A page of fewer than 30 is the last. With exactly 30 comments in all, one more read is
    // needed to find that out.
    getNextPageParam: page => (page.length === PAGE ? page.at(-1) : undefined),
  })
  // Pages of 5 4 3 and 2 1 become 1 2 3 4 5. flat() makes a new array, so reversing it leaves the
  // cached pages as they are.
  return { ...query, comments: data?.pages.flat().reverse() ?? [] }
}
