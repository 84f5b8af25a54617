/*
 * Covers the screen with the emblem, which swells and shrinks for as long as the component is
 * mounted. The loop starts on mount and is stopped on unmount.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { brandBlue } from '#/ui/brand'
import { Emblem } from '#/ui/Emblem'
import { nativeDriver } from '#/ui/nativeDriver'

const HALF_PULSE_MS = 1000

export function SplashScreen() {
  // The initializer runs once, so every render works with the same animated value.
  const [pulse] = useState(() => new Animated.Value(1))

  useEffect(() => {
    const scaleTo = (toValue: number) =>
      Animated.timing(pulse, {
        toValue,
        duration: HALF_PULSE_MS,
        easing: Easing.inOut(Easing.ease),
        useNativeDriver: nativeDriver,
      })
    // One round takes two seconds, 1 to 1.08 and back; it ends where it began, so the loop has no
    // jump.
    const pulsing = Animated.loop(Animated.sequence([scaleTo(1.08), scaleTo(1)]))
    pulsing.start()
    return () => pulsing.stop()
  }, [pulse])

  return (
    <View style={styles.screen} accessibilityLabel="Tethervow" role="img">
      <Animated.View style={{ transform: [{ scale: pulse }] }}>
        <Emblem />
      </Animated.View>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: {
    ...StyleSheet.absoluteFill,
    zIndex: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: brandBlue,
  },
})
