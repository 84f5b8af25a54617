import { useQuery } from '@tanstack/react-query'
import { type Family, firstReads } from './firstReads'
import { useApp } from './store'

/**
 * Whether some families of the state are still on their way after a start: nothing held may mean not yet.
 */
export function useFirstLoad(...families: Family[]): boolean {
  const memberId = useApp(state => state.currentUser?.id)
  const { isPending } = useQuery({
    queryKey: ['first load', memberId, families],
    queryFn: async () => {
      const app = useApp.getState()
      await Promise.all(families.map(family => firstReads.get(family) ?? app[family]()))
      return true
    },
    enabled: memberId !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  })
  return isPending
}
