import { useQuery } from '@tanstack/react-query'
import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'

export type DatingInterest = Row<'dating_interests'>

/** By category, then name. */
export async function getDatingInterests() {
  const { data } = await supabase
    .from('dating_interests')
    .select()
    .eq('is_active', true)
    .order('category')
    .order('name')
    .throwOnError()
  return data
}

export const useDatingInterests = () =>
  useQuery({ queryKey: ['dating interests'], queryFn: getDatingInterests, staleTime: 60_000 })
