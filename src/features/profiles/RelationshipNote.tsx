/*
 * Draws a large icon above a centred line of text. Both the member's own relationship card and the
 * one on other profiles use it; the heart is the default, and a caller passes another icon for
 * states such as private or awaiting confirmation.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

interface Props {
  text: string
  icon?: IconName
}

/** In place of a couple, where there is none to show. */
export function RelationshipNote({ text, icon = 'heart-outline' }: Props) {
  const { tones } = useTheme()
  return (
    <View style={styles.nobody}>
      <Icon name={icon} size={52} color={tones.control} />
      <Text color="secondary" align="center">
        {text}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  nobody: { alignItems: 'center', gap: space.s, paddingVertical: space.m },
})
