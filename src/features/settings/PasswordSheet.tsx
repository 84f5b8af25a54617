/*
 * Asks for a new password twice and hands it to Supabase for the signed-in user. `problemOf`
 * checks the input locally first, so nothing is sent until both fields agree and are long enough.
 * Any problem or error leaves the sheet open with the text intact; success closes it and then
 * confirms.
 */
import { useRef, useState } from 'react'
import type { TextInput } from 'react-native'
import { alert } from '#/lib/dialogs'
import { isNetworkFailure, UNREACHABLE } from '#/lib/failure'
import { supabase } from '#/lib/supabase'
import { PasswordField } from '#/ui/accountFields'
import { Button } from '#/ui/Button'
import { Form } from '#/ui/Form'
import { Sheet } from '#/ui/Sheet'
import { useLanguage } from '#/ui/theme'

/**
 * Used by both the check and the placeholder, so the two can't drift apart.
 */
const SHORTEST = 6

/**
 * Returns the first problem found, or undefined when there is none. Two empty fields are reported
 * as missing, not as too short; "abcde" has 5 characters and fails the length check; "abcdef" with
 * "abcdeg" passes it and fails the comparison. Nothing is trimmed, so spaces count.
 */
function problemOf(password: string, confirmation: string) {
  if (!password || !confirmation) return 'Please fill in new password fields'
  if (password.length < SHORTEST) return `New password must be at least ${SHORTEST} characters`
  if (password !== confirmation) return 'New passwords do not match'
}

/** Sets another password. Render it only while it shows: what was typed goes with it. */
export function PasswordSheet({ onClose }: { onClose: () => void }) {
  const { t } = useLanguage()
  const [password, setPassword] = useState('')
  const [confirmation, setConfirmation] = useState('')
  const [busy, setBusy] = useState(false)
  // Given to the first field as `next` and attached to the confirmation field, linking the two
  // inputs.
  const second = useRef<TextInput>(null)

  const handleSavePassword = async () => {
    const problem = problemOf(password, confirmation)
    if (problem) return alert('Error', problem)
    setBusy(true)
    // The outcome is read from the returned `error`, so `busy` is cleared before either result is
    // handled.
    const { error } = await supabase.auth.updateUser({ password })
    setBusy(false)
    if (error) {
      // A network failure gets the app's own wording; other errors show the message that came with
      // them, or the general sentence if that is empty.
      const reason = isNetworkFailure(error) ? UNREACHABLE : error.message
      return alert('Error', reason || 'Failed to change password. Please try again.')
    }
    onClose()
    alert('Success', 'Password updated successfully!')
  }

  return (
    <Sheet visible title="Change Password" onClose={onClose} busy={busy}>
      <Form onSubmit={handleSavePassword}>
        <PasswordField
          label="New Password"
          icon={undefined}
          placeholder={`Enter new password (min ${SHORTEST} characters)`}
          autoComplete="new-password"
          autoFocus
          next={second}
          value={password}
          onChangeText={setPassword}
        />
        <PasswordField
          ref={second}
          label="Confirm New Password"
          icon={undefined}
          placeholder="Confirm new password"
          autoComplete="new-password"
          value={confirmation}
          onChangeText={setConfirmation}
        />
        <Button title="Change Password" submit loading={busy} />
        <Button title={t('cancel')} variant="plain" disabled={busy} onPress={onClose} />
      </Form>
    </Sheet>
  )
}
