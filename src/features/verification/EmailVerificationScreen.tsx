/*
 * Sets up the shared code check for e-mail: the texts, keyboard hints, the member's present
 * address and a check of what was typed.
 */
import { useApp } from '#/state/store'
import { CodeVerification } from './CodeVerification'

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/**
 * Returns the message to show, or undefined when the address may be used.
 */
function problemWith(email: string) {
  if (!email.trim()) return 'Please enter an email address'
  if (!EMAIL.test(email)) return 'Please enter a valid email address'
}

export function EmailVerificationScreen() {
  const me = useApp(state => state.currentUser)
  return (
    <CodeVerification
      // Starts with the member's address also when that is read only after the screen has opened.
      key={me?.id}
      type="email"
      screenTitle="Email Verification"
      icon="mail-outline"
      title="Verify Your Email"
      text="We'll send you a verification code to confirm your email address"
      field={{
        label: 'Email Address',
        placeholder: 'you@example.com',
        keyboardType: 'email-address',
        autoComplete: 'email',
        autoCapitalize: 'none',
      }}
      known={me?.email ?? ''}
      problemWith={problemWith}
      success="Email verified successfully!"
    />
  )
}
