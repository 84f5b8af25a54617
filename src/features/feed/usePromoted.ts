/*
 * Looks for the promoted item in the store first and asks the backend only when it isn't there.
 * The held item wins over the fetched one, so changes made in the store show at once.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import { type Advertisement, type Post, type Reel, toPost, toReel } from '#/state/records'
import { useApp } from '#/state/store'

/**
 * Both readers give null for a missing row and share one return type, so `read[kind]` needs no
 * branching.
 */
const read = {
  post: async (id: string): Promise<Post | Reel | null> => {
    const { data, error } = await supabase.from('feed_posts').select('*').eq('id', id).maybeSingle()
    if (error) throw error
    return data && toPost(data)
  },
  reel: async (id: string): Promise<Post | Reel | null> => {
    const { data, error } = await supabase.from('feed_reels').select('*').eq('id', id).maybeSingle()
    if (error) throw error
    return data && toReel(data)
  },
}

/** The post or reel that an ad promotes, as it is held or else as the backend has it. An ad may promote neither. */
export function usePromoted({ promotedPostId, promotedReelId }: Advertisement) {
  // Without either id the kind is 'reel' all the same and the query stays off, so callers have to
  // look at `item`.
  const kind = promotedPostId ? 'post' : 'reel'
  const id = promotedPostId || promotedReelId || ''
  const held = useApp(state =>
    (kind === 'post' ? state.posts : state.reels).find((item: Post | Reel) => item.id === id),
  )
  const { data, isLoading, refetch } = useQuery({
    queryKey: ['promoted', kind, id],
    queryFn: () => read[kind](id),
    enabled: id !== '' && !held,
  })
  const refresh = async () => {
    // refetch() runs even a disabled query, hence the second check for a held item.
    if (!held) await refetch()
  }
  return { kind, item: held ?? data ?? null, isLoading, refresh } as const
}
