import { View } from 'react-native'
import { inFigures } from '#/lib/text'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'

interface Props<Value> {
  /** A number that isn't known yet is left open. */
  counts: readonly { value: Value; title: string; count: number | undefined }[]
  /** The one that the list is narrowed to. */
  value: Value | null
  onChange: (value: Value | null) => void
}

/** How many there are of each kind. Pressing one narrows the list to it, pressing it again shows all. */
export function Counts<Value extends string | null>({ counts, value, onChange }: Props<Value>) {
  const styles = useStyles()
  return (
    <View style={styles.row}>
      {counts.map(item => {
        const chosen = item.value === value
        return (
          <Touchable
            key={item.value}
            role="checkbox"
            aria-checked={chosen}
            aria-label={`${item.title}: ${item.count ?? '…'}`}
            onPress={() => onChange(chosen ? null : item.value)}
            style={[styles.count, counts.length > 4 && styles.many, chosen && styles.chosen]}
            activeStyle={styles.active}
          >
            <Text variant="title" level={null} color={chosen ? 'on-primary' : 'primary'}>
              {item.count === undefined ? '…' : inFigures(item.count)}
            </Text>
            <Text variant="caption" color={chosen ? 'on-primary' : 'secondary'} align="center">
              {item.title}
            </Text>
          </Touchable>
        )
      })}
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space.m },
  count: {
    flexGrow: 1,
    flexBasis: 0,
    alignItems: 'center',
    paddingVertical: space.m,
    paddingHorizontal: space.xs,
    borderRadius: radius.l,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
  },
  // A phone has room for four beside one another; more stand in two rows.
  many: { flexBasis: 96 },
  chosen: { borderColor: tones.primary.text, backgroundColor: tones.primary.tint },
  active: { borderColor: tones.primary.text },
}))
