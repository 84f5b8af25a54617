import { useQuery } from '@tanstack/react-query'
import { alert } from '#/lib/dialogs'
import { isOn, setNotificationPreferences } from '#/lib/notificationPreferences'
import { queryClient } from '#/lib/queryClient'
import {
  readUserSettings,
  type SettingsChanges,
  saveUserSettings,
  type UserSettings,
} from '#/lib/userSettings'

type Stored = Record<string, unknown>
type Group = 'notification_settings' | 'privacy_settings'

/** The switches, in the order of the screen. One that was never set is on, as for the backend. */
export const notificationSwitches = [
  'soundEnabled',
  'relationshipUpdates',
  'cheatingAlerts',
  'verificationAttempts',
  'anniversaryReminders',
  'marketingPromotions',
] as const
type NotificationSwitch = (typeof notificationSwitches)[number]
export type NotificationSettings = Record<NotificationSwitch, boolean>

export const visibilities = [
  { value: 'public', title: 'Public' },
  { value: 'verified-only', title: 'Verified Users Only' },
  { value: 'private', title: 'Private' },
] as const
type ProfileVisibility = (typeof visibilities)[number]['value']

export interface PrivacySettings {
  profileVisibility: ProfileVisibility
  searchVisibility: boolean
}

export function toBoolean(value: unknown, ifAbsent: boolean) {
  return value === undefined || value === null ? ifAbsent : value !== 0 && isOn(value)
}

export const toNotificationSettings = (stored: Stored): NotificationSettings =>
  Object.fromEntries(
    notificationSwitches.map(key => [key, toBoolean(stored[key], true)]),
  ) as NotificationSettings

/** A missing choice is the default, as it is for the backend. */
const toPrivacySettings = (stored: Stored): PrivacySettings => ({
  profileVisibility: (stored.profileVisibility as ProfileVisibility | undefined) ?? 'public',
  searchVisibility: toBoolean(stored.searchVisibility, true),
})

/**
 * What to write when one switch is changed. Switches that were never stored are written as the member sees them;
 * stored ones stay, since another device may have changed them.
 */
export const switchChange = (stored: Stored, key: NotificationSwitch, value: boolean): Stored => ({
  ...Object.fromEntries(notificationSwitches.filter(one => stored[one] == null).map(one => [one, true])),
  [key]: value,
})

const keyOf = (userId: string) => ['user settings', userId]

async function read(userId: string) {
  const settings = await readUserSettings(userId)
  const stored = settings?.notification_settings
  if (stored)
    setNotificationPreferences({ soundEnabled: toNotificationSettings(stored as Stored).soundEnabled })
  return settings
}

const failures = {
  notification_settings: 'Failed to save notification settings',
  privacy_settings: 'Failed to save privacy settings',
}

/** Shows the change at once, then stores it. */
async function change(userId: string, group: Group, changes: Stored) {
  const queryKey = keyOf(userId)
  // What is being read now is older.
  await queryClient.cancelQueries({ queryKey })
  queryClient.setQueryData<UserSettings | null>(queryKey, settings => {
    const shown = { ...(settings?.[group] as Stored | null), ...changes }
    return { ...(settings as UserSettings), [group]: shown }
  })
  try {
    await saveUserSettings(userId, { [group]: changes } as SettingsChanges)
  } catch (error) {
    console.error(`${failures[group]}:`, (error as Error).message)
    alert('Error', failures[group])
  }
}

/** The member's switches and privacy choices. Undefined until they are read: nobody changes what they can't see. */
export function useMemberSettings(userId: string) {
  const { data, isError, refetch } = useQuery({
    queryKey: keyOf(userId),
    queryFn: () => read(userId),
    staleTime: 0,
  })
  const notifications = (data?.notification_settings ?? {}) as Stored
  const isRead = data !== undefined
  return {
    isError: isError && !isRead,
    refetch,
    notifications: isRead ? toNotificationSettings(notifications) : undefined,
    privacy: isRead ? toPrivacySettings((data?.privacy_settings ?? {}) as Stored) : undefined,
    changeNotification: (key: NotificationSwitch, value: boolean) => {
      if (key === 'soundEnabled') setNotificationPreferences({ soundEnabled: value })
      return change(userId, 'notification_settings', switchChange(notifications, key, value))
    },
    changePrivacy: (changes: Partial<PrivacySettings>) => change(userId, 'privacy_settings', { ...changes }),
  }
}
