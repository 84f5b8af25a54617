/*
 * Holds the theme mode, the visual theme and the language, and hands them down through two
 * contexts, one for looks and one for speech. The mode and the device's scheme decide whether it
 * is dark; that and the visual theme pick a `Look`. An effect then carries the look to where React
 * doesn't reach: the global palette and the page. Another effect loads the three stored choices
 * when a member id arrives or changes.
 */
import { createContext, type ReactNode, use, useEffect, useEffectEvent } from 'react'
import { useColorScheme } from 'react-native'
import { updateGlobalColors } from './colors'
import { dressPage } from './dressPage'
import { type Palette, paletteOf, type ThemeMode, type VisualTheme } from './palette'
import { type Tones, tonesOf } from './tones'
import { getTranslation, type Language, type TranslationKey } from './translations'
import { usePreference } from './usePreference'

/** What a screen draws with. */
export interface Look {
  colors: Palette
  tones: Tones
  isDark: boolean
}

/**
 * Everyone who draws with a look shares its record, and none is dropped, so the colours in it must
 * not be changed in place.
 */
const looks = new Map<string, Look>()

/** Always the same record for the same look, so that what is built from it can be kept. */
function lookOf(isDark: boolean, visualTheme: string): Look {
  // Gives keys such as `true/minimal`. An unknown theme name gets an entry of its own, though it
  // draws the default colours.
  const key = `${isDark}/${visualTheme}`
  const known = looks.get(key)
  if (known) return known
  const colors = paletteOf(isDark, visualTheme)
  const look = { colors, tones: tonesOf(colors, isDark), isDark }
  looks.set(key, look)
  return look
}

type Load = (memberId: string) => Promise<void>
type Save<Value> = (memberId: string, value: Value) => Promise<void>

export interface Theme extends Look {
  look: Look
  themeMode: ThemeMode
  setThemeMode: (mode: ThemeMode) => void
  loadThemePreference: Load
  saveThemePreference: Save<ThemeMode>
  visualTheme: VisualTheme
  setVisualTheme: (theme: VisualTheme) => void
  loadVisualTheme: Load
  saveVisualTheme: Save<VisualTheme>
}

export interface Speech {
  language: Language
  setLanguage: (language: Language) => void
  loadLanguagePreference: Load
  saveLanguagePreference: Save<Language>
  t: (key: TranslationKey) => string
}

const nothing = () => undefined
const nowhere = async () => undefined
/**
 * Made by `lookOf` too, so a provider that is still at its defaults on a light look hands out this
 * very record.
 */
const firstLook = lookOf(false, 'default')

// Without a provider, as in a test of one component, everything is drawn in the light theme and in English.
export const ThemeContext = createContext<Theme>({
  ...firstLook,
  look: firstLook,
  themeMode: 'light',
  setThemeMode: nothing,
  loadThemePreference: nowhere,
  saveThemePreference: nowhere,
  visualTheme: 'default',
  setVisualTheme: nothing,
  loadVisualTheme: nowhere,
  saveVisualTheme: nowhere,
})

export const LanguageContext = createContext<Speech>({
  language: 'en',
  setLanguage: nothing,
  loadLanguagePreference: nowhere,
  saveLanguagePreference: nowhere,
  t: key => getTranslation(key),
})

export const useTheme = () => use(ThemeContext)
export const useLanguage = () => use(LanguageContext)

interface Props {
  /** The signed-in member: their stored preferences take over. Nothing is reset when they leave. */
  memberId?: string | undefined
  children: ReactNode
}

/** Gives everything below it the colours and the language that the member chose. */
export function ThemeProvider({ memberId, children }: Props) {
  const mode = usePreference<ThemeMode>('theme_preference', 'theme preference', 'light')
  const visualTheme = usePreference<VisualTheme>('visual_theme', 'visual theme', 'default')
  const language = usePreference<Language>('language', 'language preference', 'en')

  const deviceIsDark = useColorScheme() === 'dark'
  // A device that reports no scheme counts as light, and an explicit "light" or "dark" wins over
  // the device.
  const isDark = mode.value === 'dark' || (mode.value === 'system' && deviceIsDark)
  const look = lookOf(isDark, visualTheme.value)

  // Runs after the first render and then only for another look, because `lookOf` returns the same
  // record for the same key. Code that reads the global `colors` during a render therefore still
  // finds the palette from before the change.
  useEffect(() => {
    updateGlobalColors(isDark, visualTheme.value)
    dressPage(look)
  }, [isDark, visualTheme.value, look])

  // An effect event calls the `load` functions of the latest render without being a dependency. So
  // the effect below runs again for another member, not because a render brought new functions.
  const loadPreferences = useEffectEvent((member: string) => {
    mode.load(member)
    visualTheme.load(member)
    language.load(member)
  })
  useEffect(() => {
    if (memberId) loadPreferences(memberId)
  }, [memberId])

  // `look` goes in whole beside its spread fields: its identity lasts as long as the look does, so
  // whatever is built from colours should be kept by `look`, not by this record.
  const theme: Theme = {
    ...look,
    look,
    themeMode: mode.value,
    setThemeMode: mode.set,
    loadThemePreference: mode.load,
    saveThemePreference: mode.save,
    visualTheme: visualTheme.value,
    setVisualTheme: visualTheme.set,
    loadVisualTheme: visualTheme.load,
    saveVisualTheme: visualTheme.save,
  }
  const speech: Speech = {
    language: language.value,
    setLanguage: language.set,
    loadLanguagePreference: language.load,
    saveLanguagePreference: language.save,
    // Bound to the language of this render: a `t` that was kept from an earlier one goes on
    // answering in the old language.
    t: key => getTranslation(key, language.value),
  }

  return (
    <ThemeContext value={theme}>
      <LanguageContext value={speech}>{children}</LanguageContext>
    </ThemeContext>
  )
}
