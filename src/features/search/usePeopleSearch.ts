import { useQuery } from '@tanstack/react-query'
import { isRefusal } from '#/lib/failure'
import { useSettled } from '#/lib/useSettled'
import { findPeople } from '#/state/search/search'

/** Who matches the text, asked once typing pauses. While another text is in the field there is no answer. */
export function usePeopleSearch(typed: string) {
  const text = typed.trim()
  const settled = useSettled(text)
  const { data, error, refetch } = useQuery({
    queryKey: ['people', settled],
    queryFn: () => findPeople(settled),
    enabled: settled !== '',
  })
  const isCurrent = settled === text
  return {
    data: isCurrent ? data : undefined,
    isPending: !isCurrent || !data,
    isError: isCurrent && error !== null,
    /** Why the backend won't search, where that is no fault. */
    refusal: isCurrent && isRefusal(error) ? error.message : undefined,
    refetch,
  }
}
