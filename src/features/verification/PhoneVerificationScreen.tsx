/*
 * Sets up the shared code check for phone numbers: the texts, keyboard hints, the member's present
 * number and a check of what was typed.
 */
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { useApp } from '#/state/store'
import { CodeVerification } from './CodeVerification'

/**
 * Returns the message to show, or undefined when the number may be used.
 */
function problemWith(phone: string) {
  if (!phone.trim()) return 'Please enter a phone number'
  // A number that cannot be normalized becomes an empty string and fails too. The pattern looks
  // only at the start, a plus and a digit from 1 to 9, so "+0" is turned down.
  if (!/^\+[1-9]/.test(normalizePhoneNumber(phone) ?? '')) {
    return 'Please enter a valid phone number with country code (e.g., +1234567890)'
  }
}

export function PhoneVerificationScreen() {
  const me = useApp(state => state.currentUser)
  return (
    <CodeVerification
      // Starts with the member's number also when that is read only after the screen has opened.
      key={me?.id}
      type="phone"
      screenTitle="Phone Verification"
      icon="call-outline"
      title="Verify Your Phone Number"
      text="We'll send you a verification code to confirm your phone number"
      field={{
        label: 'Phone Number',
        hint: 'Once verified, this is the number on your profile.',
        placeholder: '+1 (555) 123-4567',
        keyboardType: 'phone-pad',
        autoComplete: 'tel',
      }}
      known={me?.phoneNumber ?? ''}
      problemWith={problemWith}
      success="Phone number verified successfully!"
    />
  )
}
