import AsyncStorage from '@react-native-async-storage/async-storage'
import { createContext, type PropsWithChildren, useEffect } from 'react'
import { isSessionKey } from '#/lib/sessionKey'
import { useSession } from './session'

export const AuthContext = createContext(false)

const hasStoredSession = async () => (await AsyncStorage.getAllKeys()).some(isSessionKey)

/**
 * Restores who was signed in, and from then on holds their session and their state. Whoever never signed in here is
 * a visitor at once: the backend client arrives behind the first page.
 */
async function start() {
  if (!(await hasStoredSession())) useSession.setState({ authLoading: false })
  const { startState } = await import('#/state/start')
  return startState()
}

export function AuthProvider({ children }: PropsWithChildren) {
  useEffect(() => {
    const started = start()
    started.catch(error => {
      console.error('The session could not be restored:', error)
      useSession.setState({ authLoading: false })
    })
    return () => {
      started.then(stop => stop()).catch(() => {})
    }
  }, [])

  return <AuthContext value={true}>{children}</AuthContext>
}
