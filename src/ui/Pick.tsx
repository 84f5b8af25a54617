import { View } from 'react-native'
import { Chip, Chips } from './Chip'
import type { IconName } from './iconProps'
import { space } from './metrics'
import { Text } from './Text'

interface OneProps<Value> {
  /** What is chosen here, for screen readers. */
  label: string
  /** Shown above the choices too. */
  showsLabel?: boolean
  options: readonly { value: Value; title: string; icon?: IconName }[]
  value: Value | null | undefined
  onChange: (value: Value) => void
}

/** One of several short answers, or of more filters than stand side by side. */
export const PickOne = <Value extends string | null>({
  label,
  showsLabel = false,
  options,
  value,
  onChange,
}: OneProps<Value>) => (
  <View role="radiogroup" aria-label={label} style={{ gap: space.s }}>
    {showsLabel && <Text variant="label">{label}</Text>}
    <Chips>
      {options.map(option => (
        <Chip
          key={option.value}
          role="radio"
          title={option.title}
          icon={option.icon}
          selected={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </Chips>
  </View>
)

interface SeveralProps {
  options: readonly { value: string; title: string }[]
  values: string[]
  /** Once so many are chosen, no more can be. */
  most?: number
  onChange: (values: string[]) => void
}

export const PickSeveral = ({ options, values, most = Number.POSITIVE_INFINITY, onChange }: SeveralProps) => (
  <Chips>
    {options.map(({ value, title }) => {
      const selected = values.includes(value)
      const toggle = () => {
        if (selected) onChange(values.filter(one => one !== value))
        else if (values.length < most) onChange([...values, value])
      }
      return <Chip key={value} title={title} selected={selected} onPress={toggle} />
    })}
  </Chips>
)
