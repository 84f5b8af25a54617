/*
 * Reads, adds and deletes a relationship's anniversaries and counts the days to a date. Both
 * writes end by invalidating the key the query is cached under, which makes a mounted list load
 * again.
 */
import { useQuery } from '@tanstack/react-query'
import { type CalendarDate, calendarDateOf, toDate } from '#/lib/dates'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'

/**
 * A 45-day span that loses an hour to a clock change divides to about 44.96, which rounding brings
 * back to 45.
 */
const DAY_MS = 86_400_000

const keyOf = (relationshipId: string) => ['anniversaries', relationshipId]

export const useAnniversaries = (relationshipId: string) =>
  useQuery({
    queryKey: keyOf(relationshipId),
    queryFn: async () => {
      // An id that fails the check gives an empty list without asking the server.
      if (!isId(relationshipId)) return []
      const { data } = await supabase
        .from('anniversaries')
        .select('id, anniversary_date')
        .eq('relationship_id', relationshipId)
        .order('anniversary_date')
        .throwOnError()
      return data
    },
  })

export async function addAnniversary(relationshipId: string, date: CalendarDate) {
  await storeOnce('anniversaries', { relationship_id: relationshipId, anniversary_date: date })
  await queryClient.invalidateQueries({ queryKey: keyOf(relationshipId) })
}

/**
 * A failed delete is logged, not thrown, and the list is reloaded either way.
 */
export async function deleteAnniversary(relationshipId: string, id: string) {
  const { error } = await supabase.from('anniversaries').delete().eq('id', id)
  if (error) console.error('Failed to delete anniversary:', error.message)
  await queryClient.invalidateQueries({ queryKey: keyOf(relationshipId) })
}

/** Between days of the calendar, so it changes at midnight where the member is. Rounded: some days have 23 hours. */
export const calculateDaysUntil = (date: CalendarDate, now = new Date()) =>
  Math.round((toDate(date).getTime() - toDate(calendarDateOf(now)).getTime()) / DAY_MS)
