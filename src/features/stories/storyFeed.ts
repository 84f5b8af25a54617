import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query'
import { useIsFocused } from 'expo-router'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import { refreshNewestOwnStory } from './newestOwnStory'
import type { Status } from './story'
import { addressOfFile } from './storyFiles'
import { holdStories } from './userStories'

/** One member with an active story, as the strip shows them. */
export interface StatusFeedItem {
  user_id: string
  user_name: string
  user_avatar: string | null
  /** Their newest one. */
  latest_status: Status
  /** Whether that one is new to the reader. Never so for one's own. */
  has_unviewed: boolean
}

/** The feed shows everybody whose stories the member may see; the messages tab friends and recent chat partners. */
export type StripContext = 'feed' | 'messenger'

const PAGE = 20
const RELOAD_MS = 30_000

async function readFeed(among_contacts: boolean, held: string[]): Promise<StatusFeedItem[]> {
  const { data, error } = await supabase
    .rpc('status_feed', { among_contacts, held, page_size: PAGE })
    .overrideTypes<StatusFeedItem[], { merge: false }>()
  if (error) throw error
  return data
}

/** `held` are members whose entries are here already. */
export const getStatusFeedForFeed = (held: string[] = []) => readFeed(false, held)
export const getStatusFeedForMessenger = (held: string[] = []) => readFeed(true, held)

const KEY = ['stories', 'strip']
type Strip = InfiniteData<StatusFeedItem[], string[]>

/** Unseen stories first, in pages. A refresh that fails leaves what is shown. */
export function useStoryStrip(context: StripContext) {
  const queryKey = [...KEY, context]
  const isFocused = useIsFocused()
  useReadOnReturn(queryKey)
  return useInfiniteQuery({
    queryKey,
    queryFn: async ({ pageParam }) => {
      const read = context === 'feed' ? getStatusFeedForFeed : getStatusFeedForMessenger
      const entries = await read(pageParam)
      // Asked for together, so the page's previews take one request.
      for (const { latest_status } of entries) {
        for (const path of [latest_status.media_path, latest_status.background_image_path]) {
          if (path) void addressOfFile(path)
        }
      }
      void holdStories(
        entries.map(({ user_id, latest_status }) => ({ userId: user_id, statusId: latest_status.id })),
      )
      return entries
    },
    initialPageParam: [] as string[],
    getNextPageParam: (page, pages) =>
      page.length === PAGE ? pages.flat().map(({ user_id }) => user_id) : undefined,
    refetchInterval: isFocused && RELOAD_MS,
  })
}

const changeStrips = (change: (entries: StatusFeedItem[], page: number) => StatusFeedItem[]) =>
  queryClient.setQueriesData<Strip>(
    { queryKey: KEY },
    strip => strip && { ...strip, pages: strip.pages.map(change) },
  )

/** The ring goes with the newest story, without waiting for the next refresh. */
export const markSeenInStrips = (statusId: string) =>
  changeStrips(entries =>
    entries.map(entry => (entry.latest_status.id === statusId ? { ...entry, has_unviewed: false } : entry)),
  )

interface Owner {
  fullName: string
  profilePicture?: string
}

/** One's own story as the strip shows it. */
export const toEntry = (status: Status, owner: Owner): StatusFeedItem => ({
  user_id: status.user_id,
  user_name: owner.fullName || 'You',
  user_avatar: owner.profilePicture ?? null,
  latest_status: status,
  has_unviewed: false,
})

/** A story just told is there when its creator closes. */
export function showInStrips(status: Status, owner: Owner) {
  const entry = toEntry(status, owner)
  changeStrips((entries, page) => {
    const others = entries.filter(({ user_id }) => user_id !== status.user_id)
    return page === 0 ? [entry, ...others] : others
  })
}

export const refreshStrips = () =>
  Promise.all([queryClient.invalidateQueries({ queryKey: KEY }), refreshNewestOwnStory()])
