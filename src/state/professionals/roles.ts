/*
 * Reads the active professional roles, lowest `display_order` first and ties by age, for direct
 * use or as a query that is stale at once, so a cached list doesn't count as current.
 */
import { useQuery } from '@tanstack/react-query'
import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'

export type ProfessionalRole = Row<'professional_roles'>

/** The roles that members can choose, in staff's order. */
export async function readActiveRoles() {
  const { data } = await supabase
    .from('professional_roles')
    .select()
    .eq('is_active', true)
    .order('display_order')
    .order('created_at')
    .throwOnError()
  return data
}

export const useActiveRoles = () =>
  useQuery({ queryKey: ['professional roles', 'active'], queryFn: readActiveRoles, staleTime: 0 })
