import { paletteOf } from './palette'

/**
 * The current palette for code outside a component. It keeps its identity and is overwritten in place, so style
 * sheets built from it once keep the colours of that moment. Components use `useTheme`.
 */
export const colors = paletteOf(false, 'default')

export function updateGlobalColors(isDark: boolean, visualTheme = 'default') {
  const { text, background, border, status, badge, ...single } = paletteOf(isDark, visualTheme)
  Object.assign(colors, single)
  Object.assign(colors.text, text)
  Object.assign(colors.background, background)
  Object.assign(colors.border, border)
  Object.assign(colors.status, status)
  Object.assign(colors.badge, badge)
}
