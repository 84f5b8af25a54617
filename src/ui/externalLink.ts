import { openBrowserAsync } from 'expo-web-browser'
import type { TextProps } from 'react-native'

/** Opens an address out of the app, where no `Text` stands for it. Only http and https. */
export async function openExternal(url: string) {
  if (!/^https?:/i.test(url)) return
  try {
    await openBrowserAsync(url)
  } catch (error) {
    console.warn('Failed to open URL', error)
  }
}

/** Makes a `Text` a link out of the app, opened in the browser that stands over it. Only for http and https. */
export const externalLink = (url: string): TextProps => ({ role: 'link', onPress: () => openExternal(url) })
