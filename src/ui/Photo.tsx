import { Image, type ImageProps } from 'expo-image'
import { reachable } from '#/lib/reachable'
import { useTheme } from './theme'

interface Props extends Omit<ImageProps, 'source' | 'alt'> {
  uri: string | null | undefined
  /** What it shows; empty for decoration. */
  label: string
}

/** A picture from the network or the device: kept once loaded, and fading in. */
export function Photo({ uri, label, style, ...rest }: Props) {
  const { colors } = useTheme()
  return (
    <Image
      source={uri && reachable(uri)}
      accessibilityLabel={label}
      accessible={Boolean(label)}
      contentFit="cover"
      transition={150}
      {...rest}
      style={[{ backgroundColor: colors.background.tertiary }, style]}
    />
  )
}
