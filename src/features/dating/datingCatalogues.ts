/*
 * Reads the active dating interests and caches them under one key, fresh for a minute. A failed
 * read throws, so the query reports it.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'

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
