/*
 * Drives `startSession` and `refreshSession` against a fake auth client, with fake timers so that
 * retries and time limits can be stepped through exactly. Each test sets what `getSession` or
 * `refreshSession` answers, sends client events through `tell` where needed, and then reads the
 * outcome from the session store and from the telemetry collected in `events`. Store, storage and
 * telemetry sink are shared by the tests, so the hooks put back the state that a restore starts
 * from.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import type { AuthChangeEvent, Session } from '@supabase/supabase-js'
import { setAuthTelemetrySink } from '#/lib/authSupport'
import { expectToken, supabase } from '#/lib/supabase'
import { clearSession, updateUser, useSession } from './session'
import { refreshSession, startSession } from './signIn'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
// Every query step returns the same object, and `throwOnError` ends the chain with no row. A
// successful read of the member therefore yields no account fields, an unverified profile and
// unfinished onboarding.
jest.mock('#/lib/supabase', () => {
  const none = Promise.resolve({ data: null })
  const query = { select: () => query, eq: () => query, maybeSingle: () => query, throwOnError: () => none }
  return {
    expectToken: jest.fn(),
    supabase: {
      from: () => query,
      auth: { getSession: jest.fn(), refreshSession: jest.fn(), onAuthStateChange: jest.fn() },
    },
  }
})
jest.mock('#/lib/legalAcceptance', () => ({
  checkUserLegalAcceptances: async () => ({ hasAllRequired: true }),
}))

const auth = jest.mocked(supabase.auth)
const session = {
  access_token: 'a',
  refresh_token: 'r',
  user: { id: '1', email: 'ana@example.com', email_confirmed_at: 'now', user_metadata: { full_name: 'Ana' } },
} as unknown as Session
const answer = (held: Session | null, message?: string) =>
  ({ data: { session: held }, error: message ? new Error(message) : null }) as never

/**
 * Holds the listener that `startSession` registers, so it can be called only after that.
 */
let tell: (event: AuthChangeEvent, session: Session | null) => void
let stop = () => {}
const events: [string, object][] = []

beforeEach(() => {
  jest.useFakeTimers()
  jest.spyOn(console, 'error').mockImplementation(() => {})
  jest.spyOn(console, 'warn').mockImplementation(() => {})
  events.length = 0
  // The timestamp differs from run to run and is left out, so events can be compared whole.
  setAuthTelemetrySink((event, { ts, ...payload }) => events.push([event, payload]))
  // The reset also drops unused one-time answers and the call count, which the test of a cancelled
  // read relies on.
  auth.getSession.mockReset().mockResolvedValue(answer(session))
  auth.onAuthStateChange.mockImplementation(((listener: typeof tell) => {
    tell = listener
    return { data: { subscription: { unsubscribe: () => {} } } }
  }) as never)
  clearSession()
  // `clearSession` leaves `authLoading` alone, so it is set back separately.
  useSession.setState({ authLoading: true })
})

afterEach(() => {
  stop()
  jest.useRealTimers()
  jest.restoreAllMocks()
})

test('a stored session is read up to three times', async () => {
  auth.getSession
    .mockResolvedValueOnce(answer(null, 'network'))
    .mockResolvedValueOnce(answer(null, 'network'))
  stop = startSession()
  // The pauses grow with the attempt: 350 ms after the first read and 700 ms after the second, so
  // the third starts at 1050 ms.
  await jest.advanceTimersByTimeAsync(1049)
  expect(useSession.getState()).toMatchObject({ authLoading: true, user: null })
  await jest.advanceTimersByTimeAsync(1)
  expect(useSession.getState()).toMatchObject({ authLoading: false, user: { fullName: 'Ana' } })
  expect(events).toContainEqual(['restore_complete', { hasSession: true }])
})

test('a cancelled read ends the attempts', async () => {
  // The message matches `isCancelled` through "signal", so `readSession` returns it without
  // another attempt. Nothing is stored on the device either, which leaves no session to fall back
  // on.
  auth.getSession.mockResolvedValue(answer(null, 'Signal lost'))
  stop = startSession()
  await jest.advanceTimersByTimeAsync(5000)
  expect(auth.getSession).toHaveBeenCalledTimes(1)
  expect(events).toEqual([['restore_get_session_error', { code: 'aborted' }]])
  expect(useSession.getState()).toMatchObject({ authLoading: false, session: null })
})

test('nobody waits longer than 25 seconds, and a late session still counts', async () => {
  // The answer comes 5 seconds after the guard has ended the loading state. The guard doesn't
  // cancel the read, so its session is still held at 30 seconds.
  auth.getSession.mockReturnValue(new Promise(resolve => setTimeout(resolve, 30_000, answer(session))))
  stop = startSession()
  await jest.advanceTimersByTimeAsync(25_000)
  expect(useSession.getState()).toMatchObject({ authLoading: false, user: null })
  await jest.advanceTimersByTimeAsync(5000)
  expect(useSession.getState().user?.id).toBe('1')
})

test.each([
  ['fails', () => Promise.resolve(answer(null, 'Failed to fetch'))],
  ['takes its time', () => new Promise<never>(() => {})],
])('whoever was signed in stays so while renewing their session %s', async (_, renew) => {
  await AsyncStorage.setItem('sb-project-auth-token', JSON.stringify(session))
  // The two cases reach the stored session by different ways. Failing reads use up their three
  // attempts by 1050 ms and then fall back on it; a read that never answers is overtaken by the
  // 2000 ms patience timer.
  auth.getSession.mockImplementation(renew)
  // Only the first read of the flags fails. It is retried 1000 ms later, at 2050 ms or 3000 ms
  // depending on the case, so both are still unhydrated at 2000 ms and done at 3000 ms.
  jest.mocked(expectToken).mockRejectedValueOnce(new Error('Failed to fetch'))
  stop = startSession()
  await jest.advanceTimersByTimeAsync(2000)
  expect(useSession.getState()).toMatchObject({
    authLoading: false,
    user: { id: '1' },
    profileHydrated: false,
  })
  expect(events).toContainEqual(['hydrate_failed_after_restore', { code: 'network' }])
  await jest.advanceTimersByTimeAsync(1000)
  expect(useSession.getState().profileHydrated).toBe(true)
  await AsyncStorage.clear()
})

test('a restore that breaks leaves a visitor, and is told', async () => {
  // A rejection, unlike a returned error, is neither retried nor followed by a look at the stored
  // session.
  auth.getSession.mockRejectedValue(new Error('The store is damaged'))
  stop = startSession()
  await jest.advanceTimersByTimeAsync(0)
  expect(useSession.getState()).toMatchObject({ authLoading: false, user: null })
  expect(events).toEqual([['restore_throw', { code: 'unknown' }]])
})

test('what is set while the flags are on their way is newer than the answer', async () => {
  stop = startSession()
  await jest.advanceTimersByTimeAsync(0)
  // The new refresh token matters: with the old one `holdSession` would take the session as known
  // and start no new read. `hydrate` calls `expectUser` before it first waits, so the update below
  // counts as made meanwhile and outlives the answer, which says false.
  tell('TOKEN_REFRESHED', { ...session, refresh_token: 'r2' })
  updateUser({ completedOnboarding: true })
  await jest.advanceTimersByTimeAsync(0)
  expect(useSession.getState()).toMatchObject({
    profileHydrated: true,
    user: { completedOnboarding: true, emailVerified: false, acceptedLegalDocs: true },
  })
})

test('a session that is gone leaves nobody signed in', async () => {
  stop = startSession()
  await jest.advanceTimersByTimeAsync(0)
  // The session is already held, but the changed recovery flag keeps `holdSession` from skipping
  // it.
  tell('PASSWORD_RECOVERY', session)
  expect(useSession.getState().user?.isPasswordRecovery).toBe(true)
  tell('TOKEN_REFRESHED', null)
  expect(useSession.getState()).toMatchObject({ user: null, session: null, profileHydrated: false })
  expect(events).toContainEqual(['auth_cleared', { reason: 'token_refresh_no_session' }])
  // Nothing is asked of the backend then.
  await refreshSession()
  expect(auth.refreshSession).not.toHaveBeenCalled()
})

test.each([
  ['Invalid Refresh Token: Refresh Token Not Found', null, 'refresh_cleared'],
  ['Network request failed', session, 'refresh_transient'],
  ['aborted', session, undefined],
])('a refresh that fails with "%s"', async (message, held, event) => {
  stop = startSession()
  await jest.advanceTimersByTimeAsync(0)
  // Drops the events of the restore, so that the first entry is what the refresh itself logged, or
  // undefined for a cancelled one, which logs nothing.
  events.length = 0
  auth.refreshSession.mockResolvedValue(answer(null, message))
  await refreshSession()
  expect(useSession.getState().session).toBe(held)
  expect(events[0]?.[0]).toBe(event)
})
