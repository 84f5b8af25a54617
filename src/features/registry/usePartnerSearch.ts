import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useSettled } from '#/lib/useSettled'
import { useApp } from '#/state/store'

/** Who matches the text, once typing pauses. A late answer to an older text is never shown. */
export function usePartnerSearch(text: string) {
  const myId = useApp(state => state.currentUser?.id)
  const searchUsers = useApp(state => state.searchUsers)
  const settled = useSettled(text)

  const isBlank = text.trim() === ''
  const { data, isFetching } = useQuery({
    queryKey: ['partner search', settled],
    queryFn: () => searchUsers(settled),
    enabled: !isBlank && settled.trim() !== '',
    placeholderData: keepPreviousData,
  })
  return {
    results: isBlank ? [] : (data ?? []).filter(({ id }) => id === null || id !== myId),
    isSearching: !isBlank && (settled !== text || isFetching),
  }
}
