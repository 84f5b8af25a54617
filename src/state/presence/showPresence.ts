import { AppState } from 'react-native'
import { whenMemberLeaves } from '#/state/session/account'
import { useApp } from '#/state/store'

const HEARTBEAT_MS = 30_000

/** Shows the member as online while the app is in front and as away while it isn't, until they leave. */
export function showPresence() {
  const { updateUserStatus, stayOnline } = useApp.getState()
  let heartbeat: ReturnType<typeof setInterval> | undefined
  let lastWrite: Promise<unknown> | undefined

  const follow = (state: string) => {
    clearInterval(heartbeat)
    const isAway = state === 'background' || state === 'inactive'
    lastWrite = updateUserStatus(isAway ? 'away' : 'online')
    if (!isAway)
      heartbeat = setInterval(() => {
        lastWrite = stayOnline()
      }, HEARTBEAT_MS)
  }

  follow(AppState.currentState)
  const subscription = AppState.addEventListener('change', follow)
  whenMemberLeaves(() => {
    clearInterval(heartbeat)
    subscription.remove()
    // Must not arrive after the word that the member went offline.
    return lastWrite
  })
}
