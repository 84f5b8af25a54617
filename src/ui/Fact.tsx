import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { space } from './metrics'
import { Text } from './Text'

interface Props {
  label: string
  value?: string
  /** In place of a value, as a badge. */
  children?: ReactNode
}

/** One thing known of a relationship. */
export const Fact = ({ label, value, children }: Props) => (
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
