/*
 * Keeps the signed-in member's latest story in the query cache and lets other code have it read
 * again after a change.
 */
import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import type { Status } from './story'

/**
 * Invalidation matches by prefix, so this reaches the entry of whichever member is appended to it.
 */
const KEY = ['stories', 'newest of mine']

async function read(memberId: string) {
  // `maybeSingle` gives null for no row, where `single` would fail.
  const { data } = await supabase
    .from('statuses')
    .select('*')
    .eq('user_id', memberId)
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError()
  return data as Status | null
}

/** The member's last story, also when nobody else sees it any more; null before the first. */
export function useNewestOwnStory() {
  const me = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: [...KEY, me],
    // Doesn't run while nobody is signed in; the fallback just satisfies the type.
    queryFn: () => read(me ?? ''),
    enabled: me !== undefined,
  })
}

export const refreshNewestOwnStory = () => queryClient.invalidateQueries({ queryKey: KEY })
