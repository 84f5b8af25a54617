import { useQuery } from '@tanstack/react-query'
import { type AppState, useApp } from './store'

/** What can be read without being told which. */
type Family = {
  [Name in keyof AppState]: Name extends `load${string}`
    ? AppState[Name] extends () => Promise<void>
      ? Name
      : never
    : never
}[keyof AppState]

/**
 * After a start the families of the state are read one after the other. A screen that shows some of them has them
 * read at once, and knows from this whether they are still on their way: nothing held may mean not yet.
 */
export function useFirstLoad(...families: Family[]): boolean {
  const memberId = useApp(state => state.currentUser?.id)
  const { isPending } = useQuery({
    queryKey: ['first load', memberId, families],
    queryFn: async () => {
      const app = useApp.getState()
      await Promise.all(families.map(family => app[family]()))
      return true
    },
    enabled: memberId !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: Number.POSITIVE_INFINITY,
  })
  return isPending
}
