interface WithNavigation {
  /** Knows only pages of our own; older browsers lack it. */
  navigation?: { canGoBack: boolean }
}

/** After a reload the router has forgotten where the member came from, and the browser hasn't. */
export function goBackInHistory() {
  const knowsWay = (globalThis as WithNavigation).navigation?.canGoBack ?? false
  if (knowsWay) window.history.back()
  return knowsWay
}
