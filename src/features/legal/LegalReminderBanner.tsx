/*
 * Draws a banner over the top of the current screen and reserves room for it, so that what lies
 * below moves down. The room is set from the banner's measured height at layout and given back on
 * unmount; without that the screens would keep an empty strip.
 */
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { column, radius, shadow, space } from '#/ui/metrics'
import { keepRoomAtTop } from '#/ui/roomAtTop'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'
import { useInsets } from '#/ui/useInsets'

interface Props {
  /**
   * Called for a press anywhere on the banner: "Review" is only text, under a button that covers
   * everything.
   */
  onOpen: () => void
  subtitle?: string
}

/** Reminds, at the top of every screen, of what is still to be accepted. */
export function LegalReminderBanner({ onOpen, subtitle }: Props) {
  const styles = useStyles()
  const insets = useInsets()
  // Keeps a gap of space.s where the device has no inset, or a smaller one.
  const top = Math.max(insets.top, space.s)
  // The screens go on below it: their way back must stay in reach.
  useEffect(() => () => keepRoomAtTop(0), [])

  // The room leaves out the inset itself. Without an inset it is space.s plus the banner's height;
  // with one larger than space.s it is the height alone.
  return (
    <View
      style={[styles.place, { top }]}
      onLayout={({ nativeEvent }) => keepRoomAtTop(top - insets.top + nativeEvent.layout.height)}
    >
      <View style={styles.banner}>
        <Icon name="shield-checkmark-outline" size={24} color="#FFFFFF" />
        <View style={styles.text}>
          <Text variant="strong" color="white">
            Action needed: accept terms
          </Text>
          {subtitle && (
            <Text variant="caption" color="white">
              {subtitle}
            </Text>
          )}
        </View>
        <Text variant="label" color="white" style={styles.review}>
          Review
        </Text>
        <Touchable
          aria-label="Review and accept required legal documents"
          onPress={onOpen}
          style={styles.button}
          activeStyle={styles.pressed}
        />
      </View>
    </View>
  )
}

/**
 * With box-none the full-width strip takes no touches itself, so whatever lies beside a narrower
 * banner can still be pressed.
 */
const useStyles = themedStyles(({ tones }) => ({
  place: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 5,
    alignItems: 'center',
    paddingHorizontal: space.s,
    pointerEvents: 'box-none',
  },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    width: '100%',
    maxWidth: column.regular,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    borderRadius: radius.l,
    backgroundColor: tones.primary.fill,
    ...shadow.raised,
  },
  text: { flex: 1 },
  // Over the whole banner.
  button: { ...StyleSheet.absoluteFill, borderRadius: radius.l },
  pressed: { backgroundColor: '#FFFFFF1F' },
  review: { textDecorationLine: 'underline' },
}))
