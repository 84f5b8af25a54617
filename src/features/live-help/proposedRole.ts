import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import type { HistoryEntry } from '#/lib/assistant/learnings'
import { rolesToPropose } from '#/lib/assistant/liveHelp'
import { getBestMatchForRole } from '#/state/professionals/matching'
import { useActiveRoles } from '#/state/professionals/roles'

/**
 * Which kind of professional to propose, and whether one is free. `kind`: whom the assistant has in mind, such as
 * "Counselor".
 */
export function useProposedRole(kind: string | undefined, readHistory: () => HistoryEntry[]) {
  const [history] = useState(readHistory)
  const activeRoles = useActiveRoles()
  const roles = activeRoles.data?.filter(role => role.eligible_for_live_chat)
  const fitting = roles && rolesToPropose(roles, kind, history)
  const free = useQuery({
    queryKey: ['free role', fitting?.map(({ id }) => id)],
    queryFn: async () => {
      const matches = await Promise.all((fitting ?? []).map(({ id }) => getBestMatchForRole(id)))
      return fitting?.find((_, place) => matches[place])?.id ?? null
    },
    enabled: Boolean(fitting?.length),
    staleTime: 0,
    gcTime: 0,
  })
  const freeRole = fitting?.find(({ id }) => id === free.data)
  return {
    history,
    activeRoles,
    roles,
    /** One in which somebody is free, if there is one. Undefined until that is known. */
    proposed: free.isFetched ? (freeRole ?? fitting?.[0]) : undefined,
    /** Undefined until it is known, and when it can't be. */
    isSomebodyFree: free.data === undefined ? undefined : free.data !== null,
  }
}
