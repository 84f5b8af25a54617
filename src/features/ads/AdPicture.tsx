/*
 * Shows an ad's picture, and changes to a box with an icon when there is no URL or the picture
 * fails to load.
 */
import { useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import type { Advertisement } from '#/state/records'
import { Icon } from '#/ui/Icon'
import { Photo } from '#/ui/Photo'
import { useTheme } from '#/ui/theme'

interface Props {
  ad: Advertisement
  height: number
  style?: StyleProp<ViewStyle>
}

/** An ad's picture across its card, or a neutral box where there is none that can be shown. */
export function AdPicture({ ad, height, style }: Props) {
  const { colors, tones } = useTheme()
  // Holds the URL that failed and not a mere flag, so an ad that gets another picture is tried
  // again without a reset.
  const [failed, setFailed] = useState<string>()
  // Picture and substitute share these measures, so the card does not jump when loading fails.
  const box = { width: '100%', height } as const

  if (ad.imageUrl && ad.imageUrl !== failed) {
    return (
      <View style={style}>
        <Photo
          uri={ad.imageUrl}
          label=""
          onError={() => {
            console.warn(`Failed to load ${ad.type} ad image:`, ad.id)
            setFailed(ad.imageUrl)
          }}
          style={box}
        />
      </View>
    )
  }
  return (
    <View
      style={[
        box,
        { alignItems: 'center', justifyContent: 'center', backgroundColor: colors.background.tertiary },
        style,
      ]}
    >
      <Icon name="image-outline" size={32} color={tones.faint} />
    </View>
  )
}
