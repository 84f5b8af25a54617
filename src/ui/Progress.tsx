/*
 * Draws a horizontal bar filled in proportion to `value` and reports the same figure to screen
 * readers.
 */
import { View } from 'react-native'
import { motion, radius } from './metrics'
import { type ToneName, useTheme } from './theme'

interface Props {
  /** From 0 to 1. */
  value: number
  /** What is on its way, for screen readers. */
  label: string
  tone?: ToneName
}

export function Progress({ value, label, tone = 'primary' }: Props) {
  const { colors, tones } = useTheme()
  // Clamped before it is scaled, so 1.7 gives 100 and -0.2 gives 0, while 0.456 rounds to 46. The
  // width and `aria-valuenow` both use this number and can't disagree.
  const percent = Math.round(Math.min(Math.max(value, 0), 1) * 100)
  return (
    <View
      role="progressbar"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      style={{
        height: 8,
        borderRadius: radius.round,
        backgroundColor: colors.background.tertiary,
        overflow: 'hidden',
      }}
    >
      <View
        style={[
          { width: `${percent}%`, height: 8, borderRadius: radius.round, backgroundColor: tones[tone].fill },
          { transitionProperty: 'width', transitionDuration: `${motion.calm}ms` } as object,
        ]}
      />
    </View>
  )
}
