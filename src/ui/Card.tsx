import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { radius, shadow, space } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'
import { themedStyles } from './theme'

interface Props {
  /** Heads the card; `action` stands at its right. */
  title?: string
  subtitle?: string
  action?: ReactNode
  /** Makes the whole card a button; give it a label then, unless all of its words together name it. */
  onPress?: () => void
  label?: string
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** What belongs together, on the page's ground. */
export function Card({ title, subtitle, action, onPress, label, style, children }: Props) {
  const styles = useStyles()
  const content = (
    <>
      {title && (
        <View style={styles.head}>
          <Text variant="heading" style={styles.title}>
            {title}
          </Text>
          {action}
        </View>
      )}
      {subtitle && (
        <Text variant="small" color="secondary" style={styles.subtitle}>
          {subtitle}
        </Text>
      )}
      {children}
    </>
  )
  if (!onPress) return <View style={[styles.card, style]}>{content}</View>
  return (
    <Touchable
      aria-label={label ?? title}
      onPress={onPress}
      style={[styles.card, style]}
      activeStyle={styles.active}
    >
      {content}
    </Touchable>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  card: {
    gap: space.m,
    padding: space.l,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: colors.border.light,
    backgroundColor: tones.surface,
    ...shadow.card,
  },
  active: { borderColor: colors.border.medium },
  head: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  title: { flex: 1 },
  subtitle: { marginTop: space.xs - space.m },
}))
