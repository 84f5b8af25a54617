/*
 * Draws rows with a mark, a title and an optional subtitle, for picking one of several or for
 * ticking one thing. The radio list and the checkbox share the same row, which holds no state:
 * what is checked comes from the caller, and a press only reports back. A row therefore changes
 * its look once the caller passes the new value down.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import { radius, space } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { useTheme } from './theme'

interface Props<Value> {
  /** The question, for screen readers. */
  label: string
  /**
   * Each value also serves as the React key of its row, so no two options may share one.
   */
  options: readonly { value: Value; title: string; subtitle?: string; leading?: ReactNode }[]
  /**
   * Null, undefined or a value that is not among the options leaves every row unmarked.
   */
  value: Value | null | undefined
  /**
   * Also called when the option that is already chosen is pressed again, with the same value.
   */
  onChange: (value: Value) => void
  disabled?: boolean
}

/** One of several, each on a line of its own. */
export function Choices<Value extends string>({ label, options, value, onChange, disabled }: Props<Value>) {
  return (
    <View role="radiogroup" aria-label={label} style={styles.list}>
      {options.map(option => (
        <Option
          key={option.value}
          role="radio"
          title={option.title}
          subtitle={option.subtitle}
          leading={option.leading}
          checked={option.value === value}
          disabled={disabled}
          onPress={() => onChange(option.value)}
        />
      ))}
    </View>
  )
}

interface CheckboxProps {
  title: string
  subtitle?: string
  checked: boolean
  /**
   * Receives the state that is wanted next: a press while `checked` is true reports false.
   */
  onChange: (checked: boolean) => void
  disabled?: boolean
}

/** One thing to agree to, or one of several that can all be chosen. */
export const Checkbox = ({ checked, onChange, ...rest }: CheckboxProps) => (
  <Option {...rest} role="checkbox" checked={checked} onPress={() => onChange(!checked)} />
)

interface OptionProps {
  role: 'radio' | 'checkbox'
  title: string
  subtitle?: string | undefined
  leading?: ReactNode
  checked: boolean
  disabled?: boolean | undefined
  onPress: () => void
}

/**
 * Icon names by role and state; `as const` keeps them literal, so that a misspelt one fails the
 * type check at `Icon`.
 */
const marks = {
  radio: { on: 'radio-button-on', off: 'radio-button-off' },
  checkbox: { on: 'checkbox', off: 'square-outline' },
} as const

/**
 * The row for both roles. A title with a subtitle under it is set in the stronger variant to stand
 * out from it, and one alone in the body variant.
 */
function Option({ role, title, subtitle, leading, checked, disabled, onPress }: OptionProps) {
  const { colors, tones } = useTheme()
  return (
    <Touchable
      role={role}
      aria-checked={checked}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.option,
        {
          borderColor: checked ? tones.primary.text : colors.border.medium,
          backgroundColor: checked ? tones.primary.tint : tones.surface,
        },
      ]}
      activeStyle={{ borderColor: tones.primary.text }}
    >
      <Icon
        name={marks[role][checked ? 'on' : 'off']}
        size={22}
        color={checked ? tones.primary.text : tones.control}
      />
      {leading}
      <View style={styles.text}>
        <Text variant={subtitle ? 'strong' : 'body'}>{title}</Text>
        {subtitle && (
          <Text variant="small" color="secondary">
            {subtitle}
          </Text>
        )}
      </View>
    </Touchable>
  )
}

const styles = StyleSheet.create({
  list: { gap: space.s },
  option: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    minHeight: 50,
    paddingHorizontal: space.m,
    paddingVertical: space.m,
    borderRadius: radius.m,
    borderWidth: 1,
  },
  text: { flex: 1 },
})
