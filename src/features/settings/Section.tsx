/*
 * Gives the settings sections their common frame: a card with an icon and heading, an optional
 * subtitle, and the rows beneath. The tone colours the icon, and "danger" colours the card's
 * border as well.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Card } from '#/ui/Card'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { type ToneName, useTheme } from '#/ui/theme'

interface Props {
  icon: IconName
  title: string
  /**
   * Left out when missing or empty, so the heading then stands alone.
   */
  subtitle?: string
  /** `danger` for what can't be undone. */
  tone?: ToneName
  children: ReactNode
}

/** Settings that belong together. */
export function Section({ icon, title, subtitle, tone = 'primary', children }: Props) {
  // Colours are looked up by tone name in the current theme. With the default "primary" the border
  // style evaluates to `false`, which React Native ignores, and the card keeps its usual border.
  const { tones } = useTheme()
  return (
    <Card style={tone === 'danger' && { borderColor: tones.danger.text }}>
      <View style={{ gap: space.xs }}>
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
          <Icon name={icon} size={22} color={tones[tone].text} />
          <Text variant="heading" style={{ flex: 1 }}>
            {title}
          </Text>
        </View>
        {subtitle && (
          <Text variant="small" color="secondary">
            {subtitle}
          </Text>
        )}
      </View>
      <View>{children}</View>
    </Card>
  )
}
