/*
 * Shows, inside a message, the story it replies to, and opens the owner's stories on a press. The
 * stored path is turned into an address first, and both the picture and the press depend on having
 * one.
 */
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { StoryPreview } from './StoryPreview'
import { useStoryFile } from './storyFiles'

interface Props {
  mediaPath: string
  /** Whose story it is. */
  ownerId: string
  /** Of the text on its ground. */
  color: string
}

/** The story that a message answers. Its picture goes with the story, for everybody but its owner. */
export function StatusPreviewAttachment({ mediaPath, ownerId, color }: Props) {
  // While there is no address the card can't be pressed and its picture area stays empty at the
  // same height. The kind of preview comes from the path instead: ".mp4" means video, anything
  // else an image.
  const address = useStoryFile(mediaPath)
  return (
    <Touchable
      aria-label="Open the story"
      disabled={!address}
      onPress={() => router.push(`/status/${ownerId}`)}
      style={styles.card}
    >
      <View style={styles.head}>
        <Icon name="albums-outline" size={16} color={color} />
        <Text variant="caption" style={{ color }}>
          Story Reply
        </Text>
      </View>
      <View style={styles.picture}>
        {address && <StoryPreview address={address} type={mediaPath.endsWith('.mp4') ? 'video' : 'image'} />}
      </View>
    </Touchable>
  )
}

const styles = StyleSheet.create({
  card: { width: 220, maxWidth: '100%', gap: space.xs },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
  picture: { height: 150, borderRadius: radius.m, overflow: 'hidden', backgroundColor: '#0000001F' },
})
