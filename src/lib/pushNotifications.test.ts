/*
 * Tests registering a device, showing notifications and hearing of pressed ones, with the native
 * module, the database client and the stored settings all mocked. The sound preference module is
 * real, so a stored setting is followed from its reading to the notification that gets scheduled.
 * State in the modules outlives a single test, which is why the preference is set back before each
 * one.
 */
import * as Notifications from 'expo-notifications'
import { loadSoundPreference, setNotificationPreferences } from './notificationPreferences'
import {
  onNotificationOpened,
  registerForPushNotificationsAsync,
  showLocalNotification,
  unregisterFromPushNotifications,
} from './pushNotifications'
import { supabase } from './supabase'
import { readUserSettings } from './userSettings'

// Permission is refused unless a test grants it, and no notification waits to be opened.
jest.mock('expo-notifications', () => ({
  AndroidImportance: { MAX: 5 },
  setNotificationHandler: jest.fn(),
  setNotificationChannelAsync: jest.fn(async () => null),
  getPermissionsAsync: jest.fn(async () => ({ granted: false })),
  requestPermissionsAsync: jest.fn(async () => ({ granted: false })),
  getExpoPushTokenAsync: jest.fn(async () => ({ data: 'token' })),
  scheduleNotificationAsync: jest.fn(async () => 'id'),
  getLastNotificationResponse: jest.fn(() => null),
  clearLastNotificationResponse: jest.fn(),
  addNotificationResponseReceivedListener: jest.fn(() => ({ remove: jest.fn() })),
}))
jest.mock('expo-device', () => ({ isDevice: true }))
jest.mock('./supabase', () => ({ supabase: { from: jest.fn() } }))
jest.mock('./userSettings', () => ({ readUserSettings: jest.fn() }))

const mocked = jest.mocked(Notifications)
/**
 * Importing the module already sets its handler, so it is picked out of that first call here,
 * before any test runs.
 */
const handler = mocked.setNotificationHandler.mock.calls[0]?.[0]
const upsert = jest.fn(async (_row: object) => ({ error: null }))
beforeEach(() => {
  jest.mocked(supabase.from).mockReturnValue({ upsert } as never)
  jest.spyOn(console, 'warn').mockImplementation()
  // The preferences are one shared object; without this, a row that turns sound off would decide
  // the result of the row with null settings.
  setNotificationPreferences({ soundEnabled: true })
})

test('a device is registered only with permission, and let go again', async () => {
  expect(await registerForPushNotificationsAsync('ana')).toBeUndefined()
  expect(upsert).not.toHaveBeenCalled()
  // Granted for one request only; the default refusal applies again afterwards.
  mocked.requestPermissionsAsync.mockResolvedValueOnce({ granted: true } as never)
  expect(await registerForPushNotificationsAsync('ana')).toBe('token')
  expect(upsert).toHaveBeenLastCalledWith(
    expect.objectContaining({ user_id: 'ana', token: 'token', active: true }),
  )
  await unregisterFromPushNotifications('ana', 'token')
  expect(upsert).toHaveBeenLastCalledWith(expect.objectContaining({ token: 'token', active: false }))
  // Sound is tied to the channel as well, so there must be one with the default sound and one with
  // none.
  expect(mocked.setNotificationChannelAsync.mock.calls.map(([id, channel]) => [id, channel.sound])).toEqual(
    expect.arrayContaining([
      ['default', 'default'],
      ['default-silent', null],
    ]),
  )
})

// Text counts as on only when it reads "true" in any case, so "yes" is off. The number 0 is on, as
// is any other value that is neither text, boolean, null nor undefined. An empty object leaves the
// switch undefined, which is off, while null settings leave the sound as it was, here on.
test.each([
  [{ soundEnabled: 'TRUE' }, true],
  [{ soundEnabled: 'yes' }, false],
  [{ soundEnabled: 0 }, true],
  [{}, false],
  [null, true],
])('with the settings %j sound is %s', async (notification_settings, isOn) => {
  jest.mocked(readUserSettings).mockResolvedValueOnce({ notification_settings } as never)
  await loadSoundPreference('ana')
  await showLocalNotification({ title: 'New Like', body: '' })
  expect(mocked.scheduleNotificationAsync).toHaveBeenLastCalledWith({
    content: { title: 'New Like', body: '', data: {}, sound: isOn ? 'default' : false },
    trigger: { channelId: isOn ? 'default' : 'default-silent' },
  })
})

// The calls are awaited in turn, so that the first is finished before its repeat arrives. A
// notification without an id can't be recognised as a repeat and is shown.
test('what arrives twice is shown once', async () => {
  const present = (data: object) =>
    handler?.handleNotification({ request: { content: { data } } } as Notifications.Notification)
  const [first, second, other] = [
    await present({ notificationId: '1' }),
    await present({ notificationId: '1' }),
    await present({}),
  ]
  expect([first, second, other]).toMatchObject([
    { shouldShowBanner: true, shouldPlaySound: true, shouldSetBadge: false },
    { shouldShowBanner: false, shouldPlaySound: false },
    { shouldShowBanner: true },
  ])
})

const pressed = (data: object) => ({ notification: { request: { content: { data } } } }) as never

test('a pressed notification is heard once, also the one that opened the app', () => {
  // Stands for the press that launched the app: it is there before anybody listens, so it must be
  // handed over on subscribing and then cleared, or it could be heard again.
  mocked.getLastNotificationResponse.mockReturnValueOnce(pressed({ type: 'message' }))
  const hear = jest.fn()
  const stop = onNotificationOpened(hear)
  expect(hear.mock.calls).toEqual([[{ type: 'message' }]])
  expect(mocked.clearLastNotificationResponse).toHaveBeenCalledTimes(1)

  // Calls the registered listener by hand, as a press while the app is running would.
  mocked.addNotificationResponseReceivedListener.mock.calls[0]?.[0](pressed({ type: 'follow' }))
  expect(hear).toHaveBeenLastCalledWith({ type: 'follow' })
  stop()
  const [subscription] = mocked.addNotificationResponseReceivedListener.mock.results
  expect(subscription?.value.remove).toHaveBeenCalled()
})

test('without the push module the app starts and signs in', async () => {
  // The module was already loaded at the top with working mocks. A fresh registry lets it load
  // again under the mocks set here, and these must come before the `require`, since `doMock` isn't
  // hoisted.
  await jest.isolateModulesAsync(async () => {
    jest.doMock('expo-constants', () => ({
      __esModule: true,
      default: { executionEnvironment: 'storeClient' },
    }))
    // Throws as soon as the module is loaded, so even a bare import of it on this path would fail
    // the test.
    jest.doMock('expo-notifications', () => {
      throw new Error('Removed from this app')
    })
    const push = require('./pushNotifications') as typeof import('./pushNotifications')
    await push.showLocalNotification({ title: 'New Like', body: '' })
    // Both calls must resolve quietly; undefined is also the answer where permission is refused.
    expect(await push.registerForPushNotificationsAsync('ana')).toBeUndefined()
  })
})
