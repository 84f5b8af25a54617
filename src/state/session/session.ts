import type { Session } from '@supabase/supabase-js'
import { create } from 'zustand'
import { setPendingPasswordRecovery } from '#/lib/authSupport'
import { mayHaveSession } from '#/lib/mayHaveSession'

/**
 * Who is signed in. Kept apart from what signs them in (`signIn.ts`), so that the first page can ask without
 * waiting for the backend client to load.
 */
export interface AuthUser {
  id: string
  email: string
  fullName: string
  phoneNumber: string
  emailVerified: boolean
  acceptedLegalDocs: boolean
  completedOnboarding: boolean
  isPasswordRecovery: boolean
}

const nobody = {
  user: null as AuthUser | null,
  session: null as Session | null,
  /** False until the member's flags have been read. Until then `user` says only what the session knows. */
  profileHydrated: false,
  /** The member didn't sign out: their session was ended elsewhere, or ran out. */
  wasEnded: false,
}

export const useSession = create(() => ({
  ...nobody,
  /** True while the stored session is being restored and while a sign-out runs. */
  authLoading: mayHaveSession(),
  isPasswordRecovery: false,
}))

export const clearSession = (wasEnded = false) => useSession.setState({ ...nobody, wasEnded })

// Fields that were set while the member's flags were on their way are newer than the answer.
let setMeanwhile: Partial<AuthUser> = {}

export function updateUser(fields: Partial<AuthUser>) {
  setMeanwhile = { ...setMeanwhile, ...fields }
  useSession.setState(({ user }) => ({ user: user && { ...user, ...fields } }))
}

/** Before reading the member: the returned function holds what was read. */
export function expectUser() {
  setMeanwhile = {}
  return (user: AuthUser) =>
    useSession.setState({ user: { ...user, ...setMeanwhile }, profileHydrated: true })
}

/** Setting it to false also forgets the recovery link that led here. */
export function setPasswordRecovery(isPasswordRecovery: boolean) {
  if (!isPasswordRecovery) setPendingPasswordRecovery(false)
  useSession.setState({ isPasswordRecovery })
  updateUser({ isPasswordRecovery })
}
