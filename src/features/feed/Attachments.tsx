/*
 * Shows the chosen photos and videos of a post as a wrapping grid of squares, each with a mark of
 * its kind and a button to take it out. The grid holds no state: removing a tile hands the
 * shortened list to `onChange`, and the owner has to pass it back to be drawn. Whatever comes as
 * `children` stands before the tiles.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Photo } from '#/ui/Photo'
import { Video } from '#/ui/Video'
import { type Attachment, addressOf, isFilm } from './attachment'

/**
 * Generic, so that an owner with a narrower type of attachment gets the same type back from
 * `onChange`.
 */
interface Props<One extends Attachment> {
  attachments: readonly One[]
  /** Of each square. */
  size: number
  disabled?: boolean
  /**
   * Gets the whole list that remains, as a new array; the one passed in is not altered.
   */
  onChange: (attachments: One[]) => void
  /** Before them: the way to more. */
  children?: ReactNode
}

/** The photos and videos that a post is going to have. Each can be taken out. */
export function Attachments<One extends Attachment>({
  attachments,
  size,
  disabled = false,
  onChange,
  children,
}: Props<One>) {
  // Tiles are told apart by their place and not by address alone, because a file can be chosen
  // twice. Taking out place 1 of [a, a, b] leaves [a, b], where filtering by address would have
  // dropped both copies.
  return (
    <View style={styles.grid}>
      {children}
      {attachments.map((attachment, place) => (
        <Tile
          // biome-ignore lint/suspicious/noArrayIndexKey: the same file may be there twice
          key={`${addressOf(attachment)} ${place}`}
          attachment={attachment}
          number={place + 1}
          size={size}
          disabled={disabled}
          onRemove={() => onChange(attachments.filter((_, index) => index !== place))}
        />
      ))}
    </View>
  )
}

interface TileProps {
  attachment: Attachment
  /**
   * Counted from 1 over photos and videos together.
   */
  number: number
  size: number
  disabled: boolean
  onRemove: () => void
}

function Tile({ attachment, number, size, disabled, onRemove }: TileProps) {
  const film = isFilm(attachment)
  // A photo followed by a video gives "Photo 1" and "Video 2". The remove button uses the same
  // label in lower case, so a screen reader can tell which one goes.
  const label = `${film ? 'Video' : 'Photo'} ${number}`
  const uri = addressOf(attachment)
  // Later children are drawn over earlier ones: the picture first, then the mark of its kind, then
  // the dark disc, and the button last so that it lies on top and takes the touch.
  return (
    <View style={[styles.tile, { width: size, height: size }]}>
      {film ? (
        <Video uri={uri} label={label} fit="cover" still style={styles.fill} />
      ) : (
        <Photo
          uri={uri}
          label={label}
          onError={({ error }) => console.warn('Error loading media preview:', error)}
          style={styles.fill}
        />
      )}
      <View style={styles.kind}>
        <Icon name={film ? 'videocam' : 'image'} size={14} color="#FFFFFF" />
      </View>
      <View style={styles.disc} />
      <IconButton
        icon="close"
        label={`Remove ${label.toLowerCase()}`}
        size={18}
        color="#FFFFFF"
        disabled={disabled}
        onPress={onRemove}
        style={styles.remove}
      />
    </View>
  )
}

/**
 * The disc is 26 wide and 5 from the edges, so its middle is 18 from the top and the right. It is
 * only a backdrop: `remove` is placed separately, so changing the size or offset of one means
 * adjusting the other. The white signs need the dark, partly transparent ground to be readable on
 * any picture.
 */
const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  tile: { borderRadius: radius.m, overflow: 'hidden' },
  fill: { position: 'absolute', inset: 0 },
  kind: {
    position: 'absolute',
    left: 6,
    bottom: 6,
    padding: 4,
    borderRadius: radius.s,
    backgroundColor: '#000000A6',
  },
  disc: {
    position: 'absolute',
    top: 5,
    right: 5,
    width: 26,
    height: 26,
    borderRadius: radius.round,
    backgroundColor: '#000000A6',
  },
  remove: { position: 'absolute', top: -4, right: -4 },
})
