import type { ReactNode, Ref } from 'react'
import { Text as NativeText, type StyleProp, StyleSheet, type TextProps, type TextStyle } from 'react-native'
import { displayFont } from './fonts'
import { textScale } from './textScale'
import { type Theme, type ToneName, useTheme } from './theme'

/** Large text grows less, or its words no longer fit on a phone. */
const LARGEST_SCALE = 1.25

const size = (fontSize: number, lineHeight: number, scale = textScale): TextStyle => ({
  fontSize: fontSize * scale,
  lineHeight: lineHeight * scale,
})
const largeSize = (fontSize: number, lineHeight: number) =>
  size(fontSize, lineHeight, Math.min(textScale, LARGEST_SCALE))

const variants = StyleSheet.create({
  /** The one great line of a page that welcomes. */
  display: { ...largeSize(40, 46), ...displayFont, letterSpacing: -0.8 },
  /** A screen's name. */
  title: { ...largeSize(27, 34), ...displayFont, letterSpacing: -0.4 },
  /** A section, a card's or dialog's title. */
  heading: { ...size(19, 26), fontWeight: '700', letterSpacing: -0.2 },
  /** A row's name. */
  strong: { ...size(16, 23), fontWeight: '600' },
  body: size(16, 24),
  /** What explains the line above it. */
  small: size(14, 20),
  /** Labels of fields, chips, badges. */
  label: { ...size(14, 20), fontWeight: '600' },
  /** Times, counts. */
  caption: size(12.5, 17),
})

/**
 * A word too long for a line breaks, also in the middle of its place. Beside others only a text that gives way does so:
 * browsers would keep it as wide as that word.
 */
function keptInside(style: StyleProp<TextStyle>): TextStyle {
  const { flex, flexShrink } = StyleSheet.flatten(style) ?? {}
  return flex || flexShrink ? { minWidth: 0, maxWidth: '100%' } : { maxWidth: '100%' }
}

const levels: Partial<Record<TextVariant, number>> = { display: 1, title: 1, heading: 2 }

type TextVariant = keyof typeof variants
type TextColor = 'primary' | 'secondary' | 'faint' | 'white' | 'inherit' | `on-${ToneName}`

function colorOf({ colors, tones }: Theme, color: TextColor): string | undefined {
  if (color === 'inherit') return undefined
  if (color === 'faint') return tones.faint
  if (color.startsWith('on-')) return tones[color.slice(3) as ToneName].text
  return colors.text[color as 'primary' | 'secondary' | 'white']
}

interface Props extends TextProps {
  variant?: TextVariant
  /** `on-danger` and the like: the tone's readable shade, on a surface or on the tone's own tint. */
  color?: TextColor
  align?: TextStyle['textAlign']
  /** The heading's place in the page's outline; null for large text that heads nothing. */
  level?: number | null
  style?: StyleProp<TextStyle>
  children?: ReactNode
  ref?: Ref<NativeText>
}

export function Text({
  variant = 'body',
  color = 'primary',
  align,
  level = levels[variant],
  style,
  ...rest
}: Props) {
  const theme = useTheme()
  // Names stay beside their pictures in every script. What people write at length begins on its own side.
  const textAlign = align ?? (variant === 'body' ? undefined : 'left')
  return (
    <NativeText
      {...(level && { role: 'heading', 'aria-level': level })}
      maxFontSizeMultiplier={levels[variant] === 1 ? LARGEST_SCALE : undefined}
      {...rest}
      style={[keptInside(style), variants[variant], { color: colorOf(theme, color), textAlign }, style]}
    />
  )
}
