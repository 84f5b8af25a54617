import { AppState } from 'react-native'
import { attempt } from '#/lib/attempt'
import { recordSignIn } from '#/lib/signIns'
import { whenMemberLeaves } from './account'
import { useSession } from './session'

/**
 * Keeps the record of this sign-in true: at the start, with every new access token and whenever the member comes
 * back to the app. That is also when a device notices that its sign-in was ended from another one.
 */
export function keepSignInRecorded() {
  const record = () => attempt('Failed to record this sign-in:', null, recordSignIn)

  void record()
  const unsubscribe = useSession.subscribe(({ session }, before) => {
    if (session && session.access_token !== before.session?.access_token) void record()
  })
  const subscription = AppState.addEventListener('change', state => {
    if (state === 'active') void record()
  })
  whenMemberLeaves(() => {
    unsubscribe()
    subscription.remove()
  })
}
