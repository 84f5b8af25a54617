/*
 * Wraps a message in the browser and lays a delete button after it when onDelete is given. The
 * button is there all the time and is merely transparent until the message is hovered or tapped or
 * the button has focus. That keeps its room, so nothing shifts, and lets the keyboard reach it.
 */
import { useState } from 'react'
import {
  type GestureResponderEvent,
  Pressable,
  type PressableStateCallbackType,
  StyleSheet,
} from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius } from '#/ui/metrics'
import { Touchable } from '#/ui/Touchable'
import { useTheme } from '#/ui/theme'
import type { HoldableProps } from './Holdable'

/**
 * React Native's own type has no hovered, which the web passes in addition.
 */
type State = PressableStateCallbackType & { hovered?: boolean }

/**
 * A finger taps the message for the button that deletes it, or holds it, where the browser doesn't select text then. A
 * mouse and the keyboard find the button beside it.
 */
export function Holdable({ about, onDelete, style, children }: HoldableProps) {
  const { colors, tones } = useTheme()
  const [focused, setFocused] = useState(false)
  const [tapped, setTapped] = useState(false)
  // A long press with the mouse also ends up here, for instance while selecting text. The type of
  // the browser's event tells them apart, and only a touch deletes.
  const hold = ({ nativeEvent }: GestureResponderEvent) => {
    if ((nativeEvent as unknown as Event).type === 'touchstart') onDelete?.()
  }
  // The wrapper is kept out of the tab order, which leaves the button as the stop for the
  // keyboard. A second tap hides the button again.
  return (
    <Pressable
      accessible={false}
      focusable={false}
      tabIndex={-1}
      onPress={() => setTapped(!tapped)}
      onLongPress={onDelete && hold}
      style={[style, { cursor: 'auto' }]}
    >
      {({ hovered }: State) => (
        <>
          {children}
          {onDelete && (
            <Touchable
              aria-label={`Delete message: ${about}`}
              onPress={onDelete}
              onFocus={() => setFocused(true)}
              onBlur={() => setFocused(false)}
              style={[
                styles.bin,
                { backgroundColor: tones.surface, opacity: hovered || focused || tapped ? 1 : 0 },
              ]}
            >
              <Icon name="trash-outline" size={18} color={colors.text.secondary} />
            </Touchable>
          )}
        </>
      )}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bin: { width: 36, height: 36, borderRadius: radius.round, alignItems: 'center', justifyContent: 'center' },
})
