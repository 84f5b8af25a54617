/*
 * Changes a password with one direct request to the auth endpoint, and turns whatever goes wrong
 * into an error that the caller can tell apart or show. A timer aborts the request at the limit; a
 * cancelled request is then sorted into timeout or abort by the time that has passed. Other
 * network errors pass through unchanged, while refusals by the server become plain errors with a
 * readable message.
 */
import { getSupabaseAuthConfig } from './supabase'

/** How much earlier than its limit a cancelled request still counts as timed out. */
const TIMER_TOLERANCE_MS = 500
const EXPIRED = 'This reset link has expired. Please request a new password reset.'

export class UpdatePasswordTimeoutError extends Error {
  override name = 'UpdatePasswordTimeoutError'
  constructor() {
    super('UPDATE_PASSWORD_TIMEOUT')
  }
}

export class UpdatePasswordAbortedError extends Error {
  override name = 'UpdatePasswordAbortedError'
  constructor() {
    super('Request was cancelled.')
  }
}

/**
 * The fields are unknown because the parsed body isn't checked; what is picked from it must be
 * tested for being a string before it is shown.
 */
interface Refusal {
  msg?: unknown
  message?: unknown
  error_description?: unknown
}

/** Sets the account's password past the client, whose own call has no time limit. */
export async function updatePasswordViaApi(
  accessToken: string,
  password: string,
  { timeoutMs = 25_000 } = {},
) {
  const { url, anonKey } = getSupabaseAuthConfig()
  const cancel = new AbortController()
  const start = Date.now()
  const timer = setTimeout(() => cancel.abort(), timeoutMs)

  let answer: Response
  try {
    answer = await fetch(`${url.replace(/\/$/, '')}/auth/v1/user`, {
      method: 'PUT',
      headers: {
        'Content-Type': 'application/json',
        Authorization: `Bearer ${accessToken}`,
        apikey: anonKey,
      },
      body: JSON.stringify({ password }),
      signal: cancel.signal,
    })
  } catch (error) {
    // Each platform names the error of a cancelled request otherwise.
    const isCancelled = cancel.signal.aborted || (error as Error | undefined)?.name === 'AbortError'
    if (!isCancelled) throw error
    // With the default limit, a request cancelled after 24,600 ms ran out of time, and one
    // cancelled after 3,000 ms was aborted.
    const ranOut = Date.now() - start >= timeoutMs - TIMER_TOLERANCE_MS
    throw ranOut ? new UpdatePasswordTimeoutError() : new UpdatePasswordAbortedError()
  } finally {
    clearTimeout(timer)
  }
  if (answer.ok) return

  // A body that isn't JSON, or is JSON's null, becomes an empty object, so the message falls back
  // to the status.
  const body: Refusal = (await answer.json().catch(() => null)) ?? {}
  const message = body.msg ?? body.message ?? body.error_description ?? `Request failed (${answer.status})`
  const isExpired =
    [401, 410].includes(answer.status) || (typeof message === 'string' && /expired/i.test(message))
  if (isExpired) throw new Error(EXPIRED)
  throw new Error(typeof message === 'string' ? message : 'Failed to update password.')
}
