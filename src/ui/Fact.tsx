import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from './metrics'
import { Text } from './Text'

interface Props {
  label: string
  value?: string
  /** In place of a value, as a badge. */
  children?: ReactNode
  /** In small print, the value right behind its label: "Type: Married". */
  inline?: boolean
}

/** One thing known of something: a row of its own, unless `inline`. */
export const Fact = ({ label, value, children, inline = false }: Props) =>
  inline ? (
    <Text variant="small" color="secondary">
      {label}{' '}
      <Text variant="small" style={styles.inlineValue}>
        {value}
      </Text>
    </Text>
  ) : (
    <View style={styles.fact}>
      <Text variant="label" color="secondary">
        {label}
      </Text>
      {value && (
        <Text variant="strong" align="right" style={styles.value}>
          {value}
        </Text>
      )}
      {children}
    </View>
  )

/** Inline ones, side by side as far as there is room. */
export const Facts = ({ children }: { children: ReactNode }) => <View style={styles.facts}>{children}</View>

const styles = StyleSheet.create({
  fact: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.l,
    minHeight: 24,
  },
  value: { flexShrink: 1 },
  inlineValue: { fontWeight: '600' },
  facts: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.l, rowGap: space.xs },
})
