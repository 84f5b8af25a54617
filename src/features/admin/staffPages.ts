import { type InfiniteData, type QueryKey, useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import type { ListQuery } from '#/ui/List'

export const PAGE = 50

type Table =
  | 'relationships'
  | 'disputes'
  | 'false_relationship_reports'
  | 'verification_documents'
  | 'posts'
  | 'reels'
  | 'professional_applications'
  | 'professional_profiles'
  | 'professional_reviews'
  | 'professional_sessions'
  | 'payment_submissions'
  | 'advertisements'
  | 'reported_content'
  | 'ban_appeals'
  | 'users'

/** One of the lists that staff work through. `key` names it together with its filters. */
export const useStaffPages = <Row>(
  key: readonly [Table, ...unknown[]],
  readPage: (last: Row | null) => Promise<Row[]>,
  enabled = true,
) =>
  useInfiniteQuery<Row[], Error, InfiniteData<Row[]>, QueryKey, Row | null>({
    queryKey: ['staff', ...key],
    queryFn: ({ pageParam }) => readPage(pageParam as Row | null),
    initialPageParam: null,
    enabled,
    getNextPageParam: page => (page.length === PAGE ? page.at(-1) : undefined),
    staleTime: 0,
  })

/**
 * A row as the list has it now, for the sheet that was opened about it: after a decision that came too late the sheet shows
 * what was decided, or closes.
 */
export function asListed<Row extends { id: string }>(
  { data = [] }: Pick<ListQuery<Row>, 'data'>,
  opened: { id: string } | null | undefined,
) {
  const rows = 'pages' in data ? data.pages.flat() : data
  return rows.find(({ id }) => id === opened?.id)
}

/** For figures above a list. They have no button to try again, so they do it by themselves. */
export const asFigures = {
  staleTime: 0,
  refetchInterval: ({ state }: { state: { status: string } }) => state.status === 'error' && 5000,
}

/** How many rows there are of each status, counted by the backend. */
export const useStatusCounts = <Status extends string>(
  table: Table,
  statuses: readonly Status[],
  column = 'status',
) =>
  useQuery({
    queryKey: ['staff', table, 'counts'],
    queryFn: async () => {
      const counts = await Promise.all(
        statuses.map(async status => {
          const { count, error } = await supabase
            // Every one of them has such a column.
            .from(table as 'disputes')
            .select('id', { count: 'exact', head: true })
            .eq(column as 'status', status)
          if (error) throw error
          return [status, count ?? 0] as const
        }),
      )
      return new Map(counts)
    },
    ...asFigures,
  })

/** After something was decided: one decision can show in several lists. */
export const reloadStaffLists = () => queryClient.invalidateQueries({ queryKey: ['staff'] })
