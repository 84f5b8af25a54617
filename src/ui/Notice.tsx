/*
 * Draws a tinted box with an icon beside an optional title and content. One tone picks the
 * background, the icon's colour and, unless the caller passes an icon, the icon itself.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Text } from './Text'
import { type ToneName, useTheme } from './theme'

interface Props {
  title?: string
  /** A text, or nodes of your own. */
  children?: ReactNode
  tone?: ToneName
  icon?: IconName
}

/**
 * Being a full Record, this fails to compile when a tone is added without an icon. The `icon`
 * default reads it after `tone` has got its own default, so their order in the parameters matters.
 */
const icons: Record<ToneName, IconName> = {
  primary: 'information-circle-outline',
  neutral: 'information-circle-outline',
  success: 'checkmark-circle-outline',
  warning: 'warning-outline',
  danger: 'alert-circle-outline',
}

/** Something to know here: a tip, a consequence, what went wrong. */
export function Notice({ title, children, tone = 'primary', icon = icons[tone] }: Props) {
  const { tones } = useTheme()
  // Only a single string is wrapped in Text. Mixed content such as `{count} left` arrives as an
  // array and has to bring its own Text.
  return (
    <View style={[styles.notice, { backgroundColor: tones[tone].tint }]}>
      <Icon name={icon} size={22} color={tones[tone].text} />
      <View style={styles.text}>
        {title && <Text variant="strong">{title}</Text>}
        {typeof children === 'string' ? <Text variant="small">{children}</Text> : children}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  notice: { flexDirection: 'row', gap: space.m, padding: space.l, borderRadius: radius.l },
  text: { flex: 1, gap: space.xs },
})
