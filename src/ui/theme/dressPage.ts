import { setBackgroundColorAsync } from 'expo-system-ui'
import type { Look } from './ThemeProvider'

/** What shows behind the screens: while one slides in, and behind the keyboard. */
export function dressPage({ tones }: Look) {
  setBackgroundColorAsync(tones.page).catch(() => undefined)
}
