/*
 * Runs useAcceptanceCheck against the real session and app stores, with the path, Supabase and the
 * acceptance lookup mocked. openApp fills both stores before the hook mounts; a test then changes
 * mockPath, renders again and counts the lookups or reads the stores.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native'
import { checkUserLegalAcceptances, type LegalDocument } from '#/lib/legalAcceptance'
import { AuthContext } from '#/state/session/AuthProvider'
import { type AuthUser, useSession } from '#/state/session/session'
import { useApp } from '#/state/store'
import { useAcceptanceCheck } from './useAcceptanceCheck'

/**
 * Read at each render, so a new value counts after the next rerender. Jest lets a hoisted mock
 * factory refer to an outer variable when its name starts with "mock".
 */
let mockPath = '/home'
jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
jest.mock('expo-router', () => ({ usePathname: () => mockPath }))
jest.mock('#/lib/supabase', () => ({ supabase: {} }))
jest.mock('#/lib/legalAcceptance')
const check = jest.mocked(checkUserLegalAcceptances)

const terms = { id: 'terms', version: '2.0.0' } as LegalDocument
/**
 * A new object per call, because the hook tells answers apart by identity.
 */
const missing = () => ({ hasAllRequired: false, missingDocuments: [terms], needsReAcceptance: [] })
const allClear = { hasAllRequired: true, missingDocuments: [], needsReAcceptance: [] }
/**
 * Waits 20 ms of real time, enough for a wrongly repeated lookup to show up in the count.
 */
const settle = () => act(() => new Promise(resolve => setTimeout(resolve, 20)))

const openApp = (acceptedLegalDocs: boolean) => {
  const user = { id: 'ada', emailVerified: true, acceptedLegalDocs } as AuthUser
  useSession.setState({ user, profileHydrated: true })
  useApp.setState({ legalAcceptanceStatus: missing() })
  return renderHook(() => useAcceptanceCheck(false), {
    wrapper: ({ children }) => <AuthContext value={true}>{children}</AuthContext>,
  })
}

test('looks again on each screen, but not because of its own answer', async () => {
  check.mockImplementation(async () => missing())
  const { rerender } = openApp(false)
  await settle()
  expect(check).toHaveBeenCalledTimes(1)

  mockPath = '/feed'
  rerender({})
  await settle()
  expect(check).toHaveBeenCalledTimes(2)

  // Legal pages are skipped, so the count stays at 2.
  mockPath = '/legal/terms'
  rerender({})
  await settle()
  expect(check).toHaveBeenCalledTimes(2)

  check.mockResolvedValue(allClear)
  mockPath = '/feed'
  rerender({})
  await waitFor(() => expect(useSession.getState().user?.acceptedLegalDocs).toBe(true))
})

test('what the session knows to be accepted is not asked for', async () => {
  openApp(true)
  await waitFor(() => expect(useApp.getState().legalAcceptanceStatus).toEqual(allClear))
})
