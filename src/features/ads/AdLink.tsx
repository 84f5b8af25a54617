import { View } from 'react-native'
import type { Advertisement } from '#/state/records'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { type AdCta, buildAdCta } from './callToAction'

interface Props {
  ad: Advertisement
  /** The words for where it leads; the feed has its own. */
  cta?: AdCta
}

/** What a press on an ad leads to. Nothing where it leads nowhere; the card around it takes the press. */
export function AdLink({ ad, cta = buildAdCta(ad) }: Props) {
  const { tones } = useTheme()
  if (!cta.url) return null
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
      <Text variant="label" color="on-primary">
        {cta.label}
      </Text>
      <Icon name="open-outline" size={16} color={tones.primary.text} />
    </View>
  )
}
