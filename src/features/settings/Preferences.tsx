/*
 * Offers dark mode, language and visual theme in one section. The current values come from the
 * language and theme hooks, and each change goes back through their save functions along with the
 * member's id; no copy is held here.
 */
import type { User } from '#/state/records'
import { SwitchRow } from '#/ui/SwitchRow'
import { useLanguage, useTheme } from '#/ui/theme'
import { ChoiceRow } from './ChoiceRow'
import { Section } from './Section'

/** How the app looks and speaks. Every change shows at once. */
export function Preferences({ me }: { me: User }) {
  const { t, language, saveLanguagePreference } = useLanguage()
  const { isDark, setThemeMode, saveThemePreference, visualTheme, saveVisualTheme } = useTheme()

  // Dark mode takes two steps where the other settings take one: the mode is set first, so the
  // look doesn't wait for the save that follows.
  const switchDarkMode = (isOn: boolean) => {
    const mode = isOn ? 'dark' : 'light'
    setThemeMode(mode)
    // `void` marks the promise as deliberately not awaited; its outcome isn't looked at here.
    void saveThemePreference(me.id, mode)
  }

  // The `value` strings below are what gets saved, and only the titles are translated. Changing
  // one would leave a member who holds the old value with no matching option, and so no subtitle
  // in the row.
  return (
    <Section icon="settings-outline" title={t('settings')}>
      <SwitchRow icon="moon-outline" title={t('darkMode')} value={isDark} onValueChange={switchDarkMode} />
      <ChoiceRow
        icon="language-outline"
        title={t('language')}
        question={t('selectLanguage')}
        options={[
          { value: 'en', title: t('english') },
          { value: 'es', title: t('spanish') },
          { value: 'fr', title: t('french') },
        ]}
        value={language}
        onChange={chosen => saveLanguagePreference(me.id, chosen)}
      />
      <ChoiceRow
        icon="color-palette-outline"
        title={t('theme')}
        question={t('selectTheme')}
        options={[
          { value: 'default', title: t('default') },
          { value: 'colorful', title: t('colorful') },
          { value: 'minimal', title: t('minimal') },
        ]}
        value={visualTheme}
        onChange={chosen => saveVisualTheme(me.id, chosen)}
      />
    </Section>
  )
}
