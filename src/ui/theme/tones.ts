import { mix, readable } from './contrast'
import type { Palette } from './palette'

/** One meaning in three uses: `text` can be read on every surface and on `tint`, white can be read on `fill`. */
export interface Tone {
  text: string
  fill: string
  tint: string
}

export type ToneName = 'primary' | 'success' | 'warning' | 'danger' | 'neutral'

export type Tones = Record<ToneName, Tone> & {
  /** Small print: `text.tertiary` as far as it can be read. */
  faint: string
  /** On `badge.pending`. */
  pendingText: string
  /** The line around fields and other controls, visible enough to find them. */
  control: string
  /** The ground behind the page's cards. */
  page: string
  /** Cards, bars, sheets. */
  surface: string
}

/** The palette's colours are for large and decorative things; text that takes its colour from them needs these. */
export function tonesOf(palette: Palette, isDark: boolean): Tones {
  const { primary: surface, secondary: page, tertiary } = palette.background
  const tone = (color: string): Tone => {
    const tint = mix(surface, color, isDark ? 0.2 : 0.1)
    return { tint, text: readable(color, surface, page, tint), fill: readable(color, palette.text.white) }
  }
  return {
    primary: tone(palette.primary),
    success: tone(palette.success),
    warning: tone(palette.warning),
    danger: tone(palette.danger),
    neutral: {
      ...tone(palette.text.secondary),
      tint: tertiary,
      text: readable(palette.text.secondary, tertiary),
    },
    faint: readable(palette.text.tertiary, surface, page),
    pendingText: readable(palette.badge.pendingText, palette.badge.pending),
    control: mix(surface, palette.border.dark, isDark ? 0.75 : 0.8),
    page,
    surface,
  }
}
