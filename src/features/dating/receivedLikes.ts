/*
 * Reads the likes that a member has received, as a list that grows page by page and as a bare
 * count. Both come from the same source but are cached under separate keys, and both count as
 * stale at once. The last like of one page is the cursor from which the next is read.
 */
import { useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import type { DatingIdentity } from './datingProfiles'

export interface ReceivedLike {
  id: string
  is_super_like: boolean
  created_at: string
  liker: DatingIdentity
}

const PAGE = 50

/** Likes of the member, the newest first: those behind the last one that was read. */
export const getLikesReceived = (last: ReceivedLike | null = null) =>
  readBehind<ReceivedLike, 'created_at'>(
    last,
    'created_at',
    supabase.from('received_dating_likes').select() as never,
    PAGE,
  )

/**
 * Asks for the exact number without fetching any rows; a failure is thrown, so the query sees it.
 */
async function countLikesReceived() {
  const { count } = await supabase
    .from('received_dating_likes')
    .select('id', { count: 'exact', head: true })
    .throwOnError()
  return count ?? 0
}

/**
 * A prefix of both the list's key and the count's, so invalidating it reaches both.
 */
const KEY = ['received dating likes']
const COUNT_KEY = [...KEY, 'count']

export function useLikesReceived() {
  useReadOnReturn(KEY)
  return useInfiniteQuery({
    queryKey: [...KEY, 'list'],
    queryFn: ({ pageParam }) => getLikesReceived(pageParam),
    initialPageParam: null as ReceivedLike | null,
    // A full page may have more behind it, a shorter one is the last. With exactly 50 likes a
    // second, empty page is read, and that ends it.
    getNextPageParam: page => (page.length === PAGE ? page.at(-1) : undefined),
    staleTime: 0,
  })
}

export function useLikesCount() {
  useReadOnReturn(COUNT_KEY)
  return useQuery({ queryKey: COUNT_KEY, queryFn: countLikesReceived, staleTime: 0 })
}
