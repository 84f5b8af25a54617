/*
 * Draws the buttons that stand over a reel and ties each to the store or to the caller. Likes and
 * shares go straight to the store by the reel's id, while sound, comments and the menu belong to
 * the caller, because their state lives above this column. Action gives them one look and one
 * touch target.
 */
import { StyleSheet, View } from 'react-native'
import { commentCount } from '#/state/comments/commentCount'
import type { Reel } from '#/state/records'
import { useApp } from '#/state/store'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { formatCount } from './formatCount'

interface Props {
  reel: Reel
  isMuted: boolean
  onMute: () => void
  onComments: () => void
  onMenu: () => void
}

/** The column of buttons over a reel. */
export function ReelActions({ reel, isMuted, onMute, onComments, onMenu }: Props) {
  const { tones } = useTheme()
  const threads = useApp(state => state.getReelComments(reel.id))
  // These two are only called, never drawn, so they are read once per render without subscribing
  // to the store.
  const { toggleReelLike, shareReel } = useApp.getState()
  // One number serves both the label and the text under the icon, so what is read aloud and what
  // is seen cannot differ.
  const comments = commentCount(threads, reel)
  return (
    <View style={styles.column}>
      <Action
        icon={reel.liked ? 'heart' : 'heart-outline'}
        label={`${reel.liked ? 'Unlike' : 'Like'}, ${formatCount(reel.likeCount)}`}
        count={reel.likeCount}
        ground={reel.liked ? tones.danger.fill : undefined}
        onPress={() => toggleReelLike(reel.id)}
      />
      <Action
        icon="chatbubble-ellipses-outline"
        label={`Comments, ${formatCount(comments)}`}
        count={comments}
        onPress={onComments}
      />
      <Action icon="share-social-outline" label="Share" onPress={() => shareReel(reel.id)} />
      <Action
        icon={isMuted ? 'volume-mute-outline' : 'volume-high-outline'}
        label={isMuted ? 'Turn sound on' : 'Turn sound off'}
        onPress={onMute}
      />
      <Action icon="ellipsis-vertical" label="More actions" onPress={onMenu} />
    </View>
  )
}

interface ActionProps {
  icon: IconName
  label: string
  count?: number
  ground?: string | undefined
  onPress: () => void
}

/**
 * The default ground, black at 40 percent (0x66 of 0xFF), also applies when undefined is passed
 * outright, which is how a reel that isn't liked gets it. The count is compared with undefined and
 * not tested for truth, so a count of 0 still gets its line, while Share, with no count, gets
 * none.
 */
const Action = ({ icon, label, count, ground = '#00000066', onPress }: ActionProps) => (
  <Touchable aria-label={label} onPress={onPress} style={styles.action}>
    <View style={[styles.circle, { backgroundColor: ground }]}>
      <Icon name={icon} size={26} color="#FFFFFF" />
    </View>
    {count !== undefined && (
      <Text variant="caption" color="white" style={styles.count}>
        {formatCount(count)}
      </Text>
    )}
  </Touchable>
)

const styles = StyleSheet.create({
  column: { gap: space.m, alignItems: 'center' },
  action: { minWidth: TOUCH, alignItems: 'center', gap: 2 },
  circle: {
    width: 48,
    height: 48,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
  },
  count: { fontWeight: '700' },
})
