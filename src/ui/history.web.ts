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
 * After a reload the router has forgotten where the member came from, and the browser hasn't. Gives true when it goes
 * there by itself, or the path to open: going back to a page that was loaded on its own would take with it whatever
 * the app still has to say.
 */
export function goBackInHistory(): boolean | string {
  const { navigation } = globalThis as WithNavigation
  const before = navigation?.entries()[(navigation.currentEntry?.index ?? 0) - 1]
  if (!before?.url) return false
  if (before.sameDocument) {
    window.history.back()
    return true
  }
  const { pathname, search } = new URL(before.url)
  return pathname !== window.location.pathname && pathname + search
}
