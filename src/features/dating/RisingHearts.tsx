/*
 * Draws the hearts listed in risingHearts and lets each climb the window in an endless loop. One
 * animated value per heart runs from 0 to 1, and both its height and its opacity are derived from
 * it. The left position serves as the key, so no two hearts may share one.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, useWindowDimensions, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { heartColor, risingHearts } from './heartsThatRise'

/** Hearts that go up behind everything else, one after the other. */
export const RisingHearts = () => (
  <View aria-hidden style={[StyleSheet.absoluteFill, { pointerEvents: 'none', overflow: 'hidden' }]}>
    {risingHearts.map(heart => (
      <Heart key={heart.left} {...heart} />
    ))}
  </View>
)

function Heart({ left, size, duration, delay }: (typeof risingHearts)[number]) {
  const { height } = useWindowDimensions()
  const [progress] = useState(() => new Animated.Value(0))
  useEffect(() => {
    const rise = Animated.timing(progress, {
      toValue: 1,
      duration,
      easing: Easing.linear,
      useNativeDriver: true,
    })
    // The delay stands outside the loop, so it is waited out once and not before every rise.
    const rising = Animated.sequence([Animated.delay(delay), Animated.loop(rise)])
    rising.start()
    return () => rising.stop()
  }, [progress, duration, delay])

  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [height, -size] })
  // With a duration of 10000 ms, a heart is fully visible from 1500 ms and begins to fade at 7000
  // ms.
  const opacity = progress.interpolate({ inputRange: [0, 0.15, 0.7, 1], outputRange: [0, 1, 1, 0] })
  return (
    <Animated.View style={{ position: 'absolute', left, opacity, transform: [{ translateY }] }}>
      <Icon name="heart" size={size} color={heartColor} />
    </Animated.View>
  )
}
