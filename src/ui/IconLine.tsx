import { View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { space } from './metrics'
import { Text } from './Text'
import { useTheme } from './theme'

/** One thing known of something, as a place or a time, behind an icon that says which. */
export function IconLine({ icon, text }: { icon: IconName; text: string }) {
  const { colors } = useTheme()
  return (
    <View style={{ flexDirection: 'row', gap: space.s }}>
      <Icon name={icon} size={18} color={colors.text.secondary} />
      <Text variant="small" style={{ flex: 1 }}>
        {text}
      </Text>
    </View>
  )
}
