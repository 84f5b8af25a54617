/**
 * Holds short interface labels in three languages and finds one by its key. The English table sets
 * the keys, and the types make the Spanish and French tables carry the same ones. Callers pass
 * plain strings, though, so getTranslation asks textOf for the wanted language, then for English,
 * and falls back to the key itself.
 */
const en = {
  settings: 'Settings',
  notifications: 'Notifications',
  language: 'Language',
  theme: 'Theme',
  darkMode: 'Dark Mode',
  soundEnabled: 'Notification Sound',
  relationshipUpdates: 'Relationship Updates',
  cheatingAlerts: 'Cheating Alerts',
  verificationAttempts: 'Verification Attempts',
  anniversaryReminders: 'Anniversary Reminders',
  marketingPromotions: 'Marketing & Promotions',
  default: 'Default',
  colorful: 'Colorful',
  minimal: 'Minimal',
  english: 'English',
  spanish: 'Spanish',
  french: 'French',
  selectLanguage: 'Select language',
  selectTheme: 'Select theme',
  cancel: 'Cancel',
  save: 'Save',
  delete: 'Delete',
  edit: 'Edit',
  done: 'Done',
}

export type TranslationKey = keyof typeof en
/**
 * Adding a code here stops `translations` from compiling until it has a full table for that
 * language.
 */
export type Language = 'en' | 'es' | 'fr'

export const translations: Record<Language, Record<TranslationKey, string>> = {
  en,
  es: {
    settings: 'Configuración',
    notifications: 'Notificaciones',
    language: 'Idioma',
    theme: 'Tema',
    darkMode: 'Modo Oscuro',
    soundEnabled: 'Sonido de Notificación',
    relationshipUpdates: 'Actualizaciones de Relación',
    cheatingAlerts: 'Alertas de Infidelidad',
    verificationAttempts: 'Intentos de Verificación',
    anniversaryReminders: 'Recordatorios de Aniversario',
    marketingPromotions: 'Marketing y Promociones',
    default: 'Predeterminado',
    colorful: 'Colorido',
    minimal: 'Minimalista',
    english: 'Inglés',
    spanish: 'Español',
    french: 'Francés',
    selectLanguage: 'Seleccionar idioma',
    selectTheme: 'Seleccionar tema',
    cancel: 'Cancelar',
    save: 'Guardar',
    delete: 'Eliminar',
    edit: 'Editar',
    done: 'Hecho',
  },
  fr: {
    settings: 'Paramètres',
    notifications: 'Notifications',
    language: 'Langue',
    theme: 'Thème',
    darkMode: 'Mode Sombre',
    soundEnabled: 'Son des Notifications',
    relationshipUpdates: 'Mises à Jour de Relation',
    cheatingAlerts: 'Alertes de Tromperie',
    verificationAttempts: 'Tentatives de Vérification',
    anniversaryReminders: "Rappels d'Anniversaire",
    marketingPromotions: 'Marketing et Promotions',
    default: 'Par Défaut',
    colorful: 'Coloré',
    minimal: 'Minimal',
    english: 'Anglais',
    spanish: 'Espagnol',
    french: 'Français',
    selectLanguage: 'Sélectionner la langue',
    selectTheme: 'Sélectionner le thème',
    cancel: 'Annuler',
    save: 'Enregistrer',
    delete: 'Supprimer',
    edit: 'Modifier',
    done: 'Terminé',
  },
}

const textOf = (key: string, language: string): string | undefined => {
  // Own properties only: a language of 'constructor' gives false here, not a function inherited
  // from Object. An unknown one such as 'de' gives false as well, and the next line turns that
  // into undefined.
  const table: unknown = Object.hasOwn(translations, language) && translations[language as Language]
  // A key gets the same check, so 'toString' is not found. An empty text is returned as it is, but
  // the `||` in getTranslation treats it as missing and goes on to English.
  return table && Object.hasOwn(table, key) ? table[key as keyof typeof table] : undefined
}

/** The member's language, else English, else the key itself. */
export const getTranslation = (key: string, language = 'en'): string =>
  textOf(key, language) || textOf(key, 'en') || key
