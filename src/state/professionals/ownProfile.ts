import { useQuery } from '@tanstack/react-query'
import type { Row } from '#/lib/database.types'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

export type ProfessionalProfile = Row<'professional_profiles'>

const KEY = 'professional profile'

export async function readOwnProfile(userId: string) {
  const { data } = await supabase
    .from('professional_profiles')
    .select()
    .eq('user_id', userId)
    .maybeSingle()
    .throwOnError()
  return data
}

/** What staff haven't decided about yet; null when there is nothing. */
export async function readPendingApplication(userId: string) {
  const { data } = await supabase
    .from('professional_applications')
    .select('application_data, role:professional_roles(*)')
    .eq('user_id', userId)
    .eq('status', 'pending')
    .maybeSingle()
    .throwOnError()
  return data
}

/** The newest notice that staff decided about the member's profile or application. */
const useNewestDecision = () =>
  useApp(({ notifications }) => notifications.find(({ type }) => type.startsWith('professional_'))?.id)

/** The member's own, whatever staff think of it; null when there is none. Follows staff's decisions. */
export function useOwnProfessionalProfile() {
  const userId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: [KEY, userId, useNewestDecision()],
    queryFn: () => readOwnProfile(userId ?? ''),
    enabled: userId !== undefined,
    placeholderData: (before, query) => (query?.queryKey[1] === userId ? before : undefined),
    staleTime: 0,
  })
}

/** After the member or staff changed it: menus follow. */
export const reloadOwnProfile = () => queryClient.invalidateQueries({ queryKey: [KEY] })
