import { View } from 'react-native'
import { Chip } from '#/ui/Chip'
import { space } from '#/ui/metrics'

interface Props<Value> {
  /** What is narrowed, for screen readers. */
  label: string
  options: readonly { value: Value; title: string }[]
  value: Value
  onChange: (value: Value) => void
}

/** Narrows a list to one of more kinds than stand side by side. */
export const FilterChips = <Value extends string>({ label, options, value, onChange }: Props<Value>) => (
  <View role="group" aria-label={label} style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
    {options.map(option => (
      <Chip
        key={option.value}
        title={option.title}
        selected={option.value === value}
        onPress={() => onChange(option.value)}
      />
    ))}
  </View>
)
