import { type Href, router } from 'expo-router'

interface Entry {
  url: string | null
  /** Whether the browser gets there without loading the app anew. */
  sameDocument: boolean
}

interface WithNavigation {
  /** Knows only pages of our own; older browsers lack it. */
  navigation?: { entries(): Entry[]; currentEntry: { index: number } | null }
}

/**
 * After a reload the router has forgotten where the member came from, and the browser hasn't. False where there is no
 * such place.
 */
export function goBackInHistory() {
  const { navigation } = globalThis as WithNavigation
  const before = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - 1]
  if (!before?.url) return false
  if (before.sameDocument) {
    window.history.back()
    return true
  }
  const { pathname, search } = new URL(before.url)
  if (pathname === window.location.pathname) return false
  // Going back would load that page anew, and take with it whatever the app still has to say.
  router.replace((pathname + search) as Href)
  return true
}
