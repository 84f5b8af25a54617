/*
 * Draws the round story buttons: one for adding a story, and one for each member's latest story.
 * Both put a ring around a circle of the same size and pass it to a shared slot, which adds the
 * name below and handles presses. A member's bubble shows the story itself once its file has an
 * address, and the avatar until then.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { StoryPreview } from './StoryPreview'
import { whyPast } from './story'
import type { StatusFeedItem } from './storyFeed'
import { useStoryFile } from './storyFiles'

/**
 * Width of the avatar and of the preview alike, so the ring keeps its size when one replaces the
 * other. With padding 2 and border 3 on both sides the ring measures 70.
 */
const SIZE = 60
const YOURS = 'Your story'

interface SlotProps {
  name: string
  onPress: () => void
  onPressIn?: () => void
  children: ReactNode
}

/**
 * Everything but the name and content goes on to the touchable, so a press handler added to the
 * props reaches it without further code.
 */
function Slot({ name, children, ...press }: SlotProps) {
  const styles = useStyles()
  return (
    <Touchable {...press} style={styles.slot}>
      {children}
      <Text variant="caption" align="center" numberOfLines={1} style={styles.name}>
        {name}
      </Text>
    </Touchable>
  )
}

export function CreateBubble({ onPress }: { onPress: () => void }) {
  const styles = useStyles()
  // May be absent, in which case the avatar is given "U" for a name and no picture.
  const me = useApp(state => state.currentUser)
  return (
    <Slot name={YOURS} onPress={onPress}>
      <View style={styles.ring}>
        <Avatar name={me?.fullName || 'U'} uri={me?.profilePicture} size={SIZE} />
        <View role="img" aria-label="Add to" style={styles.plus}>
          <Icon name="add" size={16} color="#FFFFFF" />
        </View>
      </View>
    </Slot>
  )
}

interface Props {
  item: StatusFeedItem
  isOwn?: boolean
  onPress: () => void
  onPressIn?: () => void
}

/** A member with stories: green around what the reader hasn't seen. */
export function StoryBubble({ item, isOwn = false, ...press }: Props) {
  const styles = useStyles()
  const { latest_status: story, user_name, user_avatar, has_unviewed } = item
  // Without an address the avatar fills the ring. With one, the preview fills it and the avatar
  // shrinks to 20 at the lower left.
  const address = useStoryFile(story.media_path)
  // The owner reads why a story is past, if it is, in place of the usual label; others read the
  // member's name. Later ring styles win, so green covers grey while something is unseen. The
  // empty view after the content draws nothing and is there for its spoken label.
  return (
    <Slot name={isOwn ? (whyPast(story) ?? YOURS) : user_name} {...press}>
      <View style={[styles.ring, styles.seen, has_unviewed && styles.unseen]}>
        {address ? (
          <>
            <View style={styles.preview}>
              <StoryPreview address={address} type={story.content_type} />
            </View>
            <View style={styles.person}>
              <Avatar name={user_name} uri={user_avatar} size={20} />
            </View>
          </>
        ) : (
          <Avatar name={user_name} uri={user_avatar} size={SIZE} />
        )}
        {has_unviewed && <View role="img" aria-label="New story:" />}
      </View>
    </Slot>
  )
}

/**
 * The preview needs its own clipping, as the picture inside is a plain rectangle. The small avatar
 * and the plus hang 4 outside the ring, which therefore must not clip; their page-coloured borders
 * set them off from it.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  slot: { width: 84, alignItems: 'center', gap: space.xs },
  name: { width: '100%' },
  ring: { padding: 2, borderWidth: 3, borderRadius: 40, borderColor: colors.border.light },
  seen: { borderColor: '#8E8E93' },
  unseen: { borderColor: '#31A24C' },
  preview: { width: SIZE, height: SIZE, borderRadius: SIZE / 2, overflow: 'hidden' },
  person: {
    position: 'absolute',
    left: -4,
    bottom: -4,
    borderWidth: 2,
    borderRadius: 12,
    borderColor: tones.page,
  },
  plus: {
    position: 'absolute',
    right: -4,
    bottom: -4,
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 12,
    borderWidth: 3,
    borderColor: tones.page,
    backgroundColor: tones.primary.fill,
  },
}))
