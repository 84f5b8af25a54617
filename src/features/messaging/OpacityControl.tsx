/*
 * Draws a track of eleven pressable places, 0 to 10, that act together as one radio group for an
 * opacity in tenths. It keeps no state of its own: a press hands the step to `onChange`, and the
 * line and thumb move only when the parent passes the new `value` back in.
 */
import { View } from 'react-native'
import { radius, space, TOUCH } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { themedStyles } from '#/ui/theme'

interface Props {
  /** In tenths. */
  value: number
  /**
   * Gets a whole number from 0 to 10, and is called even when the place pressed is the current
   * one.
   */
  onChange: (value: number) => void
  disabled: boolean
}

/**
 * Both ends count, so ten tenths need eleven places.
 */
const STEPS = Array.from({ length: 11 }, (_, step) => step)

/** How much the overlay covers: each place on the track can be pressed. */
export function OpacityControl({ value, onChange, disabled }: Props) {
  const styles = useStyles()
  return (
    <View>
      <Text variant="label">Opacity: {value}/10</Text>
      <View style={styles.strip}>
        <Text variant="caption" color="secondary">
          0
        </Text>
        <View role="radiogroup" aria-label="Opacity" style={styles.track}>
          {STEPS.map(step => (
            <Touchable
              key={step}
              role="radio"
              aria-label={`${step}/10`}
              aria-checked={step === value}
              disabled={disabled}
              onPress={() => onChange(step)}
              style={styles.step}
            >
              <View style={[styles.line, step <= value && styles.filled]} />
              {step === value && <View style={styles.thumb} />}
            </Touchable>
          ))}
        </View>
        <Text variant="caption" color="secondary">
          10
        </Text>
      </View>
    </View>
  )
}

/**
 * Every step draws its own piece of the line from edge to edge, and the pieces meet to form one
 * track. With a `value` of 3, the pieces 0 to 3 are filled and the thumb stands in the middle of
 * step 3.
 */
const useStyles = themedStyles(({ colors, tones }) => ({
  strip: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  track: { flex: 1, flexDirection: 'row' },
  step: { flex: 1, height: TOUCH, alignItems: 'center', justifyContent: 'center' },
  line: { position: 'absolute', left: 0, right: 0, height: 6, backgroundColor: colors.background.tertiary },
  filled: { backgroundColor: tones.primary.fill },
  thumb: { width: 22, height: 22, borderRadius: radius.round, backgroundColor: tones.primary.fill },
}))
