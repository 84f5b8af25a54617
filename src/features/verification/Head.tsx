/*
 * Centres a round, tinted icon above a title and an explanation, as the common top of the
 * verification screens. It keeps no state and takes its icon colours from the theme.
 */
import { View } from 'react-native'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

/** What a check is for. */
export function Head({ icon, title, text }: { icon: IconName; title: string; text: string }) {
  // The tint and the icon's colour come from the same primary tone, so they change together with
  // the theme.
  const { tones } = useTheme()
  return (
    <View style={{ alignItems: 'center', gap: space.s, paddingVertical: space.l }}>
      <View
        style={{
          marginBottom: space.s,
          padding: 22,
          borderRadius: radius.round,
          backgroundColor: tones.primary.tint,
        }}
      >
        <Icon name={icon} size={40} color={tones.primary.text} />
      </View>
      <Text variant="title" level={2} align="center">
        {title}
      </Text>
      <Text color="secondary" align="center" style={{ maxWidth: 420 }}>
        {text}
      </Text>
    </View>
  )
}
