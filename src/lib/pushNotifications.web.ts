import type * as device from './pushNotifications'

// In the browser the app shows notifications itself, while it is open.

export const showLocalNotification: typeof device.showLocalNotification = async () => {}
export const configureAndroidNotificationChannel: typeof device.configureAndroidNotificationChannel =
  async () => {}
export const registerForPushNotificationsAsync: typeof device.registerForPushNotificationsAsync = async () =>
  undefined
export const unregisterFromPushNotifications: typeof device.unregisterFromPushNotifications = async () => {}
export const onNotificationOpened: typeof device.onNotificationOpened = () => () => {}
