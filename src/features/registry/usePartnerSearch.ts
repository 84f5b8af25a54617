import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { reasonOf } from '#/lib/failure'
import { supabase } from '#/lib/supabase'
import { useSettled } from '#/lib/useSettled'
import { findPeople } from '#/state/search/search'
import type { SearchResult } from '#/state/search/searchResults'
import { useApp } from '#/state/store'

/** Who matches the text, once typing pauses. A late answer to an older text is never shown. */
export function usePartnerSearch(text: string) {
  const myId = useApp(state => state.currentUser?.id)
  const settled = useSettled(text)

  const isBlank = text.trim() === ''
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ['partner search', settled],
    queryFn: () => findPeople(settled),
    enabled: !isBlank && settled.trim() !== '',
    placeholderData: keepPreviousData,
  })
  const results = isBlank ? [] : (data ?? []).filter(({ id }) => id === null || id !== myId)
  return {
    results,
    joined: useNamesakes(results),
    isSearching: !isBlank && (settled !== text || isFetching),
    /** Why nobody could be looked up, which must not pass for nobody having been found. */
    failure:
      isBlank || !error || isFetching
        ? undefined
        : reasonOf(error, "The search didn't work. Please try again."),
    searchAgain: refetch,
    foundNobody: !isBlank && settled === text && !isFetching && !error && results.length === 0,
  }
}

const nameOf = ({ fullName }: SearchResult) => fullName.trim().toLowerCase()

/** Members who share their name with another of the results, by id, with the time when each joined. */
function useNamesakes(results: SearchResult[]) {
  const ids = results
    .filter(one => results.some(other => other !== one && nameOf(other) === nameOf(one)))
    .flatMap(({ id }) => id ?? [])
  const { data } = useQuery({
    queryKey: ['joined', ids],
    queryFn: async () => {
      const answer = await supabase.from('users').select('id, created_at').in('id', ids).throwOnError()
      return new Map(answer.data.map(({ id, created_at }) => [id, created_at]))
    },
    enabled: ids.length > 0,
    placeholderData: keepPreviousData,
  })
  return ids.length ? data : undefined
}
