/*
 * Adds no key handling: whatever role and handler come in, the props are empty.
 */
import type { PressableProps } from 'react-native'

export const spaceKey = (
  _role: PressableProps['role'],
  _onPress: PressableProps['onPress'],
): PressableProps => ({})
