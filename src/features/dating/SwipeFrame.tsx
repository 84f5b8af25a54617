/*
 * Holds a card's position, scale and opacity in shared values, which animated styles read without
 * a React render. Two things write to them: the effect, when the card's place or decision changes,
 * and the pan gesture, while the card is on top. isFlying connects the two: a drag that decides
 * starts the flight itself, and the effect then leaves that flight alone.
 */
import { type ReactNode, useEffect } from 'react'
import { StyleSheet, type ViewStyle } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withSpring, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { Decision } from './deck'
import { badgeOpacity, DRAG_BEGINS, decisionOf, FLIGHT_MS, tiltOf } from './swipe'

const FLIGHT = { duration: FLIGHT_MS }
/**
 * Critical damping here would be 2 * sqrt(266), about 32.6. At 22 the card overshoots a little
 * before it rests.
 */
const SETTLING = { stiffness: 266, damping: 22, mass: 1 }

export interface SwipeFrameProps {
  /** 0 on top, more beneath it; less when it has left the stack. */
  place: number
  /** Why it has left. */
  decision: Decision | undefined
  /** How far it is to the edge of what can be seen. */
  windowWidth: number
  onDecide: (decision: 'like' | 'pass') => void
  /** What shows as the card is dragged to the right. */
  like: ReactNode
  /** And to the left. */
  pass: ReactNode
  children: ReactNode
}

/** Moves one card of the stack: it follows the finger without the app drawing anything anew. */
export function SwipeFrame({
  place,
  decision,
  windowWidth,
  onDecide,
  like,
  pass,
  children,
}: SwipeFrameProps) {
  const isTop = place === 0
  const isGone = place < 0
  // In a window 390 wide, a card flies to 490 or -490, beyond either edge.
  const away = windowWidth + 100

  const x = useSharedValue(0)
  const y = useSharedValue(0)
  // These starting values count at mount only; later changes of place reach size and light through
  // the effect.
  const size = useSharedValue(isTop ? 1 : 0.95)
  const light = useSharedValue(isTop ? 1 : 0.9)
  const start = useSharedValue({ x: 0, y: 0 })
  const isFlying = useSharedValue(false)

  useEffect(() => {
    if (isGone) {
      // One that was thrown is already on its way.
      if (isFlying.get()) return
      // A super like leaves upwards, by 735 when away is 490. Anything else but a like, a missing
      // decision included, leaves to the left.
      if (decision === 'super') y.set(withTiming(-away * 1.5, FLIGHT))
      else x.set(withTiming(decision === 'like' ? away : -away, FLIGHT))
      light.set(withTiming(0, FLIGHT))
      return
    }
    // A card that comes back to the stack must lose this flag, or its next departure without a
    // drag would not be animated.
    isFlying.set(false)
    x.set(withSpring(0, SETTLING))
    y.set(withSpring(0, SETTLING))
    size.set(withSpring(isTop ? 1 : 0.95, SETTLING))
    light.set(withTiming(isTop ? 1 : 0.9, { duration: 300 }))
  }, [isGone, isTop, decision, away, x, y, size, light, isFlying])

  const drag = Gesture.Pan()
    .enabled(isTop)
    .minDistance(DRAG_BEGINS)
    .onStart(() => {
      // The card may still be springing back when it is caught, so the drag goes on from where it
      // is instead of jumping to the middle.
      start.set({ x: x.get(), y: y.get() })
    })
    .onUpdate(({ translationX, translationY }) => {
      x.set(start.get().x + translationX)
      y.set(start.get().y + translationY)
    })
    .onEnd(({ translationX, velocityX }, wasCompleted) => {
      // The gesture reports points per second and decisionOf gets points per millisecond: 800
      // becomes 0.8. The finger's travel counts here, not the card's position, and a cancelled
      // gesture decides nothing.
      const decided = wasCompleted ? decisionOf(translationX, velocityX / 1000) : null
      if (!decided) {
        x.set(withSpring(0, SETTLING))
        y.set(withSpring(0, SETTLING))
        return
      }
      // Set before onDecide is scheduled, because the new place that follows runs the effect,
      // which would otherwise start a second flight.
      isFlying.set(true)
      x.set(withTiming(decided === 'like' ? away : -away, FLIGHT))
      y.set(withTiming(0, FLIGHT))
      light.set(withTiming(0, FLIGHT))
      // Gesture callbacks run on the UI thread, while onDecide is ordinary JavaScript and has to
      // be called on the React Native thread.
      scheduleOnRN(onDecide, decided)
    })

  const position = useAnimatedStyle(() => ({
    opacity: light.get(),
    transform: [
      { translateX: x.get() },
      { translateY: y.get() },
      { rotate: `${tiltOf(x.get())}deg` },
      { scale: size.get() },
    ],
  }))
  const liking = useAnimatedStyle(() => ({ opacity: badgeOpacity(x.get()) }))
  const passing = useAnimatedStyle(() => ({ opacity: badgeOpacity(-x.get()) }))

  return (
    <GestureDetector gesture={drag}>
      <Animated.View
        aria-hidden={!isTop}
        style={[styles.frame, { zIndex: 1000 - place, pointerEvents: isTop ? 'auto' : 'none' }, position]}
      >
        {children}
        <Animated.View style={[styles.badge, liking]}>{like}</Animated.View>
        <Animated.View style={[styles.badge, passing]}>{pass}</Animated.View>
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  frame: { position: 'absolute', inset: 0 } as ViewStyle,
  badge: { position: 'absolute', inset: 0, pointerEvents: 'none' },
})
