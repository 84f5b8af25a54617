import type { ReactNode } from 'react'
import { View } from 'react-native'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Props {
  /** Their `Avatar`, or a `RowIcon`. */
  leading?: ReactNode
  name: string
  /** Right behind the name. */
  marks?: ReactNode
  badges?: ReactNode
  lines: (string | null | undefined)[]
}

/**
 * Whom a card for staff is about. Badges stand beside the name alone: the lines beneath have the whole width, so that an
 * address stays in one piece on a phone.
 */
export const MemberHead = ({ leading, name, marks, badges, lines }: Props) => (
  <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.m }}>
    {leading}
    <View style={{ flex: 1 }}>
      <View style={{ flexDirection: 'row', gap: space.s }}>
        <View style={{ flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
          <Text variant="strong" style={{ flexShrink: 1 }}>
            {name}
          </Text>
          {marks}
        </View>
        <View style={{ alignItems: 'flex-end', gap: space.xs }}>{badges}</View>
      </View>
      {lines.filter(Boolean).map(line => (
        <Text key={line} variant="small" color="secondary">
          {line}
        </Text>
      ))}
    </View>
  </View>
)
