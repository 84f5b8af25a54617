/*
 * Runs the two steps of proving a phone number or e-mail address, with texts and validation
 * supplied by the caller. One form serves both steps: a single flag switches its submit action,
 * locks the destination and reveals the code field. Both requests go through one helper that
 * handles the busy state and the error alert.
 */
import { useState } from 'react'
import type { TextInputProps } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { CodeField } from '#/ui/CodeField'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { goBack } from '#/ui/goBack'
import type { IconName } from '#/ui/iconProps'
import { Screen } from '#/ui/Screen'
import { Head } from './Head'
import { type CodeType, checkCode, requestCode } from './verificationService'

interface Props {
  type: CodeType
  screenTitle: string
  icon: IconName
  title: string
  text: string
  /** The field of the number or address. */
  field: Pick<TextInputProps, 'placeholder' | 'keyboardType' | 'autoComplete' | 'autoCapitalize'> & {
    label: string
    hint?: string
  }
  /** What the profile has now. */
  known: string
  /** What is wrong with what was typed, if anything. */
  problemWith: (destination: string) => string | undefined
  success: string
}

/** Proves a phone number or an e-mail address: first where the code goes, then the code. */
export function CodeVerification({
  type,
  screenTitle,
  icon,
  title,
  text,
  field,
  known,
  problemWith,
  success,
}: Props) {
  // Reads the known value at mount only. A caller whose value arrives later has to remount this
  // component, for example with a new key.
  const [destination, setDestination] = useState(known)
  const [code, setCode] = useState('')
  const [isSent, setSent] = useState(false)
  const [busy, setBusy] = useState(false)

  // Never lets a failure of the work escape, so callers can start it without awaiting. The busy
  // state ends on success and failure alike.
  const tell = async (work: () => Promise<void>) => {
    setBusy(true)
    try {
      await work()
    } catch (error) {
      alert('Error', reasonOf(error, 'This did not work. Please try again.'))
    } finally {
      setBusy(false)
    }
  }

  const sendVerificationCode = () => {
    const problem = problemWith(destination)
    if (problem) return alert('Error', problem)
    void tell(async () => {
      const { isKnown } = await requestCode(type, destination)
      // Comes after the awaited request, so a failed one leaves the destination open for
      // correction.
      setSent(true)
      if (isKnown) {
        alert(
          'Enter the Newest Code',
          'This number was sent several codes today. The one in the newest message still works.',
        )
      } else alert('Code Sent', `Verification code sent to ${destination}`)
    })
  }

  const verifyCode = () => {
    if (!code.trim()) return alert('Error', 'Please enter the verification code')
    void tell(async () => {
      // A refused code is thrown to take the same path to an alert as a failed request. The
      // destination is still the one the code went to, as its field is locked after sending.
      if (!(await checkCode(type, destination, code))) throw new Error('Invalid or expired verification code')
      alert('Success', success, [{ text: 'OK', onPress: goBack }])
    })
  }

  // Only returns to the first step: the destination stays filled in and editable, the old code is
  // cleared, and nothing is sent until the form is submitted again.
  const startAnew = () => {
    setSent(false)
    setCode('')
  }

  return (
    <Screen title={screenTitle} width="narrow">
      <Head icon={icon} title={title} text={text} />
      <Form onSubmit={isSent ? verifyCode : sendVerificationCode}>
        <Field {...field} value={destination} onChangeText={setDestination} editable={!isSent} />
        {isSent && (
          <CodeField
            label="Verification Code"
            keyboardType="number-pad"
            autoFocus
            value={code}
            onChangeText={setCode}
          />
        )}
        <Button title={isSent ? 'Verify Code' : 'Send Code'} submit loading={busy} />
        {isSent && <Button title="Send New Code" variant="plain" disabled={busy} onPress={startAnew} />}
      </Form>
    </Screen>
  )
}
