/*
 * Holds the form for a new password: both entries, whether a request is running, and the dialog to
 * show. Submitting checks the entries, sends the change, waits for its answer or the time limit,
 * and turns the outcome into a message. Success also ends the recovery state, and closing that
 * message leads to the sign-in form.
 */
import { router } from 'expo-router'
import { useRef, useState } from 'react'
import { resetPasswordWithToken, type TokenResult } from '#/lib/authApi'
import { setPasswordRecovery } from '#/state/session/session'
import { useAuth } from '#/state/session/useAuth'
import type { Message } from './useAccountForm'

const SHORTEST = 6
const RECOMMENDED = 8
/**
 * Half a minute, after which the form is usable again even though the request itself isn't
 * cancelled.
 */
const LIMIT_MS = 30_000

type Outcome = TokenResult | 'timeout'

/**
 * The flag is set when the request failed or took too long, not when the entries themselves were
 * refused.
 */
interface Shown extends Message {
  canRetry?: boolean
}

/**
 * Gives the first problem only, so the order decides what is told: "abc" with "xyz" is called too
 * short, "abcdef" with "abcdeg" a mismatch.
 */
function problemOf(password: string, confirmation: string): [title: string, text: string] | null {
  if (!password || !confirmation) return ['Missing fields', 'Please fill in both password fields.']
  if (password.length < SHORTEST) {
    return [
      'Password too short',
      `Password must be at least ${SHORTEST} characters. We recommend ${RECOMMENDED} or more for security.`,
    ]
  }
  if (password !== confirmation) {
    return ["Passwords don't match", 'New password and confirm password must match.']
  }
  return null
}

/** Sets a new password with a mailed token or, without one, through the session that a recovery link opened. */
export function useNewPassword(token: string | null) {
  const { user, accessToken, updatePassword } = useAuth()
  const [password, setPassword] = useState('')
  const [confirmation, setConfirmation] = useState('')
  const [busy, setBusy] = useState(false)
  const [message, setMessage] = useState<Shown | null>(null)

  const change = async (): Promise<TokenResult> => {
    try {
      // The await keeps a rejection inside this try; returned bare, the promise would pass the
      // catch by.
      if (token) return await resetPasswordWithToken(token, password, accessToken)
      await updatePassword(password)
      return { ok: true }
    } catch (error) {
      const { message: reason } = error as Error
      return { ok: false, error: reason || 'Please try again or request a new reset link.' }
    }
  }

  // A token works once. When an answer comes only after a second attempt has begun, it tells how that one ends.
  const settle = useRef<(outcome: Outcome) => void>(undefined)
  const send = () =>
    new Promise<Outcome>(resolve => {
      settle.current = resolve
      // Whichever comes first settles the promise. The timer isn't cleared, as resolving a second
      // time does nothing.
      setTimeout(resolve, LIMIT_MS, 'timeout')
      // Looks up `settle` when the answer arrives, not when the request starts. If the first
      // attempt gives up after 30 seconds, a second starts at 40 and the first answer comes at 45,
      // that answer ends the second attempt.
      void change().then(answer => settle.current?.(answer))
    })

  const submit = async () => {
    if (busy) return
    const problem = problemOf(password, confirmation)
    if (problem) return setMessage({ variant: 'error', title: problem[0], message: problem[1] })

    setBusy(true)
    setMessage(null)
    const outcome = await send()
    setBusy(false)
    if (outcome === 'timeout') {
      return setMessage({
        variant: 'error',
        title: 'Request timed out',
        message:
          'The request took too long. Check your connection and try again, or request a new reset link from the sign-in screen.',
        canRetry: true,
      })
    }
    if (!outcome.ok) {
      return setMessage({
        variant: 'error',
        title: "Couldn't update password",
        message: outcome.error || 'Link may have expired. Request a new reset from the sign-in screen.',
        canRetry: true,
      })
    }
    // Reached on success alone, so after a failure or a timeout the recovery state is left as it
    // was.
    setPasswordRecovery(false)
    setMessage({
      variant: 'success',
      title: 'Password updated',
      message: user
        ? 'Your password has been updated.'
        : 'Your password has been updated. Please sign in with your new password.',
      onCloseExtra: () => router.replace('/auth?mode=signin'),
    })
  }

  return {
    password,
    setPassword,
    confirmation,
    setConfirmation,
    busy,
    submit,
    message,
    // `message` is still the one from this render after the state is cleared, so its follow-up can
    // run.
    closeMessage: () => {
      setMessage(null)
      message?.onCloseExtra?.()
    },
  }
}
