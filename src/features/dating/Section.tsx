/*
 * Draws a card with a heading, an optional smaller line beneath it, and then whatever the caller
 * puts inside.
 */
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Card } from '#/ui/Card'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Props {
  title: string
  /**
   * When it is left out, the title stands alone above the children.
   */
  subtitle?: string
  children: ReactNode
}

/** One question of a long form. */
export const Section = ({ title, subtitle, children }: Props) => (
  <Card>
    <View style={{ gap: space.xs }}>
      <Text variant="heading">{title}</Text>
      {subtitle && (
        <Text variant="small" color="secondary">
          {subtitle}
        </Text>
      )}
    </View>
    {children}
  </Card>
)
