import * as Device from 'expo-device'

/** How a member recognises this device in a list: "Google Pixel 8". */
export const deviceName = () =>
  [Device.manufacturer, Device.modelName].filter(Boolean).join(' ') || `${Device.osName ?? 'Android'} Device`
