import { Image } from 'expo-image'
import { useEffect, useRef, useState } from 'react'
import { AccessibilityInfo, Animated, Easing, type EasingFunction } from 'react-native'
import { reachable } from '#/lib/reachable'
import { pause, withTimeout } from '#/lib/timing'
import { nativeDriver } from './nativeDriver'

/** The moments in which two faces become a couple, in milliseconds from the first movement. */
export const moments = { drawnApart: 420, touch: 860, settled: 1500, told: 1900, over: 3400 } as const

/** Until the page around a card that begins with it has come in, and at most for pictures on a slow network. */
const OPENING_MS = 700
const PICTURES_MS = 1500

/**
 * The time that the couple's movements follow: 0 while they are apart, `moments.over` once they are together. It runs
 * only for a new couple, and jumps to the end where people ask for less motion.
 */
export function useComingTogether(isTogether: boolean, isNew: boolean, faces: (string | null | undefined)[]) {
  const [clock] = useState(() => new Animated.Value(isTogether && !isNew ? moments.over : 0))
  const shown = useRef({ faces, since: 0 })
  useEffect(() => {
    shown.current.faces = faces
    shown.current.since ||= Date.now()
  })

  useEffect(() => {
    if (!isTogether || !isNew) return clock.setValue(isTogether ? moments.over : 0)
    let run: Animated.CompositeAnimation | undefined
    let isGone = false
    clock.setValue(0)
    const play = async () => {
      if (await AccessibilityInfo.isReduceMotionEnabled()) return clock.setValue(moments.over)
      await pause(Math.max(0, shown.current.since + OPENING_MS - Date.now()))
      const pictures = shown.current.faces.flatMap(uri => (uri ? reachable(uri) : []))
      await withTimeout(Image.prefetch(pictures), PICTURES_MS, 'Loading the faces').catch(() => {})
      if (isGone) return
      run = Animated.timing(clock, {
        toValue: moments.over,
        duration: moments.over,
        easing: Easing.linear,
        useNativeDriver: nativeDriver,
      })
      run.start()
    }
    void play()
    return () => {
      isGone = true
      run?.stop()
    }
  }, [clock, isTogether, isNew])
  return clock
}

type Leg = [until: number, to: number, ease?: EasingFunction]

const STEPS = 12

/**
 * A value that follows the clock: it begins at `from`, and each leg leads it to another until a moment. Drawn in short
 * straight lines, because the native driver knows no easing.
 */
export function course(clock: Animated.Value, from: number, ...legs: Leg[]) {
  const inputRange = [0]
  const outputRange = [from]
  let [begin, value] = [0, from]
  for (const [until, to, ease = Easing.inOut(Easing.quad)] of legs) {
    for (let step = 1; step <= STEPS; step += 1) {
      inputRange.push(begin + ((until - begin) * step) / STEPS)
      outputRange.push(value + (to - value) * ease(step / STEPS))
    }
    begin = until
    value = to
  }
  return clock.interpolate({ inputRange, outputRange, extrapolate: 'clamp' })
}
