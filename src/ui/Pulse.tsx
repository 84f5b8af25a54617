/*
 * Fades its children between full and half opacity in an endless loop that starts on mount and
 * stops on unmount.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'

export interface PulseProps {
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Breathes gently for as long as it is on screen. */
export function Pulse({ style, children }: PulseProps) {
  // Created once and kept, so a new render doesn't restart the fade.
  const [opacity] = useState(() => new Animated.Value(1))
  useEffect(() => {
    const breath = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: 700, useNativeDriver: true })
    // Each round takes 1.4 seconds and ends at 1, where the next begins, so there is no jump.
    const breathing = Animated.loop(Animated.sequence([breath(0.5), breath(1)]))
    breathing.start()
    return () => breathing.stop()
  }, [opacity])
  return <Animated.View style={[style, { opacity }]}>{children}</Animated.View>
}
