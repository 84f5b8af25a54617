import Constants from 'expo-constants'
import * as Device from 'expo-device'
import type { NotificationResponse } from 'expo-notifications'
import { AppState } from 'react-native'
import { getNotificationPreferences } from './notificationPreferences'
import { settings } from './settings'
import { supabase } from './supabase'

export interface Notice {
  title: string
  body: string
  /** With a `notificationId`, a notification that arrives by push and by the live connection is shown once. */
  data?: Record<string, unknown>
}

// While the app is open

const shown = new Set<unknown>()
let isRegistered = false

type Module = typeof import('expo-notifications')

/** Null where it is missing, as in Expo Go, where naming it at the top of a file would end the start of the app. */
const Notifications = loadModule()

function loadModule(): Module | null {
  try {
    if ((Constants.executionEnvironment as string) !== 'storeClient') return require('expo-notifications')
  } catch (error) {
    console.warn('The notifications of this device are missing:', error)
  }
  return null
}

try {
  Notifications?.setNotificationHandler({
    handleNotification: async ({ request }) => {
      const id = request.content.data?.notificationId
      const isRepeated = id !== undefined && shown.has(id)
      shown.add(id)
      return {
        shouldShowBanner: !isRepeated,
        shouldShowList: !isRepeated,
        shouldPlaySound: !isRepeated && getNotificationPreferences().soundEnabled,
        shouldSetBadge: false,
      }
    },
  })
} catch (error) {
  console.warn('Failed to set notification handler:', error)
}

/** Hears what a pressed notification was about, also of the one that opened the app. */
export function onNotificationOpened(hear: (data: Record<string, unknown>) => void) {
  if (!Notifications) return () => {}
  const take = ({ notification }: NotificationResponse) => {
    // Or the next start would open it again.
    Notifications.clearLastNotificationResponse()
    hear(notification.request.content.data ?? {})
  }
  const opening = Notifications.getLastNotificationResponse()
  if (opening) take(opening)
  const subscription = Notifications.addNotificationResponseReceivedListener(take)
  return () => subscription.remove()
}

const CHANNEL = 'default'
const SILENT_CHANNEL = 'default-silent'

/** Never fails. In the background a registered device is told by the push service, so nothing is shown here. */
export async function showLocalNotification({ title, body, data = {} }: Notice) {
  if (isRegistered && AppState.currentState !== 'active') return
  try {
    const { soundEnabled } = getNotificationPreferences()
    await Notifications?.scheduleNotificationAsync({
      content: { title, body, data, sound: soundEnabled ? 'default' : false },
      trigger: { channelId: soundEnabled ? CHANNEL : SILENT_CHANNEL },
    })
  } catch (error) {
    console.error('Failed to show local notification:', error)
  }
}

// This device

/** Both channels exist always; the member's choice of sound picks one. Never fails. */
export async function configureAndroidNotificationChannel() {
  if (!Notifications) return
  for (const [name, sound] of [
    [CHANNEL, 'default'],
    [SILENT_CHANNEL, null],
  ] as const) {
    try {
      const importance = Notifications.AndroidImportance.MAX
      await Notifications.setNotificationChannelAsync(name, { name, importance, sound })
    } catch (error) {
      console.warn(`Error setting notification channel ${name}:`, error)
    }
  }
}

/** Has the member's notifications pushed to this device. Answers with its token, or nothing when it can't be. */
export async function registerForPushNotificationsAsync(userId: string) {
  if (!Notifications) {
    console.log("Push notifications need the app's own build.")
    return
  }
  if (!Device.isDevice) return
  try {
    await configureAndroidNotificationChannel()
    const isGranted =
      (await Notifications.getPermissionsAsync()).granted ||
      (await Notifications.requestPermissionsAsync()).granted
    if (!isGranted) return

    const projectId = settings.pushProjectId || undefined
    if (!projectId) console.warn('No push project is configured: push notifications may not work.')
    const { data: token } = await Notifications.getExpoPushTokenAsync({ projectId })
    await write(userId, token, true)
    isRegistered = true
    return token
  } catch (error) {
    console.error('Failed to register for push notifications:', error)
  }
}

/** For a member who signs out: what is meant for them must not appear here any more. */
export async function unregisterFromPushNotifications(userId: string, token: string) {
  isRegistered = false
  await write(userId, token, false)
}

async function write(userId: string, token: string, active: boolean) {
  const { error } = await supabase
    .from('push_notification_tokens')
    .upsert({ user_id: userId, token, platform: 'android', active })
  if (error) throw error
}
