/*
 * Creates an account from four typed fields and the legal documents the member ticks. Values and
 * notices live in the parent's account object, while the ticks and the first attempt are kept
 * here. Submitting checks the fields, the password's length and the required documents in that
 * order, and the first failure ends it. After signing up, a missing session leads to the email
 * confirmation; otherwise the acceptances are stored for the new id.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { SignUpDocuments } from '#/features/legal/SignUpDocuments'
import { saveSignUpAcceptances, useSignUpDocuments } from '#/features/legal/signUpAcceptance'
import { useSession } from '#/state/session/session'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'
import { EmailField, PasswordField } from '#/ui/accountFields'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import type { AccountForm } from './useAccountForm'

const SHORTEST_PASSWORD = 6

export function SignUpForm({ account }: { account: AccountForm }) {
  const { values, typed, fail, failWith, run, working } = account
  const { updateUser } = useAuth()
  const signup = useApp(state => state.signup)
  const { data: documents, isPending } = useSignUpDocuments()
  // By document, the version that was ticked: a tick doesn't count for a text that came later.
  const [ticks, setTicks] = useState<Record<string, string>>({})
  const [hasTried, setTried] = useState(false)
  // Gives no error before the first submit, so an untouched form isn't full of complaints. After
  // that the error follows the value: it goes as soon as something is typed and returns if the
  // field is emptied.
  const missing = (name: keyof typeof values, what: string) =>
    hasTried && !values[name] ? `Please enter ${what}` : undefined
  // If ticks holds version "2" for a document and the list now brings version "3", the two differ
  // and the document counts as not accepted until it is ticked again.
  const accepted = (documents ?? []).filter(({ id, version }) => ticks[id] === version)

  const handleSignUp = async () => {
    const { fullName, email, phoneNumber, password } = values
    // Comes before the checks, so that empty fields show their own errors beside the general
    // notice.
    setTried(true)
    if (!fullName || !email || !phoneNumber || !password) {
      return fail('Missing information', 'Please fill in all fields to create your account.')
    }
    if (password.length < SHORTEST_PASSWORD) {
      return fail('Password too short', `Password must be at least ${SHORTEST_PASSWORD} characters.`)
    }
    // The accepted list is filtered from this same array, so includes finds the very same objects.
    // Optional documents may stay unticked.
    if (documents?.some(document => document.isRequired && !accepted.includes(document))) {
      return fail('Legal documents', 'Please accept all required legal documents to continue.')
    }
    try {
      // The session is read from the store after this has finished. A value taken from a hook
      // would still date from the render before the sign-up.
      const { id } = await signup(fullName, email, phoneNumber, password)
      // Without a session nothing can be stored, and the gate leads nobody on.
      if (!useSession.getState().session) return router.replace('/verify-email')
      // The user is marked only when saving reports success; a false result leaves the mark as it
      // was.
      if (await saveSignUpAcceptances(id, accepted)) updateUser({ acceptedLegalDocs: true })
    } catch (error) {
      failWith(error)
    }
  }

  return (
    <Form onSubmit={() => run(handleSignUp)}>
      <Field
        label="Full Name"
        maxLength={100}
        placeholder="Enter your full name"
        icon="person-outline"
        autoCapitalize="words"
        autoComplete="name"
        error={missing('fullName', 'your full name')}
        {...typed('fullName')}
      />
      <EmailField autoComplete="email" error={missing('email', 'your email address')} {...typed('email')} />
      <Field
        label="Phone Number"
        placeholder="+1 (555) 000-0000"
        hint="A partner who registers you by this number reaches you once you have verified it"
        icon="call-outline"
        keyboardType="phone-pad"
        autoComplete="tel"
        error={missing('phoneNumber', 'your phone number')}
        {...typed('phoneNumber')}
      />
      <PasswordField
        hint={`At least ${SHORTEST_PASSWORD} characters`}
        autoComplete="new-password"
        error={missing('password', 'a password')}
        {...typed('password')}
      />
      <SignUpDocuments
        documents={documents}
        isLoading={isPending}
        accepted={accepted}
        onToggle={({ id, version }, isAccepted) =>
          setTicks(before => ({ ...before, [id]: isAccepted ? version : '' }))
        }
      />
      <Button title="Create Account" submit loading={working} />
    </Form>
  )
}
