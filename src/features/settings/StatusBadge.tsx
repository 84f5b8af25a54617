/*
 * Draws a member's presence as a coloured dot, either alone through Dot or in a pill with words
 * through StatusBadge. The dot's colour follows the status alone: a custom text replaces the words
 * beside it but never the colour.
 */
import { View } from 'react-native'
import { radius } from '#/ui/metrics'
import { presenceColor, presenceName } from '#/ui/StatusIndicator'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

export const Dot = ({ status, size }: { status: string; size: number }) => (
  <View
    style={{ width: size, height: size, borderRadius: size / 2, backgroundColor: presenceColor(status) }}
  />
)

interface Props {
  status: string
  customStatusText?: string | undefined
  showText?: boolean
}

/** A presence in words: the member's own, or those of the status. */
export function StatusBadge({ status, customStatusText, showText = true }: Props) {
  const { colors } = useTheme()
  // Without text nothing is drawn, not even the dot; a caller who wants the dot alone takes Dot.
  // The return stands after useTheme because hooks must run on every render.
  if (!showText) return null
  return (
    <View
      style={{
        flexDirection: 'row',
        alignItems: 'center',
        alignSelf: 'flex-start',
        gap: 6,
        paddingHorizontal: 8,
        paddingVertical: 3,
        borderRadius: radius.round,
        backgroundColor: colors.background.secondary,
      }}
    >
      <Dot status={status} size={8} />
      <Text variant="caption" color="secondary" style={{ flexShrink: 1, fontSize: 12, fontWeight: '600' }}>
        {customStatusText || presenceName(status)}
      </Text>
    </View>
  )
}
