/*
 * Draws a numbered vertical list, with a rail of circled numbers beside the titles and texts.
 * Every row but the last gets a connecting line and space below, so the line ends at the last
 * number. Titles serve as keys and must differ within a list.
 */
import { View } from 'react-native'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'

/** What to do one after the other, joined by a line. */
export function Steps({ steps }: { steps: { title: string; text: string }[] }) {
  const styles = useStyles()
  return (
    <View role="list">
      {steps.map(({ title, text }, index) => (
        <View key={title} role="listitem" style={styles.step}>
          <View style={styles.rail}>
            <View style={styles.number}>
              <Text variant="label" color="white">
                {index + 1}
              </Text>
            </View>
            {index < steps.length - 1 && <View style={styles.line} />}
          </View>
          <View style={[styles.text, index < steps.length - 1 && styles.apart]}>
            <Text variant="strong">{title}</Text>
            <Text variant="small" color="secondary">
              {text}
            </Text>
          </View>
        </View>
      ))}
    </View>
  )
}

/**
 * Used as a minimum width and height, so the circle can grow with larger text.
 */
const NUMBER = 30

/**
 * The space between rows is padding inside the text column. That makes the row itself taller, and
 * the line, taking the rail's remaining height, reaches the next number without a gap.
 */
const useStyles = themedStyles(({ tones }) => ({
  step: { flexDirection: 'row', gap: space.m },
  rail: { alignItems: 'center' },
  number: {
    minWidth: NUMBER,
    minHeight: NUMBER,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.round,
    backgroundColor: tones.primary.fill,
  },
  line: { flex: 1, width: 2, backgroundColor: tones.primary.tint },
  text: { flex: 1, paddingTop: 3 },
  apart: { paddingBottom: space.l },
}))
