/*
 * Draws a small rounded label with an optional icon, both coloured by one tone that the theme
 * resolves to a text colour and a tint.
 */
import { StyleSheet, View } from 'react-native'
import { Icon } from './Icon'
import type { IconName } from './iconProps'
import { radius, space } from './metrics'
import { Text } from './Text'
import { type ToneName, useTheme } from './theme'

interface Props {
  title: string
  /** `verified` and `pending` are the registry's own two. */
  tone?: ToneName | 'verified' | 'pending'
  icon?: IconName
}

/** A short fact about what stands beside it. It can't be pressed; a `Chip` can. */
export function Badge({ title, tone = 'neutral', icon }: Props) {
  const { colors, tones } = useTheme()
  const looks = {
    verified: { text: colors.badge.verifiedText, tint: colors.badge.verified },
    pending: { text: tones.pendingText, tint: colors.badge.pending },
  }
  // The check also narrows `tone` to a `ToneName`, so that it can index `tones`. For example,
  // `pending` takes its tint from `colors.badge.pending`, while a badge without a tone gets
  // `tones.neutral`.
  const { text, tint } = tone === 'verified' || tone === 'pending' ? looks[tone] : tones[tone]
  return (
    <View style={[styles.badge, { backgroundColor: tint }]}>
      {icon && <Icon name={icon} size={14} color={text} />}
      <Text variant="caption" style={[styles.title, { color: text }]}>
        {title}
      </Text>
    </View>
  )
}

/**
 * `alignSelf` keeps the badge as wide as its content in a column, and `flexShrink` lets a long
 * title wrap beside the icon.
 */
const styles = StyleSheet.create({
  badge: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: space.xs,
    paddingHorizontal: 10,
    paddingVertical: space.xs,
    borderRadius: radius.round,
  },
  title: { fontWeight: '600', flexShrink: 1 },
})
