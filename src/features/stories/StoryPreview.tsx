/*
 * Fills its parent with a still of a story, so the parent has to bring the size and any rounded
 * clipping.
 */
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'
import { reachable } from '#/lib/reachable'
import { Video } from '#/ui/Video'
import type { Status } from './story'

/**
 * Every type but "video" is drawn as an image. The address must already be there, as nothing here
 * waits for one.
 */
interface Props {
  address: string
  type: Status['content_type']
}

/** The picture of a story, or its film's first, as large as its place. */
export const StoryPreview = ({ address, type }: Props) =>
  type === 'video' ? (
    <View style={[styles.fill, { pointerEvents: 'none' }]}>
      <Video still fit="cover" uri={address} label="" style={styles.fill} />
    </View>
  ) : (
    <Image
      source={reachable(address)}
      contentFit="cover"
      accessibilityLabel=""
      transition={150}
      style={styles.fill}
    />
  )

const styles = StyleSheet.create({ fill: { position: 'absolute', width: '100%', height: '100%' } })
