/*
 * Looks up a notice by an item's moderation status and shows it to the item's author alone. A
 * status without an entry in the table renders nothing, and so does the item for everyone else.
 */
import type { StyleProp, ViewStyle } from 'react-native'
import { View } from 'react-native'
import type { Post, Reel } from '#/state/records'
import { useApp } from '#/state/store'
import { Notice } from '#/ui/Notice'

const states = {
  pending: {
    tone: 'warning',
    icon: 'time-outline',
    title: 'In review',
    text: 'Only you see this until it is approved.',
  },
  rejected: {
    tone: 'danger',
    icon: 'close-circle-outline',
    title: 'Not approved',
    text: 'Only you see this.',
  },
  resubmit: {
    tone: 'warning',
    icon: 'create-outline',
    title: 'Please change this',
    text: 'Only you see this. Edit it, and it is reviewed again.',
  },
} as const

interface Props {
  item: Pick<Post | Reel, 'userId' | 'moderationStatus' | 'moderationReason'>
  style?: StyleProp<ViewStyle>
}

/** Tells authors that others don't see their post or reel, and why. */
export function ReviewState({ item, style }: Props) {
  const isOwn = useApp(state => state.currentUser?.id === item.userId)
  // The cast hides that a status may have no entry; the result can be undefined, which the next
  // check relies on.
  const state = states[item.moderationStatus as keyof typeof states]
  if (!isOwn || !state) return null
  // A given reason goes first, on its own line, and the fixed text follows; without one the text
  // stands alone.
  const { tone, icon, title, text } = state
  return (
    <View style={style}>
      <Notice tone={tone} icon={icon} title={title}>
        {item.moderationReason ? `${item.moderationReason}\n${text}` : text}
      </Notice>
    </View>
  )
}

/** What editors say before anything is saved. */
export const REVIEWED_AGAIN = 'After a change, others see this again once it is approved.'
