import Ionicons from '@expo/vector-icons/Ionicons'
import type { IconProps } from './iconProps'

/** Decoration: what it says is said by the label of the control or the text beside it. */
export function Icon({ name, size = 22, color }: IconProps) {
  return (
    <Ionicons
      name={name}
      size={size}
      color={color}
      allowFontScaling={false}
      accessible={false}
      importantForAccessibility="no-hide-descendants"
      style={{ width: size, height: size, lineHeight: size, textAlign: 'center' }}
    />
  )
}
