import { useEffect, useState } from 'react'
import { AccessibilityInfo, Animated, Easing } from 'react-native'
import { nativeDriver } from '#/ui/nativeDriver'
import { isLandingDrawn } from './landingDrawing'

/** A style for an `Animated.View` that fades in and rises into its place once, unless it stood there already when the page came. */
export function useEntrance(durationMs: number) {
  const [isIn] = useState(isLandingDrawn)
  const [progress] = useState(() => new Animated.Value(isIn ? 1 : 0))

  useEffect(() => {
    if (isIn) return
    const enter = Animated.timing(progress, {
      toValue: 1,
      duration: durationMs,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: nativeDriver,
    })
    enter.start()
    AccessibilityInfo.isReduceMotionEnabled().then(reduced => {
      if (reduced) progress.setValue(1)
    })
    return () => enter.stop()
  }, [progress, durationMs, isIn])

  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [50, 0] })
  return { opacity: progress, transform: [{ translateY }] }
}
