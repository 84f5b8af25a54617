import type glyphs from '@expo/vector-icons/build/vendor/react-native-vector-icons/glyphmaps/Ionicons.json'
import type { ColorValue } from 'react-native'

/** Any Ionicon but the sharp ones, which the browser's font leaves out. */
export type IconName = Exclude<keyof typeof glyphs, `${string}-sharp`>

export interface IconProps {
  name: IconName
  size?: number
  color?: ColorValue
}
