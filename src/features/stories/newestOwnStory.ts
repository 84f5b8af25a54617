import { useQuery } from '@tanstack/react-query'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import type { Status } from './story'

const KEY = ['stories', 'newest of mine']

async function read(memberId: string) {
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
export function useNewestOwnStory(isWanted = true) {
  const me = useApp(state => state.currentUser?.id)
  const { data } = useQuery({
    queryKey: [...KEY, me],
    queryFn: () => read(me ?? ''),
    enabled: isWanted && me !== undefined,
  })
  return isWanted ? data : undefined
}

export const refreshNewestOwnStory = () => queryClient.invalidateQueries({ queryKey: KEY })
