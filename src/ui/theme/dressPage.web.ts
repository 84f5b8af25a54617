import type { Look } from './ThemeProvider'

/** The parts of the page that the browser draws: its ground, scroll bars, the ring around what has the focus. */
export function dressPage({ tones, isDark }: Look) {
  const { style } = document.documentElement
  style.colorScheme = isDark ? 'dark' : 'light'
  style.backgroundColor = tones.page
  style.setProperty('--focus', tones.primary.text)
  document.querySelector('meta[name="theme-color"]')?.setAttribute('content', tones.surface)
}
