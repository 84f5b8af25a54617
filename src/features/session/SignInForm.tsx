/*
 * Signs a member in by email and password, with the typed values, notices and working flag coming
 * from the parent's account object. Submitting passes handleSignIn through run; it refuses empty
 * fields, then lets the request run against a time limit. A slow answer brings a reassuring notice
 * on the way.
 */
import { withTimeout } from '#/lib/timing'
import { useSession } from '#/state/session/session'
import { useAuth } from '#/state/session/useAuth'
import { EmailField, PasswordField } from '#/ui/accountFields'
import { Button } from '#/ui/Button'
import { Form } from '#/ui/Form'
import type { AccountForm } from './useAccountForm'

const LIMIT_MS = 60_000
const REASSURE_AFTER_MS = 6000
/** After an address was confirmed, the backend can take a moment longer. */
const REASSURE_VERIFIED_AFTER_MS = 12_000

interface Props {
  account: AccountForm
  isJustVerified: boolean
  onForget: () => void
}

export function SignInForm({ account, isJustVerified, onForget }: Props) {
  const { values, typed, tell, fail, failWith, run, working } = account
  const { signIn } = useAuth()

  const handleSignIn = async () => {
    // The email is trimmed, the password is not: spaces may be part of it.
    const email = values.email.trim()
    if (!email || !values.password) {
      return fail('Email and password required', 'Please enter your email and password to sign in.')
    }
    // Waits 6 seconds, or 12 just after a confirmation, both well within the 60 second limit.
    const reassurance = setTimeout(tell, isJustVerified ? REASSURE_VERIFIED_AFTER_MS : REASSURE_AFTER_MS, {
      variant: 'info',
      title: 'Signing you in…',
      message: 'This may take a moment on slow connections. Please keep the app open.',
    })
    try {
      await withTimeout(signIn(email, values.password), LIMIT_MS, 'Sign-in')
    } catch (error) {
      // Another answer may have brought the session meanwhile.
      if (useSession.getState().session) tell(null)
      else failWith(error)
    } finally {
      // Runs after success and failure alike; a timer left running could replace the outcome's
      // message with the reassurance.
      clearTimeout(reassurance)
    }
  }

  return (
    <>
      <Form onSubmit={() => run(handleSignIn)}>
        <EmailField autoComplete="username" {...typed('email')} />
        <PasswordField autoComplete="current-password" {...typed('password')} />
        <Button title="Sign In" submit loading={working} />
      </Form>
      <Button title="Forgot Password?" variant="plain" onPress={onForget} />
    </>
  )
}
