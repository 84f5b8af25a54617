/*
 * Renders `useAuth` inside and outside `AuthProvider` while the backend client stays out of reach.
 * Whatever changes `authLoading` here must therefore come from the provider's own look at the
 * device storage, not from a restored session.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { act, renderHook, waitFor } from '@testing-library/react-native'
import { AuthProvider } from './AuthProvider'
import { useSession } from './session'
import { useAuth } from './useAuth'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
// The backend client never arrives, as on a dead network.
jest.mock('#/state/start', () => ({ startState: () => new Promise(() => {}) }))

// The store is a module-level singleton, so the visitor test would otherwise leave `authLoading`
// false for the next one.
beforeEach(() => useSession.setState({ authLoading: true }))

test('whoever never signed in here is a visitor at once', async () => {
  const { result } = renderHook(useAuth, { wrapper: AuthProvider })
  await waitFor(() => expect(result.current.authReady).toBe(true))
  expect(result.current).toMatchObject({ isAuthenticated: false, accessToken: null })
})

test('with a stored session, nothing is decided before it is read', async () => {
  // Nothing here removes this key again, so a test that needs empty storage has to run before this
  // one.
  await AsyncStorage.setItem('sb-project-auth-token', '{}')
  const { result } = renderHook(useAuth, { wrapper: AuthProvider })
  // An absence can't be waited for: 50 ms gives the storage check time to finish, so a wrong early
  // decision would show.
  await act(() => new Promise(resolve => setTimeout(resolve, 50)))
  expect(result.current.authLoading).toBe(true)
})

test('outside its provider there is no session', () => {
  jest.spyOn(console, 'error').mockImplementation(() => {})
  expect(() => renderHook(useAuth)).toThrow('useAuth must be used within AuthProvider')
  jest.restoreAllMocks()
})
