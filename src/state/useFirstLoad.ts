import { useQuery } from '@tanstack/react-query'
import { type Family, firstReads } from './firstReads'
import { useApp } from './store'

/** Whether some families of the state are still on their way after a start: nothing held may mean not yet. */
export const useFirstLoad = (...families: Family[]): boolean => useFirstRead(...families).isPending

/** The same with its failure, for families whose read throws, and with another try. */
export function useFirstRead(...families: Family[]) {
  const memberId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: ['first load', memberId, families],
    queryFn: async () => {
      await Promise.all(families.map(readOnce))
      return true
    },
    enabled: memberId !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  })
}

async function readOnce(family: Family) {
  const begun = firstReads.get(family)
  if (!begun) return useApp.getState()[family]()
  await begun
  if (!firstReads.has(family)) throw new Error('The first read failed.')
}
