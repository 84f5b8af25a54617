import { router } from 'expo-router'

export type AuthMode = 'signup' | 'signin'

let pressed: AuthMode | undefined

/** Opens the account screen with the form that was pressed. Its address says nothing of it. */
export function openAuth(mode: AuthMode) {
  pressed = mode
  router.push('/auth')
}

/** The form to open with. A screen can be drawn more than once before it stands, so this only looks. */
export const pressedMode = () => pressed

/** Once the screen stands: whoever comes another way finds the usual form. */
export const forgetPressedMode = () => {
  pressed = undefined
}
