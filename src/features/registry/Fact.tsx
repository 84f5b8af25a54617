/*
 * Sets a label and its value at opposite ends of a row; a string is wrapped in Text, which React
 * Native requires, and any other child is placed as it is.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'

/** One thing known of a relationship: its name, and a text or badge. */
export const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <View style={styles.fact}>
    <Text variant="label" color="secondary">
      {label}
    </Text>
    {typeof children === 'string' ? (
      <Text variant="strong" align="right" style={styles.value}>
        {children}
      </Text>
    ) : (
      children
    )}
  </View>
)

/**
 * The value may shrink, so a long text wraps instead of pushing past the edge.
 */
const styles = StyleSheet.create({
  fact: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.l,
    minHeight: 24,
  },
  value: { flexShrink: 1 },
})
