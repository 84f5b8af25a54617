/*
 * Draws a settings row whose switch is built from plain views, with the whole row as one
 * pressable. It holds no state: a press reports the opposite of `value`, and the track's colours
 * and the thumb's place follow once the owner passes the new value back.
 */
import { StyleSheet, View, type ViewStyle } from 'react-native'
import type { IconName } from './iconProps'
import { RowIcon } from './ListRow'
import { motion, radius, shadow, space, TOUCH } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { useTheme } from './theme'

interface Props {
  title: string
  subtitle?: string
  /** Among rows that have one. */
  icon?: IconName
  value: boolean
  /**
   * Gets the value wanted next, not the present one: `false` when the switch is on.
   */
  onValueChange: (value: boolean) => void
  disabled?: boolean
}

/** A setting that is on or off and takes effect at once. The whole row switches it. */
export function SwitchRow({ title, subtitle, icon, value, onValueChange, disabled }: Props) {
  const { tones } = useTheme()
  // Off is hollow: in a grey theme both colours are alike.
  const on = tones.primary.fill
  // An icon narrows the gap and raises the row's least height. The thumb is white from the
  // stylesheet when on; off, it takes the colour of the track's border.
  return (
    <Touchable
      role="switch"
      aria-checked={value}
      disabled={disabled}
      onPress={() => onValueChange(!value)}
      style={[styles.row, icon && styles.withIcon]}
    >
      {icon && <RowIcon icon={icon} />}
      <View style={styles.text}>
        <Text variant="strong">{title}</Text>
        {subtitle && (
          <Text variant="small" color="secondary">
            {subtitle}
          </Text>
        )}
      </View>
      <View
        style={[
          styles.track,
          value ? { backgroundColor: on, borderColor: on } : { borderColor: tones.control },
        ]}
      >
        <View
          style={[
            styles.thumb,
            { transform: [{ translateX: value ? TRAVEL : 0 }] },
            !value && { backgroundColor: tones.control },
          ]}
        />
      </View>
    </Touchable>
  )
}

/**
 * What is left for the thumb to move: the track's 50, less 2 of border and 2 of padding on either
 * side, is 42, and the thumb takes 22 of it. Change these sizes together.
 */
const TRAVEL = 20
const glide = {
  transitionProperty: 'transform, background-color, border-color',
  transitionDuration: `${motion.quick}ms`,
} as ViewStyle

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.l,
    minHeight: TOUCH,
    paddingVertical: space.xs,
  },
  withIcon: { gap: space.m, minHeight: 56 },
  text: { flex: 1 },
  track: { width: 50, height: 30, padding: 2, borderWidth: 2, borderRadius: radius.round, ...glide },
  thumb: {
    width: 22,
    height: 22,
    borderRadius: radius.round,
    backgroundColor: '#FFFFFF',
    // Drawn by systems that take the colours away.
    borderWidth: 2,
    borderColor: 'transparent',
    ...shadow.card,
    ...glide,
  },
})
