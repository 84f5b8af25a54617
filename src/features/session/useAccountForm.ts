import { useEffect, useState } from 'react'
import { useAuth } from '#/state/session/useAuth'
import { signInFailure } from './signInFailure'

const nothingTyped = { fullName: '', email: '', phoneNumber: '', password: '' }

export interface Message {
  variant: 'success' | 'error' | 'info'
  title: string
  message: string
  onCloseExtra?: () => void
}

/** What signing up, signing in and asking for a new password share: what was typed, one action at a time, one dialog. */
export function useAccountForm() {
  const { isAuthenticated } = useAuth()
  const [values, setValues] = useState(nothingTyped)
  const [busy, setBusy] = useState(false)
  const [message, setMessage] = useState<Message | null>(null)

  // A sign-in that took too long may succeed after all.
  useEffect(() => {
    if (isAuthenticated) setMessage(null)
  }, [isAuthenticated])

  const fail = (title: string, text: string) => setMessage({ variant: 'error', title, message: text })

  return {
    values,
    message,
    tell: setMessage,
    fail,
    failWith: (error: unknown) => {
      console.warn('Auth error:', (error as Error | null)?.message)
      const failure = signInFailure(error)
      fail(failure.title, failure.message)
    },
    closeMessage: () => {
      setMessage(null)
      message?.onCloseExtra?.()
    },
    /** Ties a field to what is typed in it. */
    typed: (name: keyof typeof nothingTyped) => ({
      value: values[name],
      onChangeText: (text: string) => setValues(before => ({ ...before, [name]: text })),
    }),
    run: async (action: () => Promise<unknown>) => {
      if (busy) return
      setBusy(true)
      setMessage(null)
      await action()
      setBusy(false)
    },
    // Whoever is in is about to be led on.
    working: busy || isAuthenticated,
  }
}

export type AccountForm = ReturnType<typeof useAccountForm>
