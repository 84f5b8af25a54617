/*
 * Shows a large outline heart in the control colour above a centred line of text that the caller
 * supplies, with no state or action of its own.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

export function NoRelationship({ text }: { text: string }) {
  const { tones } = useTheme()
  return (
    <View style={styles.nobody}>
      <Icon name="heart-outline" size={52} color={tones.control} />
      <Text color="secondary" align="center">
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  nobody: { alignItems: 'center', gap: space.s, paddingVertical: space.m },
})
