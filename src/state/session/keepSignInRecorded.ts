import { AppState } from 'react-native'
import { attempt } from '#/lib/attempt'
import { recordSignIn } from '#/lib/signIns'
import { useApp } from '#/state/store'
import { whenMemberLeaves } from './account'
import { useSession } from './session'

/**
 * Keeps the record of this sign-in true: at the start, with every new access token and whenever the member comes
 * back to the app. A sign-in that was ended from another device ends here too.
 */
export function keepSignInRecorded() {
  const record = () =>
    attempt('Failed to record this sign-in:', undefined, async () => {
      const signIn = await recordSignIn()
      if (signIn?.isActive === false) await useApp.getState().logout()
    })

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
