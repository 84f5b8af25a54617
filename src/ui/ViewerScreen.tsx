/*
 * Shows its children on black as a whole screen and sets the screen's title. There is no `onClose`
 * to pass: the cross calls `goBack`, so leaving is a matter of navigation and not of an owner's
 * state.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { goBack } from './goBack'
import { IconButton } from './IconButton'
import { space } from './metrics'
import { useInsets } from './useInsets'
import { useScreenTitle } from './useScreenTitle'

interface Props {
  title: string
  /** Fills the screen. */
  children: ReactNode
}

/** A picture or film with an address of its own. Over another screen, use `Viewer`. */
export function ViewerScreen({ title, children }: Props) {
  const insets = useInsets()
  useScreenTitle(title)
  return (
    <View role="main" style={styles.screen}>
      {children}
      <IconButton
        icon="close"
        label="Close"
        color="#FFFFFF"
        onPress={goBack}
        style={[styles.close, { top: insets.top + space.m }]}
      />
    </View>
  )
}

/**
 * The cross has a dark ground of its own, to stand out on bright pictures.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#000000' },
  close: { position: 'absolute', right: space.m, backgroundColor: '#000000A6' },
})
