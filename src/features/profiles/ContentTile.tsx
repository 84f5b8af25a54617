/*
 * Draws one square of a member's content grid and hands its tile to onOpen when pressed. The face
 * is chosen from what the tile holds: its picture, else its text, else a film icon. Small marks
 * for video, several photos or unpublished content lie on top. Only a tile with a video or at
 * least one photo becomes pressable; any other is a plain view with the same look.
 */
import { View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles, useTheme } from '#/ui/theme'
import type { Tile } from './memberContent'

interface Props {
  tile: Tile
  onOpen: (tile: Tile) => void
}

/** One square of the grid. A post without a photo has nothing more to open. */
export function ContentTile({ tile, onOpen }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const { text, picture, photos, video, isPublished } = tile
  // A video without a picture gets the film icon even if it has text, and no play mark, as that
  // mark needs a picture to lie on. The photo's own label is empty because the pressable square
  // around it carries the name.
  const face = (
    <>
      {picture ? (
        <Photo uri={picture} label="" style={styles.fill} />
      ) : text && !video ? (
        <Text variant="small" align="center" numberOfLines={3}>
          {text}
        </Text>
      ) : (
        <Icon name="film-outline" size={32} color={tones.primary.text} />
      )}
      {picture && video && (
        <View style={styles.play}>
          <Icon name="play" size={16} color="#FFFFFF" />
        </View>
      )}
      {!isPublished && (
        <View role="img" aria-label="Only you see this" style={[styles.play, styles.hidden]}>
          <Icon name="eye-off-outline" size={16} color="#FFFFFF" />
        </View>
      )}
      {photos.length > 1 && (
        <View style={styles.play}>
          <Icon name="copy" size={16} color="#FFFFFF" />
        </View>
      )}
    </>
  )
  return (
    <View style={styles.cell}>
      {video || photos.length > 0 ? (
        <Touchable
          aria-label={text || (video ? 'Reel' : 'Post')}
          onPress={() => onOpen(tile)}
          style={styles.square}
        >
          {face}
        </Touchable>
      ) : (
        <View style={styles.square}>{face}</View>
      )}
    </View>
  )
}

/**
 * The marks sit in the top right corner. The hidden style moves its mark to the left, and needs
 * right set to auto to undo the value from play.
 */
const useStyles = themedStyles(({ tones }) => ({
  cell: { padding: 2 },
  square: {
    width: '100%',
    aspectRatio: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.s,
    borderRadius: radius.s,
    overflow: 'hidden',
    backgroundColor: tones.primary.tint,
  },
  fill: { position: 'absolute', inset: 0 },
  play: {
    position: 'absolute',
    top: 6,
    right: 6,
    padding: 4,
    borderRadius: radius.s,
    backgroundColor: '#00000080',
  },
  hidden: { right: 'auto', left: 6 },
}))
