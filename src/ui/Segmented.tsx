/*
 * Draws a row of equally wide segments and marks the one whose option value equals `value`. It
 * keeps no choice of its own: a press hands that option's value to `onChange`, and the mark moves
 * only when the owner passes the new `value` back in.
 */
import { View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, shadow, space, TOUCH } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { themedStyles, useTheme } from './theme'

interface Props<Value> {
  /** What is chosen here, for screen readers. */
  label: string
  /**
   * Each `value` serves as the React key too, so no two options may share one.
   */
  options: readonly { value: Value; title: string; icon?: IconName }[]
  value: Value
  onChange: (value: Value) => void
}

/** Two to four views of one place, or values of one setting, side by side. */
export function Segmented<Value extends string>({ label, options, value, onChange }: Props<Value>) {
  const styles = useStyles()
  const { colors } = useTheme()
  return (
    <View role="radiogroup" aria-label={label} style={styles.track}>
      {options.map(option => {
        // If `value` matches no option, no segment is marked. Pressing the chosen segment calls
        // `onChange` again with the same value, so the owner must bear repeats.
        const chosen = option.value === value
        const color = chosen ? colors.text.primary : colors.text.secondary
        return (
          <Touchable
            key={option.value}
            role="radio"
            aria-checked={chosen}
            aria-label={option.title}
            onPress={() => onChange(option.value)}
            style={[styles.segment, chosen && styles.chosen]}
          >
            {option.icon && <Icon name={option.icon} size={18} color={color} />}
            <Text variant="label" align="center" style={{ color, flexShrink: 1 }}>
              {option.title}
            </Text>
          </Touchable>
        )
      })}
    </View>
  )
}

/**
 * The track's padding keeps the chosen segment's ground and shadow inside its edge.
 */
const useStyles = themedStyles(({ colors, tones, isDark }) => ({
  track: {
    flexDirection: 'row',
    padding: space.xs,
    borderRadius: radius.l,
    backgroundColor: colors.background.tertiary,
  },
  segment: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: TOUCH,
    paddingHorizontal: space.s,
    paddingVertical: 6,
    borderRadius: radius.m,
  },
  chosen: { backgroundColor: isDark ? colors.border.light : tones.surface, ...shadow.card },
}))
