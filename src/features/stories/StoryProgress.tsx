import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { nativeDriver } from '#/ui/nativeDriver'

interface Props {
  count: number
  /** The place of the story that is shown. */
  current: number
  /** A story that is entered, also once more, begins anew. */
  storyKey: string
  /** In milliseconds; none while the story can't be seen yet. */
  length: number | undefined
  isHeld: boolean
  onEnd: () => void
}

/** How far a member's stories have played: a bar for each. The current one's end leads on. */
export const StoryProgress = ({ count, current, storyKey, ...playing }: Props) => (
  <View aria-hidden style={styles.row}>
    {Array.from({ length: count }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a bar is its place
      <View key={place} style={styles.track}>
        {place === current ? (
          <Current key={storyKey} {...playing} />
        ) : (
          place < current && <View style={styles.filled} />
        )}
      </View>
    ))}
  </View>
)

/** For the eye to arrive. */
const BEFORE_START_MS = 100

function Current({ length, isHeld, onEnd }: Pick<Props, 'length' | 'isHeld' | 'onEnd'>) {
  const [progress] = useState(() => new Animated.Value(0))
  const reached = useRef(0)
  const end = useEffectEvent(onEnd)

  useEffect(() => {
    if (length === undefined || isHeld) return
    const animation = Animated.timing(progress, {
      toValue: 1,
      duration: (1 - reached.current) * length,
      delay: reached.current ? 0 : BEFORE_START_MS,
      easing: Easing.linear,
      useNativeDriver: nativeDriver,
    })
    animation.start(({ finished }) => {
      if (finished) end()
    })
    return () =>
      progress.stopAnimation(value => {
        reached.current = value
      })
  }, [progress, length, isHeld])

  return <Animated.View style={[styles.filled, { transform: [{ scaleX: progress }] }]} />
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 4 },
  track: { flex: 1, height: 3, borderRadius: 1.5, overflow: 'hidden', backgroundColor: '#FFFFFF4D' },
  filled: { width: '100%', height: '100%', backgroundColor: '#FFFFFF', transformOrigin: 'left' },
})
