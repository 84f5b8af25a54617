/*
 * Reads the moderation status and reason of one post or reel and passes them to ReviewState. It
 * draws nothing while the query is off, loading or without a row.
 */
import { useQuery } from '@tanstack/react-query'
import { ReviewState } from '#/features/publishing/ReviewState'
import { supabase } from '#/lib/supabase'
import { useMember } from './useReactions'

/** Tells the author who opens the link that it shows others nothing, and why. */
export function OwnReviewState({ kind, id }: { kind: 'post' | 'reel'; id: string }) {
  // Part of the query key, so an answer fetched for one member is not shown to the next.
  const memberId = useMember()?.id
  const { data: item } = useQuery({
    queryKey: ['shared', kind, id, 'review', memberId],
    queryFn: async () => {
      const { data } = await supabase
        .from(kind === 'post' ? 'posts' : 'reels')
        .select('user_id, moderation_status, moderation_reason')
        .eq('id', id)
        .maybeSingle()
        .throwOnError()
      // No row is a valid answer here; a query function may return null but not undefined.
      if (!data) return null
      const { user_id, moderation_status, moderation_reason } = data
      return {
        userId: user_id,
        moderationStatus: moderation_status,
        moderationReason: moderation_reason ?? undefined,
      }
    },
    // Visitors may not read the reason.
    enabled: memberId !== undefined,
  })
  return item ? <ReviewState item={item} /> : null
}
