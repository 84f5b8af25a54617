import type { ReactNode } from 'react'
import { KeyboardAvoidingView, Modal, Pressable, StyleSheet } from 'react-native'
import { useTheme } from './theme'

export interface OverlayProps {
  /** What it is, for screen readers. */
  label: string
  /** The back button, Escape, a tap beside the content. Without it the overlay stays until its owner removes it. */
  onClose?: (() => void) | undefined
  /** Where the content stands. */
  place?: 'centre' | 'bottom'
  /** In a browser, "back" closes it. */
  closesOnBack?: boolean
  /** Interrupts with something that must be answered. */
  urgent?: boolean
  children: ReactNode
}

/** A layer above every screen and every earlier layer, for as long as it is rendered. */
export function Overlay({ label, onClose, place = 'centre', children }: OverlayProps) {
  const { colors } = useTheme()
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
          onPress={onClose}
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
