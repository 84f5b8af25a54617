import { View } from 'react-native'
import { Icon } from './Icon'
import { useTheme } from './theme'

interface Props {
  /** What is proven, for screen readers: "Phone verified". */
  label: string
  icon?: 'checkmark-circle' | 'shield-checkmark'
  size?: number
  /** On pictures; green when not given. */
  color?: string
}

/** Stands beside the name of somebody who has proven something of themselves. */
export function VerifiedMark({ label, icon = 'checkmark-circle', size = 18, color }: Props) {
  const { tones } = useTheme()
  return (
    <View role="img" aria-label={label}>
      <Icon name={icon} size={size} color={color ?? tones.success.text} />
    </View>
  )
}
