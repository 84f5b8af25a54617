/*
 * Runs the hook on fake timers and counts how often it asks the store for ads, in the foreground
 * and in the background.
 */
import { act, renderHook } from '@testing-library/react-native'
import { AppState } from 'react-native'
import { useApp } from '#/state/store'
import { useSmartAds } from './useSmartAds'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
// The screen always has focus here, so only the app's state makes a difference.
jest.mock('expo-router', () => ({ useIsFocused: () => true }))
jest.mock('#/lib/supabase', () => ({}))

test('ads are chosen anew only while the app can be seen', async () => {
  jest.useFakeTimers()
  const getSmartAds = jest.fn(async () => [])
  useApp.setState({ currentUser: { id: 'me' } as never, getSmartAds })
  await renderHook(() => useSmartAds('feed', 5))
  const chosen = async (state: 'active' | 'background') => {
    AppState.currentState = state
    // Forgets the choice made on mounting, so that only the timer's are counted: 60 seconds hold
    // two rounds of 30.
    getSmartAds.mockClear()
    await act(() => jest.advanceTimersByTime(60_000))
    return getSmartAds.mock.calls.length
  }
  expect(await chosen('active')).toBe(2)
  expect(await chosen('background')).toBe(0)
  jest.useRealTimers()
})
