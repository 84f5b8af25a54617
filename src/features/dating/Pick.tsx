/*
 * Draws a list of options as chips, to choose one or several of them. The choice is held by the
 * parent: it comes in as a prop, a press reports the new one through onChange, and the chips
 * change once the parent passes it back.
 */
import { View } from 'react-native'
import { Chip, Chips } from '#/ui/Chip'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

interface Option {
  value: string
  title: string
}

interface OneProps {
  label: string
  /** Shown above the choices too. */
  showsLabel?: boolean
  options: Option[]
  /**
   * Null selects no chip.
   */
  value: string | null
  onChange: (value: string) => void
}

/** One of several short answers. */
export const PickOne = ({ label, showsLabel = false, options, value, onChange }: OneProps) => (
  <View role="radiogroup" aria-label={label} style={{ gap: space.s }}>
    {showsLabel && <Text variant="label">{label}</Text>}
    <Chips>
      {options.map(option => (
        <Chip
          key={option.value}
          role="radio"
          title={option.title}
          selected={option.value === value}
          onPress={() => onChange(option.value)}
        />
      ))}
    </Chips>
  </View>
)

interface SeveralProps {
  options: Option[]
  values: string[]
  /** Once so many are chosen, no more can be. */
  most?: number
  onChange: (values: string[]) => void
}

export const PickSeveral = ({ options, values, most = Number.POSITIVE_INFINITY, onChange }: SeveralProps) => (
  <Chips>
    {options.map(({ value, title }) => {
      const selected = values.includes(value)
      // Taking away works at the limit too, so one choice can be swapped for another. With `most`
      // at 2 and ['a', 'b'] chosen, 'c' is ignored and 'a' leaves ['b']. New values go to the end,
      // so the list keeps the order of choosing.
      const toggle = () => {
        if (selected) onChange(values.filter(one => one !== value))
        else if (values.length < most) onChange([...values, value])
      }
      return <Chip key={value} title={title} selected={selected} onPress={toggle} />
    })}
  </Chips>
)
