/*
 * Gives the bare result of a cached query: undefined until the ids are loaded. The member's id is
 * part of the key, so two accounts on one device don't share a list.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/** Ids of the member's own posts that an advertisement promotes now, or will once it is approved. */
export function useBoostedPosts(enabled: boolean) {
  const memberId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: ['boosted posts', memberId],
    queryFn: async () => {
      // An ad without an end date counts too. "Now" is the moment the query runs, not the moment
      // the list is read.
      const { data, error } = await supabase
        .from('advertisements')
        .select('promoted_post_id')
        .eq('user_id', memberId ?? '')
        .not('promoted_post_id', 'is', null)
        .in('status', ['pending', 'approved', 'paused'])
        .or(`end_date.is.null,end_date.gte.${new Date().toISOString()}`)
      if (error) {
        console.error('Failed to load boosted post ids:', error.message)
        // Supabase returns its errors; only a throw makes React Query see the failure.
        throw error
      }
      return data.map(row => row.promoted_post_id)
    },
    enabled: enabled && memberId !== undefined,
  }).data
}
