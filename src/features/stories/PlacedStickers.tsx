/*
 * Draws the stickers of a story draft and lets fingers or a wheel change them. Nothing about
 * position or size is kept here: a gesture works out new fields, hands them to the draft by index,
 * and the changed draft comes back as props. What a gesture needs to remember is its starting
 * point, held in a ref because it is never drawn.
 */
import { Image } from 'expo-image'
import { useRef, useState } from 'react'
import { type GestureResponderEvent, type NativeTouchEvent, StyleSheet, View } from 'react-native'
import { reachable } from '#/lib/reachable'
import { IconButton } from '#/ui/IconButton'
import type { PlacedSticker } from './createStatus'
import { grabbed } from './grabbed'
import { STICKER, stickerPlace } from './StoryStickers'
import type { Size } from './stage'
import type { StoryDraft } from './useStoryDraft'
import { wheel } from './wheel'

/**
 * The lower bound is applied last but one, the upper bound last: between(0, 1.2, 1) gives 1 and
 * between(0, -0.1, 1) gives 0.
 */
const between = (least: number, value: number, most: number) => Math.min(most, Math.max(least, value))
const sized = (scale: number) => between(0.3, scale, 5)

/**
 * Distance between the first two touches in page pixels. With fewer than two it is 0, which the
 * gesture code reads as "no pinch has begun".
 */
const distance = ([one, other]: NativeTouchEvent[]) =>
  one && other ? Math.hypot(one.pageX - other.pageX, one.pageY - other.pageY) : 0

interface Props {
  story: StoryDraft
  /** Of the place that they lie on. */
  area: Size
}

/** The stickers on a story that is being made: one finger moves them, two size them. */
export const PlacedStickers = ({ story, area }: Props) =>
  story.draft.stickers.map((sticker, index) => (
    <Movable
      // biome-ignore lint/suspicious/noArrayIndexKey: one sticker can lie there several times
      key={index}
      sticker={sticker}
      area={area}
      onChange={fields => story.changeSticker(index, fields)}
      onRemove={() => story.removeSticker(index)}
    />
  ))

interface MovableProps {
  sticker: PlacedSticker
  area: Size
  onChange: (fields: Partial<PlacedSticker>) => void
  onRemove: () => void
}

function Movable({ sticker, area, onChange, onRemove }: MovableProps) {
  const [isHeld, setHeld] = useState(false)
  // Where the gesture began, together with the sticker as it was then. Moves are reckoned from
  // here and not from the last move, so rounding and clamping don't add up.
  const start = useRef({ pageX: 0, pageY: 0, apart: 0, ...sticker })

  // Runs when the gesture is granted and again for a finger that lands later, so the starting
  // point always fits the fingers now down.
  const begin = ({ nativeEvent }: GestureResponderEvent) => {
    const { pageX, pageY, touches } = nativeEvent
    start.current = { pageX, pageY, apart: distance(touches), ...sticker }
    setHeld(true)
  }
  const move = ({ nativeEvent }: GestureResponderEvent) => {
    const { pageX, pageY, touches } = nativeEvent
    const from = start.current
    // Fingers 100 apart at the start and 150 now turn a scale of 1 into 1.5. Without a starting
    // distance this move only records one, since dividing by 0 would be meaningless.
    if (touches.length === 2) {
      // The second finger may come later.
      if (from.apart) onChange({ scale: sized((from.scale * distance(touches)) / from.apart) })
      else start.current = { ...from, ...sticker, apart: distance(touches) }
    } else if (touches.length === 1 && !from.apart) {
      // Positions are fractions of the area: 36 pixels to the right on a width of 360 turn 0.5
      // into 0.6. A pinch that loses one finger doesn't get here, because its starting distance is
      // still set; otherwise the sticker would jump.
      onChange({
        positionX: between(0, from.positionX + (pageX - from.pageX) / area.width, 1),
        positionY: between(0, from.positionY + (pageY - from.pageY) / area.height, 1),
      })
    }
  }
  const end = () => setHeld(false)

  return (
    <View style={stickerPlace(sticker.positionX, sticker.positionY)}>
      <View
        role="img"
        aria-label="Sticker"
        onStartShouldSetResponder={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={begin}
        onResponderStart={begin}
        onResponderMove={move}
        onResponderRelease={end}
        onResponderTerminate={end}
        {...wheel(turned => onChange({ scale: sized(sticker.scale * turned) }))}
        style={[
          styles.box,
          grabbed,
          { transform: [{ rotate: `${sticker.rotation}deg` }, { scale: sticker.scale }] },
          isHeld && styles.held,
        ]}
      >
        <Image
          source={reachable(sticker.imageUrl)}
          contentFit="contain"
          accessibilityLabel=""
          style={styles.image}
        />
      </View>
      <IconButton
        icon="close"
        label="Remove sticker"
        size={16}
        color="#FFFFFF"
        onPress={onRemove}
        style={styles.remove}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  box: { width: STICKER, height: STICKER },
  held: { opacity: 0.8, outlineWidth: 2, outlineStyle: 'dashed', outlineColor: '#FFFFFF', outlineOffset: 4 },
  image: { width: '100%', height: '100%', pointerEvents: 'none' },
  remove: {
    position: 'absolute',
    top: -8,
    right: -8,
    width: 24,
    height: 24,
    backgroundColor: '#000000A6',
  },
})
