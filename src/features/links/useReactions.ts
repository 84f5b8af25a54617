/*
 * Keeps the like and comment counts of one shared post or reel in the query cache, together with
 * whether the member likes it. The query fills the entry, and toggleLike and countComment then
 * edit that same entry, so the numbers move without another fetch. useMember decides whose like is
 * looked up and whether liking is possible at all.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { supabase } from '#/lib/supabase'
import { changeLike, isLiked, withLike } from '#/state/publishing/likes'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'

interface Counts {
  liked: boolean
  likeCount: number
  /** With the replies. */
  commentCount: number
}

/**
 * Stands in until the first answer arrives, and as the base for a change made before that.
 */
const none: Counts = { liked: false, likeCount: 0, commentCount: 0 }

const tables = {
  post: { items: 'posts', likes: 'post_likes', column: 'post_id' },
  reel: { items: 'reels', likes: 'reel_likes', column: 'reel_id' },
} as const

/** The signed-in member; undefined for a visitor, and until the member's own record is there. */
export function useMember() {
  const { isAuthenticated } = useAuth()
  const member = useApp(state => state.currentUser)
  return isAuthenticated && member ? member : undefined
}

/** The likes of and comments on a post or reel that need not be held, and the reader's own like. */
export function useReactions(kind: 'post' | 'reel', id: string) {
  const memberId = useMember()?.id
  const client = useQueryClient()
  const [isLiking, setIsLiking] = useState(false)
  const { items, likes, column } = tables[kind]
  // The computed column is post_id or reel_id at run time; the cast names post_id for both to
  // satisfy the types.
  const likeOf = (userId: string) =>
    ({ [column]: id, user_id: userId }) as { post_id: string; user_id: string }

  // With the member in the key, signing in starts a new entry instead of keeping the visitor's
  // liked: false.
  const queryKey = ['shared', kind, id, 'counts', memberId]
  const { data: counts = none } = useQuery({
    queryKey,
    queryFn: async (): Promise<Counts> => {
      // Both reads run side by side, and if either fails the whole query fails. A visitor has no
      // like to look up.
      const [{ data }, liked] = await Promise.all([
        supabase
          .from(items as 'posts')
          .select('like_count, comment_count')
          .eq('id', id)
          .maybeSingle()
          .throwOnError(),
        memberId ? isLiked(likes, likeOf(memberId)) : false,
      ])
      return { likeCount: data?.like_count ?? 0, commentCount: data?.comment_count ?? 0, liked }
    },
  })
  const change = (next: (before: Counts) => Counts) =>
    client.setQueryData<Counts>(queryKey, before => next(before ?? none))

  return {
    ...counts,
    isLiking,
    toggleLike: async () => {
      // Visitors can't like, and a second press is ignored while the first is under way.
      if (!memberId || isLiking) return
      setIsLiking(true)
      await changeLike(
        likes,
        likeOf(memberId),
        !counts.liked,
        liked => change(before => withLike(before, liked)),
        useApp.getState().isRestrictedFrom,
      ).catch(error => console.error(`Like ${kind} error:`, error))
      // Reached after a failure too, since the catch above logs the error and swallows it;
      // otherwise the button would stay disabled.
      setIsLiking(false)
    },
    // Adds to the cached count, such as 4 to 5, without asking the server.
    countComment: () => change(before => ({ ...before, commentCount: before.commentCount + 1 })),
  }
}
