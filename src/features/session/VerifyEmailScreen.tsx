import { useLocalSearchParams } from 'expo-router'
import { ConfirmByLink } from './ConfirmByLink'
import { mailedToken } from './mailedToken'
import { WaitForConfirmation } from './WaitForConfirmation'

/** Where a new member's address is confirmed: by the link in the mail, or while waiting for it to be opened. */
export function VerifyEmailScreen() {
  const token = mailedToken(useLocalSearchParams<{ token?: string }>().token)
  return token ? <ConfirmByLink token={token} /> : <WaitForConfirmation />
}
