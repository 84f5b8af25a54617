import { readUserSettings } from './userSettings'

const preferences = { soundEnabled: true }

/** How notifications are presented on this device, as long as the app runs. */
export const getNotificationPreferences = () => preferences

export const setNotificationPreferences = (changes: Partial<typeof preferences>) =>
  void Object.assign(preferences, changes)

/** Takes the sound switch over from the member's stored settings. Without any, sound stays as it is. */
export async function loadSoundPreference(userId: string) {
  const stored = (await readUserSettings(userId))?.notification_settings as Record<string, unknown> | null
  if (stored) setNotificationPreferences({ soundEnabled: isOn(stored.soundEnabled) })
}

/** A switch may be stored as text too. */
export function isOn(value: unknown) {
  if (typeof value === 'string') return value.toLowerCase() === 'true'
  return typeof value === 'boolean' ? value : value !== undefined && value !== null
}
