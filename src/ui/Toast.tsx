/*
 * Shows a notice card that slides in from the upper or lower edge and out again. `shown` drives
 * one animated value between 0 and 1, from which the card's offset is derived. The owner must keep
 * it mounted after turning `shown` off, until `onGone` reports the end of the slide. Presses on
 * the card or the cross only call back; neither hides it by itself.
 */
import { useEffect, useState } from 'react'
import { Animated, useWindowDimensions, View } from 'react-native'
import { Icon } from './Icon'
import { IconButton } from './IconButton'
import type { IconName } from './iconProps'
import { radius, shadow, space, WIDE_WINDOW } from './metrics'
import { nativeDriver } from './nativeDriver'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { type ToneName, themedStyles, useTheme } from './theme'
import { useInsets } from './useInsets'

interface Props {
  /** Slides in when true, out when false. */
  shown: boolean
  /** It has slid out. */
  onGone: () => void
  icon: IconName
  tone: ToneName
  title: string
  message: string
  /** At the lower edge, where something above must stay in sight. */
  low?: boolean
  onPress: () => void
  onClose: () => void
}

const SLIDE = 300
/** Of the tallest header: its buttons stay free. */
const HEADER = 80
const TAB_BAR = 56

/** A card below the header that interrupts nothing. Its owner says when it comes and goes. */
export function Toast({ shown, onGone, icon, tone, title, message, low = false, onPress, onClose }: Props) {
  const styles = useStyles()
  const { tones } = useTheme()
  const { top, bottom } = useInsets()
  const isWide = useWindowDimensions().width >= WIDE_WINDOW
  // Made once and kept, so that a render in the middle of a slide goes on with the same value. It
  // starts at 0, which is out of place, so a card mounted with `shown` slides in.
  const [progress] = useState(() => new Animated.Value(0))

  useEffect(() => {
    const slide = Animated.timing(progress, {
      toValue: shown ? 1 : 0,
      duration: SLIDE,
      useNativeDriver: nativeDriver,
    })
    // A stopped slide ends with `finished` false. If `shown` turns true again on the way out, the
    // cleanup stops that slide, `onGone` stays silent and the card returns from where it is. A new
    // `onGone` function also starts the slide over, so keep it the same between renders.
    slide.start(({ finished }) => finished && !shown && onGone())
    return () => slide.stop()
  }, [shown, progress, onGone])

  // Halfway, at 0.5, an upper card is 130 above its place and a low one 130 below it.
  const translateY = progress.interpolate({ inputRange: [0, 1], outputRange: [low ? 260 : -260, 0] })
  return (
    <View
      style={[
        styles.place,
        isWide && styles.corner,
        low ? { bottom: bottom + TAB_BAR + space.m } : { top: top + HEADER + space.xs },
      ]}
    >
      <Animated.View role="alert" style={[styles.card, { transform: [{ translateY }] }]}>
        <Touchable onPress={onPress} style={styles.main}>
          <View style={[styles.icon, { backgroundColor: tones[tone].tint }]}>
            <Icon name={icon} size={22} color={tones[tone].text} />
          </View>
          <View style={styles.text}>
            <Text variant="strong" numberOfLines={1}>
              {title}
            </Text>
            <Text variant="small" color="secondary" numberOfLines={2}>
              {message}
            </Text>
          </View>
        </Touchable>
        <IconButton icon="close" label="Dismiss" size={20} onPress={onClose} />
      </Animated.View>
    </View>
  )
}

/**
 * The place spans the whole width, but `box-none` lets touches beside the card reach the screen
 * beneath.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  place: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 10,
    alignItems: 'center',
    paddingHorizontal: space.m,
    pointerEvents: 'box-none',
  },
  // Beside what is read there, not on its heading.
  corner: { alignItems: 'flex-end' },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    width: '100%',
    maxWidth: 400,
    paddingRight: space.xs,
    borderRadius: radius.l,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    ...shadow.raised,
  },
  main: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.m, padding: space.m },
  icon: { width: 40, height: 40, borderRadius: radius.round, alignItems: 'center', justifyContent: 'center' },
  text: { flex: 1 },
}))
