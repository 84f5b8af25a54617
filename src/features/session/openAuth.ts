import { router } from 'expo-router'

export type AuthMode = 'signup' | 'signin'

let pressed: AuthMode | undefined

/** Opens the account screen with the form that was pressed. Its address says nothing of it. */
export function openAuth(mode: AuthMode) {
  pressed = mode
  router.push('/auth')
}

/** The form to open with, for the screen that opens now. */
export function takePressedMode() {
  const mode = pressed
  pressed = undefined
  return mode
}
