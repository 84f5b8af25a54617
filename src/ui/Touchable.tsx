import type { ReactNode, Ref } from 'react'
import {
  Pressable,
  type PressableProps,
  type PressableStateCallbackType,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native'
import { motion } from './metrics'
import { spaceKey } from './spaceKey'

interface Props extends Omit<PressableProps, 'style' | 'children'> {
  style?: StyleProp<ViewStyle>
  /** Added under a finger or a mouse. */
  activeStyle?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<View>
}

// The browser tells this too.
type State = PressableStateCallbackType & { hovered?: boolean }

/** Whatever can be pressed: answers at once, fades while it can't be. */
export function Touchable({ style, activeStyle, disabled, role = 'button', onPress, ...rest }: Props) {
  return (
    <Pressable
      role={role}
      disabled={disabled}
      onPress={onPress}
      {...spaceKey(role, disabled ? undefined : onPress)}
      {...rest}
      style={({ pressed, hovered }: State) => [
        transition,
        disabled && { opacity: 0.45 },
        style,
        !disabled && (hovered || pressed) && activeStyle,
        !disabled && pressed && { opacity: 0.75 },
      ]}
    />
  )
}

const transition = {
  transitionProperty: 'opacity, background-color, transform',
  transitionDuration: `${motion.quick}ms`,
} as ViewStyle
