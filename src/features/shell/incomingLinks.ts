import { Linking } from 'react-native'

/** The link that opened the app. */
export const launchLink = () => Linking.getInitialURL()

/** Links that arrive while the app runs. Returns a function that stops listening. */
export function onIncomingLink(take: (url: string) => void) {
  const subscription = Linking.addEventListener('url', ({ url }) => take(url))
  return () => subscription.remove()
}
