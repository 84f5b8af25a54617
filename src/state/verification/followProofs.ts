import { AppState } from 'react-native'
import { whenMemberLeaves } from '#/state/session/account'
import { useSession } from '#/state/session/session'
import { useApp } from '#/state/store'
import { refreshProofs } from './refreshProofs'

/** Of the notice that staff have decided about an identity document. */
export const decisionTypes = ['verification_attempt']

/**
 * Members prove themselves outside the app: they open a mailed link, or staff approve a document. Reads their proofs
 * again at each sign of that, and whenever they come back to the app, since the notice can be switched off.
 */
export function followProofs() {
  const stops = [
    useSession.subscribe(({ user }, before) => {
      if (user?.emailVerified && !before.user?.emailVerified) void refreshProofs()
    }),
    useApp.subscribe(({ notifications }, before) => {
      if (notifications === before.notifications) return
      const newest = notifications.find(({ type }) => decisionTypes.includes(type))
      if (newest && !before.notifications.some(({ id }) => id === newest.id)) void refreshProofs()
    }),
  ]
  const subscription = AppState.addEventListener('change', state => {
    if (state === 'active') void refreshProofs()
  })
  whenMemberLeaves(() => {
    for (const stop of stops) stop()
    subscription.remove()
  })
}
