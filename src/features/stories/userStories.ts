import { useQuery } from '@tanstack/react-query'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import { isActive, type StatusRecord } from './story'
import { fetchPicture } from './storyFiles'

/** How many of their past stories owners get at once. */
const PAGE = 100

const COLUMNS =
  `id, user_id, content_type, text_content, media_path, privacy_level, created_at, expires_at, archived,
  archived_at, background_color, text_style, text_effect, text_alignment, background_image_path, text_position_x,
  text_position_y, user:users!statuses_user_id_fkey(id, full_name, profile_picture),
  stickers:status_stickers(id, status_id, sticker_id, sticker_image_url, position_x, position_y, scale, rotation),
  reactions:status_reactions(reaction_type)`.replace(/\s+/g, ' ')

const ownId = () => useApp.getState().currentUser?.id ?? ''

const storiesBy = (userIds: string[]) =>
  supabase
    .from('statuses')
    .select(COLUMNS)
    .in('user_id', userIds)
    .eq('reactions.user_id', ownId())
    .order('place', { referencedTable: 'stickers' })
    .order('created_at', { ascending: false })

/**
 * A member's stories, oldest first: the active ones of somebody else, all of one's own in pages, the newest first.
 * `before` asks for what is older than that.
 */
export async function getUserStatuses(userId: string, before = 'infinity'): Promise<StatusRecord[]> {
  if (!isId(userId)) return []
  const { data, error } = await storiesBy([userId]).lt('created_at', before).limit(PAGE)
  if (error) throw error
  return (data as unknown as StatusRecord[]).reverse()
}

/** One story, if the reader belongs to its audience. */
export async function readStory(id: string): Promise<StatusRecord | null> {
  const { data, error } = await supabase
    .from('statuses')
    .select(COLUMNS)
    .eq('id', id)
    .eq('reactions.user_id', ownId())
    .order('place', { referencedTable: 'stickers' })
    .maybeSingle()
  if (error) throw error
  return data as unknown as StatusRecord | null
}

const keyOf = (userId: string) => ['stories', 'of', userId]

export const useUserStories = (userId: string) =>
  useQuery({
    queryKey: keyOf(userId),
    queryFn: () => getUserStatuses(userId),
    enabled: isId(userId),
    refetchOnWindowFocus: false,
  })

export const changeStories = (userId: string, change: (stories: StatusRecord[]) => StatusRecord[]) =>
  queryClient.setQueryData<StatusRecord[]>(keyOf(userId), stories => stories && change(stories))

/** Puts an owner's older stories before those that are held. Gives how many there were. */
export async function readEarlierStories(userId: string): Promise<number> {
  const [oldest] = queryClient.getQueryData<StatusRecord[]>(keyOf(userId)) ?? []
  if (!oldest) return 0
  const earlier = await getUserStatuses(userId, oldest.created_at)
  changeStories(userId, stories => [...earlier, ...stories])
  return earlier.length
}

interface Newest {
  userId: string
  /** Their newest story. */
  statusId: string
}

const isHeld = ({ userId, statusId }: Newest) =>
  queryClient.getQueryData<StatusRecord[]>(keyOf(userId))?.some(({ id }) => id === statusId)

/** Reads ahead what the strip offers, in one request, so that a story opens at once. */
export async function holdStories(entries: Newest[]) {
  // One's own are more than the active ones, and are read when they are opened.
  const missing = entries
    .filter(entry => entry.userId !== ownId() && !isHeld(entry))
    .map(({ userId }) => userId)
  if (!missing.length) return
  const answer = await storiesBy(missing).gt('expires_at', new Date().toISOString()).eq('archived', false)
  const data = answer.data as unknown as StatusRecord[] | null
  for (const userId of missing) {
    const stories = data?.filter(({ user_id }) => user_id === userId).reverse()
    // Some may be missing after the last that one answer holds.
    if (stories?.length && data && data.length < 1000) queryClient.setQueryData(keyOf(userId), stories)
  }
}

/** What a finger on somebody's entry asks for, before it lifts. */
export function fetchFirstStory(userId: string) {
  const first = queryClient.getQueryData<StatusRecord[]>(keyOf(userId))?.find(story => isActive(story))
  const path = first?.content_type === 'image' ? first.media_path : first?.background_image_path
  if (path) void fetchPicture(path).catch(() => {})
}
