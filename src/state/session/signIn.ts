import AsyncStorage from '@react-native-async-storage/async-storage'
import type { AuthChangeEvent, Session } from '@supabase/supabase-js'
import { requestPasswordReset } from '#/lib/authApi'
import { errorToAuthCode, hasPendingPasswordRecovery, logAuthEvent } from '#/lib/authSupport'
import { updatePasswordViaApi } from '#/lib/passwordApi'
import { expectNoCode } from '#/lib/secondFactor'
import { isSessionKey } from '#/lib/sessionKey'
import { expectToken, supabase } from '#/lib/supabase'
import { pause } from '#/lib/timing'
import { readAcceptances, readAccount, readIsOnboarded } from './memberReads'
import { type AuthUser, clearSession, expectUser, setPasswordRecovery, useSession } from './session'

const RESTORE_LIMIT_MS = 25_000
/** After it, whoever was signed in sees that there is no connection, rather than nothing. */
const RENEWAL_PATIENCE_MS = 2000
const SESSION_READS = 3
const SESSION_READ_PAUSE_MS = 350
const PASSWORD_LIMIT_MS = 25_000
const FIRST_RETRY_MS = 1000
const LONGEST_RETRY_MS = 30_000
const ENDED_SESSION = /invalid refresh token|refresh token not found|jwt expired|session not found/i

const messageOf = (error: unknown) => (error as Error | null)?.message ?? String(error)
const isCancelled = (error: unknown) => /aborted|signal/i.test(messageOf(error))

// The member behind the session

function provisionalUser({ user }: Session, isPasswordRecovery: boolean): AuthUser {
  return {
    id: user.id,
    email: user.email ?? '',
    fullName: user.user_metadata.full_name ?? '',
    phoneNumber: user.user_metadata.phone_number ?? '',
    emailVerified: Boolean(user.email_confirmed_at),
    acceptedLegalDocs: false,
    completedOnboarding: false,
    isPasswordRecovery,
  }
}

async function readUser(session: Session, isPasswordRecovery: boolean): Promise<AuthUser> {
  const { id } = session.user
  await expectToken()
  const [profile, account, legal, isOnboarded] = await Promise.all([
    supabase.from('profiles').select('is_verified').eq('id', id).maybeSingle().throwOnError(),
    readAccount(id),
    readAcceptances(id),
    readIsOnboarded(id),
  ])
  const provisional = provisionalUser(session, isPasswordRecovery)
  return {
    ...provisional,
    ...(account && {
      email: account.email ?? '',
      fullName: account.full_name ?? '',
      phoneNumber: account.phone_number ?? '',
    }),
    emailVerified: profile.data?.is_verified ?? false,
    acceptedLegalDocs: legal.hasAllRequired,
    completedOnboarding: isOnboarded,
  }
}

let retry: ReturnType<typeof setTimeout> | undefined

/** What telemetry calls a failed first read of the member, by what brought the session. */
type FailedRead = 'hydrate_failed_after_restore' | 'hydrate_failed_listener' | 'hydrate_failed_after_sign_in'

/**
 * Reads the member's flags. A failed read is not an answer: the session stays, and the read is tried again for as
 * long as it is the held one. Waits for the first attempt only.
 */
async function hydrate(session: Session, failedRead?: FailedRead, retryMs = FIRST_RETRY_MS) {
  clearTimeout(retry)
  const isHeld = () => useSession.getState().session === session
  const holdUser = expectUser()
  try {
    const user = await readUser(session, useSession.getState().isPasswordRecovery)
    if (isHeld()) holdUser(user)
  } catch (error) {
    if (!isHeld()) return
    if (!isCancelled(error)) console.error('AuthContext hydrate error:', messageOf(error))
    const code = errorToAuthCode(error)
    logAuthEvent('hydrate_failed_kept_session', { code })
    if (failedRead && !isCancelled(error)) logAuthEvent(failedRead, { code })
    clearTimeout(retry)
    retry = setTimeout(hydrate, retryMs, session, undefined, Math.min(retryMs * 2, LONGEST_RETRY_MS))
  }
}

let hydration: Promise<void> = Promise.resolve()

/** One session arrives by several ways at once: as an event, and as the answer to what caused it. */
function holdSession(session: Session, isPasswordRecovery: boolean, failedRead?: FailedRead) {
  const held = useSession.getState()
  // Two access tokens of the same second can be alike.
  const isKnown = held.session?.refresh_token === session.refresh_token
  if (isKnown && held.isPasswordRecovery === isPasswordRecovery) return hydration

  // A renewed session doesn't make its member unknown again.
  const sameUser = held.profileHydrated && held.user?.id === session.user.id ? held.user : null
  useSession.setState({
    session,
    isPasswordRecovery,
    user: sameUser ? { ...sameUser, isPasswordRecovery } : provisionalUser(session, isPasswordRecovery),
    profileHydrated: Boolean(sameUser),
  })
  hydration = hydrate(session, failedRead)
  return hydration
}

// Restoring and following the session

/** The client renews a session that ran out before it gives it. */
async function readSession(attempt = 1): ReturnType<typeof supabase.auth.getSession> {
  const answer = await supabase.auth.getSession()
  if (!answer.error || isCancelled(answer.error) || attempt === SESSION_READS) return answer
  await pause(SESSION_READ_PAUSE_MS * attempt)
  return readSession(attempt + 1)
}

/**
 * Holds the session as it lies on the device, whether or not it can be renewed now. The client removes one that has
 * really ended. False when there is none.
 */
async function holdStoredSession() {
  const key = (await AsyncStorage.getAllKeys()).find(isSessionKey)
  const stored: Session | null = JSON.parse((key && (await AsyncStorage.getItem(key))) || 'null')
  if (!stored?.user || !stored.refresh_token) return false
  if (!useSession.getState().session) {
    void holdSession(stored, hasPendingPasswordRecovery(), 'hydrate_failed_after_restore')
  }
  useSession.setState({ authLoading: false })
  return true
}

async function restoreSession() {
  const guard = setTimeout(() => {
    logAuthEvent('restore_hang_timeout', { ms: RESTORE_LIMIT_MS })
    useSession.setState({ authLoading: false })
  }, RESTORE_LIMIT_MS)
  const patience = setTimeout(() => holdStoredSession().catch(() => {}), RENEWAL_PATIENCE_MS)
  try {
    const { data, error } = await readSession()
    if (error) {
      console.error('Session restore error:', messageOf(error))
      logAuthEvent('restore_get_session_error', { code: errorToAuthCode(error) })
      if (!(await holdStoredSession())) clearSession(useSession.getState().wasEnded)
      return
    }
    logAuthEvent('restore_complete', { hasSession: Boolean(data.session) })
    if (data.session) {
      void holdSession(data.session, hasPendingPasswordRecovery(), 'hydrate_failed_after_restore')
    } else clearSession()
  } catch (error) {
    if (isCancelled(error)) return
    console.error('restoreSession error:', messageOf(error))
    logAuthEvent('restore_throw', { code: errorToAuthCode(error) })
    clearSession()
  } finally {
    clearTimeout(patience)
    clearTimeout(guard)
    useSession.setState({ authLoading: false })
  }
}

/** Must not wait for the client: it holds its own lock while it tells of an event. */
function followEvent(event: AuthChangeEvent, session: Session | null) {
  // The restore reads the same session, and reports its failures.
  if (event === 'INITIAL_SESSION') return

  if (event === 'SIGNED_OUT' || (event === 'TOKEN_REFRESHED' && !session)) {
    const reason = event === 'SIGNED_OUT' ? 'signed_out' : 'token_refresh_no_session'
    logAuthEvent('auth_cleared', { reason })
    // A member who signs out waits for it.
    const { session: held, authLoading, wasEnded } = useSession.getState()
    useSession.setState({ isPasswordRecovery: false })
    clearSession(held ? !authLoading : wasEnded)
    return
  }
  logAuthEvent('auth_state_change', { event, hasSession: Boolean(session) })
  const isPasswordRecovery = event === 'PASSWORD_RECOVERY' || hasPendingPasswordRecovery()
  if (session) void holdSession(session, isPasswordRecovery, 'hydrate_failed_listener')
}

/** Restores the stored session and follows it until the returned function is called. */
export function startSession() {
  const { data } = supabase.auth.onAuthStateChange(followEvent)
  void restoreSession()
  return () => {
    clearTimeout(retry)
    data.subscription.unsubscribe()
  }
}

// What a member can do with it

/** Completes as soon as the session is held; the member's flags follow. */
export async function signIn(email: string, password: string) {
  const { data, error } = await supabase.auth.signInWithPassword({ email, password })
  if (error) throw error
  void holdSession(data.session, useSession.getState().isPasswordRecovery, 'hydrate_failed_after_sign_in')
  logAuthEvent('sign_in_ok')
}

/** False for a wrong code. Throws the backend's reason when it takes none now. */
export async function enterTwoFactorCode(code: string): Promise<boolean> {
  const { data, error } = await supabase.rpc('verify_two_factor', { code })
  if (error) throw error
  if (data) {
    expectNoCode()
    void refreshSession()
  }
  return data
}

export async function signUp(fullName: string, email: string, phoneNumber: string, password: string) {
  const { data, error } = await supabase.auth.signUp({
    email,
    password,
    options: { data: { full_name: fullName, phone_number: phoneNumber } },
  })
  if (error) throw error
  if (!data.session) return clearSession()
  await holdSession(data.session, useSession.getState().isPasswordRecovery)
  logAuthEvent('sign_up_ok', { hasSession: true })
}

/** On this device only; the member's other devices stay signed in. Never fails towards its caller. */
export async function signOut() {
  logAuthEvent('sign_out')
  useSession.setState({ authLoading: true })
  try {
    const { error } = await supabase.auth.signOut({ scope: 'local' })
    if (error) throw error
    setPasswordRecovery(false)
  } catch (error) {
    console.error('SignOut error:', messageOf(error))
  }
  clearSession()
  useSession.setState({ authLoading: false })
}

export async function resetPassword(email: string) {
  const { success, message } = await requestPasswordReset(email)
  if (!success) throw new Error(message || 'Failed to send reset email')
}

export async function updatePassword(newPassword: string) {
  const { data } = await supabase.auth.getSession()
  if (!data.session?.access_token) {
    throw new Error('No session. This reset link may have expired. Please request a new password reset.')
  }
  await updatePasswordViaApi(data.session.access_token, newPassword, { timeoutMs: PASSWORD_LIMIT_MS })
  setPasswordRecovery(false)
}

/** Renews the session and reads the member's flags again. Only a session that has really ended is given up. */
export async function refreshSession() {
  if (!useSession.getState().session?.refresh_token) return
  try {
    const { data, error } = await supabase.auth.refreshSession()
    if (error) throw error
    if (!data.session) return
    await holdSession(data.session, useSession.getState().isPasswordRecovery)
    logAuthEvent('refresh_ok')
  } catch (error) {
    if (isCancelled(error)) return
    if (ENDED_SESSION.test(messageOf(error))) {
      console.error('Token refresh failed (invalid session):', messageOf(error))
      logAuthEvent('refresh_cleared', { reason: 'invalid_or_expired' })
      clearSession(true)
    } else {
      console.warn('Token refresh failed (transient), keeping session:', messageOf(error))
      logAuthEvent('refresh_transient', { code: errorToAuthCode(error) })
    }
  }
}
