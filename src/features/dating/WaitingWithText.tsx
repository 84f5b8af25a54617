/*
 * Centres a spinner with a line of text beneath it in the space it is given.
 */
import { StyleSheet, View } from 'react-native'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

export function WaitingWithText({ text = 'Finding your matches...' }: { text?: string }) {
  const { tones } = useTheme()
  return (
    <View style={styles.finding}>
      <Spinner size="large" color={tones.primary.fill} />
      <Text color="secondary">{text}</Text>
    </View>
  )
}

/**
 * Without a parent that has height to give, flex has nothing to fill.
 */
const styles = StyleSheet.create({
  finding: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.l },
})
