import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { useApp } from '#/state/store'

/**
 * Open requests to end the member's relationship, their own included. Each new one and each answer shows as a change
 * of the relationship.
 */
export function useEndRequests() {
  const me = useApp(state => state.currentUser)
  const notifications = useApp(state => state.notifications)
  const relationships = useApp(state => state.userRelationships)
  const read = useApp(state => state.getPendingEndRelationshipRequests)
  const { data = [], refetch } = useQuery({
    queryKey: ['end requests', me?.id],
    queryFn: read,
    enabled: me !== null,
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: read again whenever these change
  useEffect(() => {
    if (me) void refetch({ cancelRefetch: false })
  }, [me, notifications, relationships, refetch])
  return { endRequests: data, reload: refetch }
}
