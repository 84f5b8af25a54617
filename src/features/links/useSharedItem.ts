import type { PostgrestError } from '@supabase/supabase-js'
import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { isId } from '#/lib/newId'
import { pause } from '#/lib/timing'

const RETRY_MS = 2000

/** Gives up waiting after so many milliseconds, in words for whoever waits. */
export const inTime = <Answer>(request: PromiseLike<Answer>, limitMs: number) =>
  Promise.race([
    request,
    pause(limitMs).then(() => {
      throw new Error('Request timed out')
    }),
  ])

const notFound = (kind: string) => new Error(`${kind === 'post' ? 'Post' : 'Reel'} not found`)

/** The one row asked for. */
export function found<Row>(
  { data, error }: { data: Row | null; error: PostgrestError | null },
  kind: string,
) {
  if (error) throw error
  if (!data) throw notFound(kind)
  return data
}

/**
 * What a shared link leads to. A failure is shown, and once put right by itself if it was a passing one; from then
 * on it is for the reader to try again.
 */
export function useSharedItem<Item>(kind: 'post' | 'reel', id: string, read: (id: string) => Promise<Item>) {
  const query = useQuery({
    queryKey: ['shared', kind, id],
    queryFn: () => (isId(id) ? read(id) : Promise.reject(notFound(kind))),
    enabled: id !== '',
    retry: false,
    staleTime: 0,
  })
  const { isError, refetch } = query

  const hasRetried = useRef(false)
  useEffect(() => {
    if (!isError || hasRetried.current) return
    const timer = setTimeout(() => {
      hasRetried.current = true
      void refetch()
    }, RETRY_MS)
    return () => clearTimeout(timer)
  }, [isError, refetch])

  return query
}
