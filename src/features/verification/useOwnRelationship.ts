import { useQuery } from '@tanstack/react-query'
import { useApp } from '#/state/store'

/** The member's current relationship. After a reload it comes a moment later, so "none" is only said once looked for. */
export function useOwnRelationship() {
  const me = useApp(state => state.currentUser)
  const relationship = useApp(state => state.getCurrentUserRelationship())
  const { isPending } = useQuery({
    queryKey: ['own relationship looked for', me?.id],
    queryFn: async () => {
      await useApp.getState().loadRelationships()
      return true
    },
    enabled: Boolean(me && !relationship),
  })
  return { me, relationship, isLoading: !me || (!relationship && isPending) }
}
