export { colors, updateGlobalColors } from './colors'
export { contrast, mix, readable } from './contrast'
export type { Palette, ThemeMode, VisualTheme } from './palette'
export {
  LanguageContext,
  type Look,
  type Speech,
  type Theme,
  ThemeContext,
  ThemeProvider,
  useLanguage,
  useTheme,
} from './ThemeProvider'
export { themedStyles } from './themedStyles'
export type { Tone, ToneName, Tones } from './tones'
export { getTranslation, type Language, type TranslationKey, translations } from './translations'
