import { use } from 'react'
import { AuthContext } from './AuthProvider'
import { setPasswordRecovery, updateUser, useSession } from './session'

// The backend client weighs more than the first page; it is here by the time somebody has typed a password.
const client = () => import('./signIn')

const actions = {
  signIn: async (email: string, password: string) => (await client()).signIn(email, password),
  signUp: async (fullName: string, email: string, phoneNumber: string, password: string) =>
    (await client()).signUp(fullName, email, phoneNumber, password),
  signOut: async () => (await client()).signOut(),
  resetPassword: async (email: string) => (await client()).resetPassword(email),
  updatePassword: async (newPassword: string) => (await client()).updatePassword(newPassword),
  refreshSession: async () => (await client()).refreshSession(),
  updateUser,
  setPasswordRecovery,
}

/** Who is signed in, and what they can do with their session. */
export function useAuth() {
  if (!use(AuthContext)) throw new Error('useAuth must be used within AuthProvider')
  const { user, session, profileHydrated, wasEnded, authLoading } = useSession()
  return {
    user,
    session,
    accessToken: session?.access_token ?? null,
    refreshToken: session?.refresh_token ?? null,
    isAuthenticated: Boolean(user),
    profileHydrated,
    wasEnded,
    authLoading,
    authReady: !authLoading,
    ...actions,
  }
}
