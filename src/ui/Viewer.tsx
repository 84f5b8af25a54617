/*
 * Lays its children over the present screen on a nearly opaque black ground. The overlay and the
 * cross share one `onClose`, and the owner must then stop rendering it, since it keeps no state
 * that would hide it.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { IconButton } from './IconButton'
import { space } from './metrics'
import { Overlay } from './Overlay'
import { useInsets } from './useInsets'

interface Props {
  /** What is shown, for screen readers. */
  label: string
  onClose: () => void
  /** Fills the screen. */
  children: ReactNode
}

/** A picture or film over everything else, in the dark. */
export function Viewer({ label, onClose, children }: Props) {
  const insets = useInsets()
  // The cross comes after the children, so it is drawn above them.
  return (
    <Overlay label={label} onClose={onClose} closesOnBack>
      <View style={styles.ground}>
        {children}
        <IconButton
          icon="close"
          label="Close"
          color="#FFFFFF"
          onPress={onClose}
          style={[styles.close, { top: insets.top + space.m }]}
        />
      </View>
    </Overlay>
  )
}

const styles = StyleSheet.create({
  ground: { width: '100%', height: '100%', backgroundColor: '#000000F2' },
  close: { position: 'absolute', right: space.m, backgroundColor: '#000000A6' },
})
