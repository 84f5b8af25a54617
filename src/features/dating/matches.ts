import { useQuery } from '@tanstack/react-query'
import { allPages } from '#/lib/allPages'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import type { DatingIdentity } from './datingProfiles'

export interface Match {
  id: string
  matched_at: string
  matched_user: DatingIdentity
}

/** The member's own, the newest first. */
export const getDatingMatches = () =>
  allPages<Match>(
    (from, to) =>
      supabase
        .from('own_dating_matches')
        .select()
        .order('matched_at', { ascending: false })
        .order('id')
        .range(from, to) as unknown as PromiseLike<{ data: Match[]; error: Error | null }>,
  )

const KEY = ['dating matches']

export function useMatches() {
  useReadOnReturn(KEY)
  return useQuery({ queryKey: KEY, queryFn: getDatingMatches, staleTime: 0 })
}

/** After a like that made one. */
export const readMatchesAnew = () => queryClient.invalidateQueries({ queryKey: KEY })

/** For good: the two never match again, and the dates that they plan are cancelled. */
export async function unmatchUser(matchId: string) {
  await supabase.rpc('unmatch_dating_member', { match: matchId }).throwOnError()
  await readMatchesAnew()
}
