/*
 * Draws a round emoji badge for a payment method, hidden from screen readers.
 */
import { View } from 'react-native'
import { radius } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { typeOf } from './paymentMethods'

/** A payment method's own emoji, or that of its type, on the type's colour. */
export function TypeBadge({ type, emoji }: { type: string; emoji?: string | null }) {
  const { colors } = useTheme()
  // An unknown type gets the theme's primary colour and, without an emoji, the card icon. The "26"
  // below is alpha, about 15%, so both colours must be six-digit hex.
  const known = typeOf(type)
  return (
    <View
      aria-hidden
      style={{
        width: 44,
        height: 44,
        borderRadius: radius.round,
        alignItems: 'center',
        justifyContent: 'center',
        backgroundColor: `${known?.color ?? colors.primary}26`,
      }}
    >
      <Text variant="heading" level={null}>
        {emoji || known?.icon || '💳'}
      </Text>
    </View>
  )
}
