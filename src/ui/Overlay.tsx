/*
 * Puts its children in a transparent native Modal over a dimmed backdrop. It is shown by being
 * rendered and hidden by being removed, so the owner decides whether a call of `onClose` really
 * closes it.
 */
import { useState } from 'react'
import { KeyboardAvoidingView, Modal, Pressable, StyleSheet } from 'react-native'
import { isTooSoon, type OverlayProps } from './overlayProps'
import { useTheme } from './theme'

/** A layer above every screen and every earlier layer, for as long as it is rendered. */
export function Overlay({ label, onClose, place = 'centre', children }: OverlayProps) {
  const { colors } = useTheme()
  // The initializer runs once, so the opening time survives later renders. A backdrop press that
  // `isTooSoon` still counts as too early is dropped.
  const [openedAt] = useState(Date.now)
  // The backdrop comes before the children so that they lie above it and get their own presses.
  return (
    <Modal
      visible
      transparent
      animationType={place === 'bottom' ? 'slide' : 'fade'}
      statusBarTranslucent
      navigationBarTranslucent
      onRequestClose={onClose}
      accessibilityLabel={label}
      accessibilityViewIsModal
    >
      <KeyboardAvoidingView
        behavior="padding"
        style={[styles.layer, place === 'bottom' ? styles.bottom : styles.centre]}
      >
        <Pressable
          accessible={false}
          onPress={() => isTooSoon(openedAt) || onClose?.()}
          style={[StyleSheet.absoluteFill, { backgroundColor: colors.background.overlay }]}
        />
        {children}
      </KeyboardAvoidingView>
    </Modal>
  )
}

const styles = StyleSheet.create({
  layer: { flex: 1, alignItems: 'center' },
  centre: { justifyContent: 'center' },
  bottom: { justifyContent: 'flex-end' },
})
