/*
 * Tests the palettes, the provider and the translations, with the stored settings and the device's
 * scheme mocked. `show` renders both hooks under one provider; each test decides what the mocked
 * store answers, when it does, or that it fails, and then reads the hooks' merged result. Before
 * each test the store is set to hold nothing and to accept what is saved.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'
import type { ReactNode } from 'react'
import { useColorScheme } from 'react-native'
import { readUserSettings, saveUserSettings } from '#/lib/userSettings'
import { colors, contrast, getTranslation, ThemeProvider, useLanguage, useTheme } from '.'
import { paletteOf } from './palette'
import { tonesOf } from './tones'

jest.mock('#/lib/userSettings', () => ({ readUserSettings: jest.fn(), saveUserSettings: jest.fn() }))
jest.mock('react-native/Libraries/Utilities/useColorScheme', () => ({ default: jest.fn(() => 'light') }))
const device = jest.mocked(useColorScheme)
const read = jest.mocked(readUserSettings)
const save = jest.mocked(saveUserSettings)

const stored = (row: object | null) => row as Awaited<ReturnType<typeof readUserSettings>>

const useBoth = () => ({ ...useTheme(), ...useLanguage() })

function show(memberId?: string) {
  // The wrapper reads this variable at each render. `signIn` changes it and renders again, so the
  // provider stays mounted and keeps its state from one member to the next.
  let member = memberId
  const wrapper = ({ children }: { children: ReactNode }) => (
    <ThemeProvider memberId={member}>{children}</ThemeProvider>
  )
  const shown = renderHook(useBoth, { wrapper })
  const signIn = (id?: string) => {
    member = id
    shown.rerender({})
  }
  return { ...shown, signIn }
}

beforeEach(() => {
  read.mockResolvedValue(null)
  save.mockResolvedValue(undefined)
  // Keeps expected failures out of the output and lets a test count them.
  jest.spyOn(console, 'error').mockImplementation(() => {})
})

test.each(['light', 'dark'])('on every %s theme text can be read where it stands', shade => {
  const isDark = shade === 'dark'
  for (const visualTheme of ['default', 'colorful', 'minimal']) {
    const palette = paletteOf(isDark, visualTheme)
    const tones = tonesOf(palette, isDark)
    for (const name of ['primary', 'success', 'warning', 'danger', 'neutral'] as const) {
      const { text, fill, tint } = tones[name]
      // A tone's text has to be readable on its own tint as well as on the two common grounds.
      for (const ground of [tones.surface, tones.page, tint]) {
        expect(contrast(text, ground)).toBeGreaterThanOrEqual(4.5)
      }
      expect(contrast(palette.text.white, fill)).toBeGreaterThanOrEqual(4.5)
    }
    expect(contrast(tones.faint, tones.page)).toBeGreaterThanOrEqual(4.5)
    expect(contrast(tones.pendingText, palette.badge.pending)).toBeGreaterThanOrEqual(4.5)
    // WCAG asks 3 of the parts of a control, and 4.5 of text of normal size.
    expect(contrast(tones.control, tones.surface)).toBeGreaterThanOrEqual(3)
  }
})

test('a visual theme replaces four colours, and success and warning follow them', () => {
  expect(paletteOf(true, 'colorful')).toMatchObject({
    primary: '#E91E63',
    primaryDark: '#1A73E8',
    success: '#00BCD4',
    warning: '#FFC107',
    background: { primary: '#1F1F1F' },
  })
  expect(paletteOf(false, 'anything')).toEqual(paletteOf(false, 'default'))
})

test('the mode "system" follows the device, in the live palette and in the global one', () => {
  const { result, rerender } = show()
  act(() => result.current.setThemeMode('system'))
  expect(result.current.isDark).toBe(false)
  // The mock tells nobody that it has changed, so the provider must be rendered again to ask it.
  device.mockReturnValue('dark')
  rerender({})
  expect(result.current.colors.background.primary).toBe('#1F1F1F')
  expect(colors.background.primary).toBe('#1F1F1F')
  // Put back by hand, since `beforeEach` sets only the store's answers.
  device.mockReturnValue('light')
})

test("the signed-in member's stored choices take over, and stay when they leave", async () => {
  // The null stands for no stored choice, so the visual theme is expected to stay "default".
  read.mockResolvedValue(stored({ theme_preference: 'dark', visual_theme: null, language: 'fr' }))
  const { result, signIn } = show('ana')
  await waitFor(() => expect(result.current.t('done')).toBe('Terminé'))
  expect(result.current).toMatchObject({ themeMode: 'dark', visualTheme: 'default' })

  read.mockRejectedValue(new Error('offline'))
  signIn(undefined)
  signIn('ben')
  // One error for each of the three preferences loaded for "ben"; signing out in between loads
  // nothing. Failed loads leave the values as they were, so Ana's "dark" and "fr" remain.
  await waitFor(() => expect(console.error).toHaveBeenCalledTimes(3))
  expect(result.current).toMatchObject({ themeMode: 'dark', language: 'fr' })
})

test('what is chosen while the stored choice is on its way wins', async () => {
  // Takes over the promise's `resolve`, so that the test can choose something before the store
  // answers.
  let answer: (row: Awaited<ReturnType<typeof readUserSettings>>) => void = () => {}
  read.mockReturnValue(new Promise(resolve => (answer = resolve)))
  const { result } = show('ana')
  act(() => result.current.setVisualTheme('minimal'))
  await act(async () =>
    answer(stored({ theme_preference: 'dark', visual_theme: 'colorful', language: null })),
  )
  // Nobody touched the mode, so the stored "dark" does arrive. Waiting for it shows that the
  // answer was taken in before the visual theme is checked.
  await waitFor(() => expect(result.current.themeMode).toBe('dark'))
  expect(result.current.visualTheme).toBe('minimal')
})

test('a choice counts once it is stored', async () => {
  const { result } = show()
  await act(() => result.current.saveThemePreference('ana', 'dark'))
  expect(save).toHaveBeenCalledWith('ana', { theme_preference: 'dark' })
  expect(result.current.themeMode).toBe('dark')

  // A refused save leaves the language at "en", and the refusal must not reach the caller: a
  // rejection would fail the awaited call.
  save.mockRejectedValue(new Error('refused'))
  await act(() => result.current.saveLanguagePreference('ana', 'es'))
  expect(result.current.language).toBe('en')
})

// "save" in "de" ends in the English word. "toString" is a name that plain objects inherit, so it
// must come back as the key, like any unknown one, and not as a function.
test.each([
  ['done', 'es', 'Hecho'],
  ['save', 'de', 'Save'],
  ['toString', 'en', 'toString'],
  ['unheardOf', 'fr', 'unheardOf'],
])('%s in %s is %s', (key, language, text) => {
  expect(getTranslation(key, language)).toBe(text)
})
