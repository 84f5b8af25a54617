import { useEffect } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue, withSpring, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, shadow, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import { CardFace } from './CardFace'
import type { DatingProfile } from './datingProfiles'
import type { Decision } from './deck'
import { badgeOpacity, decisionOf } from './swipe'

/** Points that a touch moves before it is a drag. */
const DRAG_BEGINS = 10
/** After a drag, a browser reports a click within so many milliseconds. */
const CLICK_MS = 100
const FLIGHT = { duration: 200 }
const SETTLING = { stiffness: 266, damping: 22, mass: 1 }
const TURN = 0.01
const MOST_TURNED = 10

interface Props {
  profile: DatingProfile
  /** 0 on top, more beneath it; less when it has left the stack. */
  place: number
  /** Why it has left. */
  decision: Decision | undefined
  /** How far it is to the edge of what can be seen. */
  windowWidth: number
  onDecide: (member: string, decision: Decision) => void
  onOpen: (member: string) => void
}

/** A member in the stack. It follows the finger or the mouse without the app drawing anything anew. */
export function SwipeCard({ profile, place, decision, windowWidth, onDecide, onOpen }: Props) {
  const isTop = place === 0
  const isGone = place < 0
  const member = profile.user_id
  const away = windowWidth + 100

  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const size = useSharedValue(isTop ? 1 : 0.95)
  const light = useSharedValue(isTop ? 1 : 0.9)
  const start = useSharedValue({ x: 0, y: 0 })
  const isFlying = useSharedValue(false)
  const letGoAt = useSharedValue(0)

  useEffect(() => {
    if (isGone) {
      // One that was thrown is already on its way.
      if (isFlying.get()) return
      if (decision === 'super') y.set(withTiming(-away * 1.5, FLIGHT))
      else x.set(withTiming(decision === 'like' ? away : -away, FLIGHT))
      light.set(withTiming(0, FLIGHT))
      return
    }
    isFlying.set(false)
    x.set(withSpring(0, SETTLING))
    y.set(withSpring(0, SETTLING))
    size.set(withSpring(isTop ? 1 : 0.95, SETTLING))
    light.set(withTiming(isTop ? 1 : 0.9, { duration: 300 }))
  }, [isGone, isTop, decision, away, x, y, size, light, isFlying])

  const drag = Gesture.Pan()
    .enabled(isTop)
    .minDistance(DRAG_BEGINS)
    .onBegin(() => {
      letGoAt.set(0)
    })
    .onStart(() => {
      start.set({ x: x.get(), y: y.get() })
    })
    .onUpdate(({ translationX, translationY }) => {
      x.set(start.get().x + translationX)
      y.set(start.get().y + translationY)
    })
    .onEnd(({ translationX, velocityX }, wasCompleted) => {
      letGoAt.set(Date.now())
      const decided = wasCompleted ? decisionOf(translationX, velocityX / 1000) : null
      if (!decided) {
        x.set(withSpring(0, SETTLING))
        y.set(withSpring(0, SETTLING))
        return
      }
      isFlying.set(true)
      x.set(withTiming(decided === 'like' ? away : -away, FLIGHT))
      y.set(withTiming(0, FLIGHT))
      light.set(withTiming(0, FLIGHT))
      scheduleOnRN(onDecide, member, decided)
    })

  const position = useAnimatedStyle(() => ({
    opacity: light.get(),
    transform: [
      { translateX: x.get() },
      { translateY: y.get() },
      { rotate: `${Math.max(-MOST_TURNED, Math.min(x.get() * TURN, MOST_TURNED))}deg` },
      { scale: size.get() },
    ],
  }))
  const like = useAnimatedStyle(() => ({ opacity: badgeOpacity(x.get()) }))
  const pass = useAnimatedStyle(() => ({ opacity: badgeOpacity(-x.get()) }))

  return (
    <GestureDetector gesture={drag}>
      <Animated.View
        aria-hidden={!isTop}
        style={[styles.card, { zIndex: 1000 - place, pointerEvents: isTop ? 'auto' : 'none' }, position]}
      >
        <CardFace profile={profile} />
        {isTop && (
          <Touchable
            aria-label={`Open ${profile.user?.full_name || 'this member'}'s profile`}
            onPress={() => {
              // The click that ends a drag opens nothing.
              if (Date.now() - letGoAt.get() > CLICK_MS) onOpen(member)
            }}
            style={StyleSheet.absoluteFill}
            activeStyle={styles.pressed}
          />
        )}
        <Animated.View style={[styles.badge, like]}>
          <Verdict tone="success" icon="heart" title="LIKE" />
        </Animated.View>
        <Animated.View style={[styles.badge, pass]}>
          <Verdict tone="danger" icon="close" title="NOPE" />
        </Animated.View>
      </Animated.View>
    </GestureDetector>
  )
}

function Verdict({ tone, icon, title }: { tone: 'success' | 'danger'; icon: IconName; title: string }) {
  const { tones } = useTheme()
  return (
    <View style={[styles.verdict, { backgroundColor: tones[tone].fill }]}>
      <Icon name={icon} size={26} color="#FFFFFF" />
      <Text variant="heading" level={null} color="white">
        {title}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    position: 'absolute',
    inset: 0,
    borderRadius: radius.xl,
    backgroundColor: '#1B2233',
    // A layer of its own: moving it paints nothing anew.
    willChange: 'transform, opacity',
    ...shadow.raised,
  } as ViewStyle,
  pressed: { borderRadius: radius.xl, backgroundColor: '#FFFFFF0A' },
  badge: {
    position: 'absolute',
    top: '20%',
    left: space.xl,
    pointerEvents: 'none',
    transform: [{ rotate: '-12deg' }],
    willChange: 'opacity',
  } as ViewStyle,
  verdict: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    borderRadius: radius.m,
  },
})
