import { focusManager, QueryClient } from '@tanstack/react-query'
import { AppState } from 'react-native'

// Coming back to the app refreshes what is on screen, on a phone as in a browser tab.
focusManager.setEventListener(setFocused => {
  const subscription = AppState.addEventListener('change', state => setFocused(state === 'active'))
  return () => subscription.remove()
})

/**
 * Keeps the answers that single screens ask for. Sign-out clears it: the next member sees nothing of the last.
 * The backend client repeats lost reads by itself, which takes seven seconds: long enough to wait for a "Try again".
 * Reads are tried without a connection too, as on a phone, or a browser would show that it loads until there is one.
 */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: { staleTime: 15_000, retry: false, networkMode: 'always', refetchOnReconnect: true },
  },
})
