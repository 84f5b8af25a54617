import type { Database } from '#/lib/database.types'
import { counted } from '#/lib/text'

type Tables = Database['public']['Tables']

export type ContentType = 'text' | 'image' | 'video'
export type PrivacyLevel = 'public' | 'friends' | 'followers' | 'only_me' | 'custom'
export type ReactionType = 'heart' | 'like' | 'laugh'

/** One story as it is stored. */
export interface Status extends Omit<Tables['statuses']['Row'], 'content_type' | 'privacy_level'> {
  content_type: ContentType
  privacy_level: PrivacyLevel
}

export type StatusSticker = Pick<
  Tables['status_stickers']['Row'],
  'id' | 'status_id' | 'sticker_id' | 'sticker_image_url' | 'position_x' | 'position_y' | 'scale' | 'rotation'
>

export interface StatusOwner {
  id: string
  full_name: string | null
  profile_picture: string | null
}

/** One story with all that is needed to play it. */
export interface StatusRecord extends Status {
  user: StatusOwner | null
  /** The lowest first. */
  stickers: StatusSticker[]
  /** The reader's own, if any. */
  reactions: { reaction_type: string }[]
}

export const isActive = ({ archived, expires_at }: Status, now = Date.now()) =>
  !archived && Date.parse(expires_at) > now

/** Why only its owner still sees a story; undefined while others do. */
export const whyPast = (story: Status) =>
  isActive(story) ? undefined : story.archived ? 'Archived' : 'Expired'

export const reactions: { type: ReactionType; emoji: string; name: string }[] = [
  { type: 'heart', emoji: '❤️', name: 'Love' },
  { type: 'like', emoji: '👍', name: 'Like' },
  { type: 'laugh', emoji: '😂', name: 'Laugh' },
]

export const emojiOf = (reaction: string | null) => reactions.find(({ type }) => type === reaction)?.emoji

/** "1 viewer", "12 viewers" */
export const viewers = (count: number) => counted(count, 'viewer', 'viewers')
