import type { PressableProps } from 'react-native'

/** What makes a tab of something that can be pressed. */
export const tabPress = (_name: string, focused: boolean, open: () => void): PressableProps => ({
  role: 'tab',
  'aria-selected': focused,
  onPress: open,
})
