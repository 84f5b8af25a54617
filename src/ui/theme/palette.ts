/**
 * Holds the base colours for light and dark and builds a palette from them. `paletteOf` takes the
 * base for the mode, lays a visual theme's four colours over it, and derives `success` and
 * `warning` from the result. The nested groups come from the base whatever the visual theme.
 */
export type ThemeMode = 'light' | 'dark' | 'system'
export type VisualTheme = 'default' | 'colorful' | 'minimal'

const light = {
  primary: '#1A73E8',
  primaryDark: '#1557B0',
  secondary: '#34A853',
  accent: '#FBBC04',
  danger: '#EA4335',
  text: { primary: '#1F1F1F', secondary: '#5F6368', tertiary: '#9AA0A6', white: '#FFFFFF' },
  background: {
    primary: '#FFFFFF',
    secondary: '#F8F9FA',
    tertiary: '#E8EAED',
    overlay: 'rgba(0, 0, 0, 0.5)',
  },
  border: { light: '#E8EAED', medium: '#DADCE0', dark: '#5F6368' },
  status: { verified: '#34A853', pending: '#FBBC04', ended: '#5F6368' },
  success: '#34A853',
  warning: '#FBBC04',
  badge: { verified: '#E6F4EA', verifiedText: '#137333', pending: '#FEF7E0', pendingText: '#B06000' },
}

/**
 * The light colours set the shape, so a key added there must be given to `dark` as well.
 */
export type Palette = typeof light

const dark: Palette = {
  primary: '#4285F4',
  primaryDark: '#1A73E8',
  secondary: '#34A853',
  accent: '#FBBC04',
  danger: '#EA4335',
  text: { primary: '#E8EAED', secondary: '#9AA0A6', tertiary: '#5F6368', white: '#FFFFFF' },
  background: {
    primary: '#1F1F1F',
    secondary: '#121212',
    tertiary: '#2D2D2D',
    overlay: 'rgba(0, 0, 0, 0.7)',
  },
  border: { light: '#3C4043', medium: '#5F6368', dark: '#9AA0A6' },
  status: { verified: '#34A853', pending: '#FBBC04', ended: '#9AA0A6' },
  success: '#34A853',
  warning: '#FBBC04',
  badge: { verified: '#1E3A2E', verifiedText: '#81C995', pending: '#3E2E1E', pendingText: '#FDD663' },
}

type Replacements = Pick<Palette, 'primary' | 'secondary' | 'accent' | 'danger'>

/**
 * "default" has no entry: the lookup gives undefined, and spreading that changes nothing.
 */
const replacements = new Map<string, Replacements>([
  ['colorful', { primary: '#E91E63', secondary: '#00BCD4', accent: '#FFC107', danger: '#F44336' }],
  ['minimal', { primary: '#6C757D', secondary: '#495057', accent: '#868E96', danger: '#DC3545' }],
])

/** A fresh palette. A visual theme that nobody knows draws the default colours. */
export function paletteOf(isDark: boolean, visualTheme: string): Palette {
  const base = isDark ? dark : light
  // Dark and "colorful" give `primary` #E91E63 and, through `secondary`, `success` #00BCD4, while
  // `primaryDark` stays #1A73E8 and `status.verified` #34A853.
  const themed = { ...base, ...replacements.get(visualTheme) }
  // The groups are copied one by one, because spreading the base would share them.
  // `updateGlobalColors` writes into the groups of a palette made here, and would otherwise change
  // `light` itself.
  return {
    ...themed,
    success: themed.secondary,
    warning: themed.accent,
    text: { ...base.text },
    background: { ...base.background },
    border: { ...base.border },
    status: { ...base.status },
    badge: { ...base.badge },
  }
}
