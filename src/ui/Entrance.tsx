import { type ReactNode, useEffect, useState } from 'react'
import { AccessibilityInfo, Animated, type StyleProp, type ViewStyle } from 'react-native'
import { nativeDriver } from './nativeDriver'

interface Props {
  /** Milliseconds until it can be seen whole. */
  fade?: number
  delay?: number
  /** Comes up from so many points below its place. */
  rise?: number
  /** Grows to its size from this share of it. */
  scale?: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

const RISE_MS = 400

/** Lets its content appear gently, once. Give it another `key` to do so again. */
export function Entrance({ fade = 600, delay = 0, rise = 0, scale = 1, style, children }: Props) {
  const [opacity] = useState(() => new Animated.Value(0))
  const [translateY] = useState(() => new Animated.Value(rise))
  const [size] = useState(() => new Animated.Value(scale))

  useEffect(() => {
    const shared = { delay, useNativeDriver: nativeDriver }
    const entrance = Animated.parallel([
      Animated.timing(opacity, { ...shared, toValue: 1, duration: fade }),
      Animated.timing(translateY, { ...shared, toValue: 0, duration: RISE_MS }),
      Animated.spring(size, { ...shared, toValue: 1, friction: 8, tension: 40 }),
    ])
    entrance.start()
    AccessibilityInfo.isReduceMotionEnabled().then(reduced => {
      if (!reduced) return
      entrance.stop()
      opacity.setValue(1)
      translateY.setValue(0)
      size.setValue(1)
    })
    return () => entrance.stop()
  }, [opacity, translateY, size, fade, delay])

  return (
    <Animated.View style={[style, { opacity, transform: [{ translateY }, { scale: size }] }]}>
      {children}
    </Animated.View>
  )
}
