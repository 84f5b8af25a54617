import { useQuery } from '@tanstack/react-query'
import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect } from 'react'
import { useApp } from '#/state/store'

/** Open requests to end the member's relationship, their own included. Every notification may mean a new one. */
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

  // A partner who refuses the request sends no notification.
  useFocusEffect(
    useCallback(() => {
      void refetch({ cancelRefetch: false })
    }, [refetch]),
  )
  return { endRequests: data, reload: refetch }
}
