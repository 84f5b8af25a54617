import { startSession } from '#/state/session/signIn'
import { followSession } from './startUp'

/** Restores who was signed in and holds their state. Returns a function that ends it. */
export function startState() {
  const unfollow = followSession()
  const endSession = startSession()
  return () => {
    endSession()
    unfollow()
  }
}
