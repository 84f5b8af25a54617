import { View } from 'react-native'
import { inFigures } from '#/lib/text'
import { Card } from '#/ui/Card'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Props {
  /** A number that isn't known yet is left open. */
  totals: readonly { title: string; count: number | undefined }[]
}

/** Figures to know above a list. What narrows the list is `Counts`. */
export const Totals = ({ totals }: Props) => (
  <Card style={{ flexDirection: 'row' }}>
    {totals.map(({ title, count }) => (
      <View key={title} style={{ flex: 1, alignItems: 'center', gap: space.xs }}>
        <Text variant="title" level={null}>
          {count === undefined ? '…' : inFigures(count)}
        </Text>
        <Text variant="caption" color="secondary" align="center">
          {title}
        </Text>
      </View>
    ))}
  </Card>
)
