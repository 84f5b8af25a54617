import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native'
import { useTheme } from './theme'

/** Something small is under way. Where content is to come, a `Skeleton` says more. */
export function Spinner({ color, ...rest }: ActivityIndicatorProps) {
  const { tones } = useTheme()
  return <ActivityIndicator aria-label="Loading" color={color ?? tones.primary.fill} {...rest} />
}
