/*
 * Draws progress through named steps as circles joined by lines. One comparison of each index with
 * `current` decides the look: smaller is done, equal is where one is, larger is still to come. The
 * component keeps no state, so the caller moves it by passing another `current`.
 */
import { Fragment } from 'react'
import { View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles, useTheme } from '#/ui/theme'

/**
 * `current` must be an index of `names`, as the label reads `names[current]`. The names must
 * differ, since they serve as keys.
 */
interface Props {
  names: readonly string[]
  /** Counted from 0. */
  current: number
}

/** Numbered circles on a line: what is done, where one is, what comes. */
export function StepIndicator({ names, current }: Props) {
  const styles = useStyles()
  const { colors } = useTheme()
  // Screen readers get one sentence and the drawing is hidden from them. With four names and
  // `current` 1 it says "Step 2 of 4"; the first circle has a checkmark, the second a 2, and the
  // line between them is filled.
  return (
    <View role="img" aria-label={`Step ${current + 1} of ${names.length}: ${names[current]}`}>
      <View aria-hidden style={styles.row}>
        {names.map((name, index) => (
          <Fragment key={name}>
            {index > 0 && <View style={[styles.line, index <= current && styles.reached]} />}
            <View style={styles.step}>
              <View style={[styles.circle, index <= current && styles.reached]}>
                {index < current ? (
                  <Icon name="checkmark" size={18} color={colors.text.white} />
                ) : (
                  <Text variant="label" color={index === current ? 'white' : 'secondary'}>
                    {index + 1}
                  </Text>
                )}
              </View>
              <Text variant="caption" color={index <= current ? 'on-primary' : 'secondary'} align="center">
                {name}
              </Text>
            </View>
          </Fragment>
        ))}
      </View>
    </View>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  row: { flexDirection: 'row' },
  step: { alignItems: 'center', gap: space.xs, width: 72 },
  circle: {
    width: 34,
    height: 34,
    borderRadius: radius.round,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.background.tertiary,
  },
  line: {
    flex: 1,
    height: 2,
    marginTop: 16,
    marginHorizontal: -16,
    backgroundColor: colors.border.medium,
  },
  reached: { backgroundColor: tones.primary.fill },
}))
