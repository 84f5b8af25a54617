import { isSessionKey } from './sessionKey'

/** Whether somebody may be signed in here. */
export function mayHaveSession() {
  try {
    return Object.keys(localStorage).some(isSessionKey)
  } catch {
    // Where nothing may be stored, nobody stays signed in.
    return false
  }
}
