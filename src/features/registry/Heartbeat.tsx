/*
 * Loops the scale of its children from 1 to 1.08 and back, three seconds a round, and stops when
 * unmounted.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { AccessibilityInfo, Animated } from 'react-native'

const HALF_BEAT = 1500
const FULL = 1.08

/** Grows and shrinks gently for as long as it is on screen. */
export function Heartbeat({ children }: { children: ReactNode }) {
  // Made once by the initializer, so rerenders keep the running value.
  const [scale] = useState(() => new Animated.Value(1))

  useEffect(() => {
    const turn = (toValue: number) =>
      Animated.timing(scale, { toValue, duration: HALF_BEAT, useNativeDriver: true })
    const beating = Animated.loop(Animated.sequence([turn(FULL), turn(1)]))
    beating.start()
    // The answer comes after the loop has started; for members who want less motion, reset stops
    // it and restores the scale.
    AccessibilityInfo.isReduceMotionEnabled().then(reduced => reduced && beating.reset())
    return () => beating.stop()
  }, [scale])

  return <Animated.View style={{ transform: [{ scale }] }}>{children}</Animated.View>
}
