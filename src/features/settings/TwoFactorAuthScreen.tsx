/*
 * Leads a member through switching a second factor on or off. The device makes a secret and backup
 * codes, the backend takes them, and a code typed in by the member completes the setup. One card
 * shows one of three views: an enabled factor comes before a setup begun here, and that before the
 * introduction. Whether it is enabled is read through useTwoFactor, and both successful outcomes
 * write into that same cache entry, which moves the card on. The secret and codes to show are kept
 * in the screen's own state.
 */
import { setStringAsync } from 'expo-clipboard'
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { enterTwoFactorCode } from '#/state/session/signIn'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { CodeField } from '#/ui/CodeField'
import { Form } from '#/ui/Form'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'
import { generateBackupCodes, generateSecret, twoFactorKey, useTwoFactor } from './twoFactor'

/**
 * Used for the check before a code is tried and for the limit of the field. The alert for a wrong
 * code spells out the 6 itself, so the two have to change together.
 */
const CODE_LENGTH = 6

/** Switches the second factor at sign-in on and off. */
export function TwoFactorAuthScreen() {
  const userId = useApp(state => state.currentUser?.id)
  const { data, isPending } = useTwoFactor(userId)
  // Of a setup that was begun here. Who leaves begins anew, with other codes.
  const [begun, setBegun] = useState<{ secret: string; backup_codes: string[] }>()
  const [busy, setBusy] = useState(false)
  const enabled = data?.enabled ?? false
  // Writes under the key that useTwoFactor reads, so the card and its badge redraw at once without
  // asking the backend again. Call it only after the backend has agreed, since nothing here takes
  // the value back.
  const hold = (held: typeof data) => queryClient.setQueryData(twoFactorKey(userId), held)

  const setup2FA = async () => {
    setBusy(true)
    // One object is both sent and, later, shown, so the member saves exactly the secret and codes
    // that the backend received. Each press makes new ones.
    const made = { secret: generateSecret(), backup_codes: generateBackupCodes() }
    const { error } = await supabase.rpc('set_up_two_factor', made)
    setBusy(false)
    // This refusal is no failure but a missing step, told apart by its hint. It has to be handled
    // before the general error branch, which would only show an alert and offer no way to the
    // mailbox code.
    if (error?.hint === 'email code') {
      const goesOn = await confirm({
        title: 'First a Code From Your Mailbox',
        message:
          'Your email address was confirmed on another device. A code makes sure that nobody else did it. Then come back here.',
        yes: 'Continue',
      })
      if (goesOn) router.push('/verification/email')
      return
    }
    if (error) {
      console.error('Failed to setup 2FA:', error.message)
      return alert('Error', reasonOf(error, 'Failed to setup 2FA. Please try again.'))
    }
    // Set only once the call has succeeded, so a secret that the backend refused is never shown.
    // This is what swaps the introduction for the secret, the code field and the backup codes.
    setBegun(made)
    alert(
      '2FA Setup',
      'Please save your backup codes. You will need them if you lose access to your authenticator app.',
    )
  }

  const verifyAndEnable = async (code: string) => {
    try {
      // The length is checked first, so "12345" is refused without calling enterTwoFactorCode. A
      // code which that call turns down gets the same alert, while a call that throws ends in the
      // catch below with its own message. In both cases the setup stays open for another try.
      if (code.length !== CODE_LENGTH || !(await enterTwoFactorCode(code))) {
        return alert('Invalid Code', 'Please enter a 6-digit verification code')
      }
    } catch (error) {
      console.error('Failed to enable 2FA:', (error as Error).message)
      return alert('Error', reasonOf(error, 'Failed to enable 2FA. Please try again.'))
    }
    // Drops the secret and backup codes from the state. Otherwise, switching the factor off again
    // on this same screen would bring the old setup back instead of the introduction.
    setBegun(undefined)
    hold({ enabled: true })
    alert('Success', 'Two-factor authentication has been enabled.')
  }

  const disable2FA = async () => {
    const isSure = await confirm({
      title: 'Disable 2FA',
      message:
        'Are you sure you want to disable two-factor authentication? This will make your account less secure.',
      yes: 'Disable',
      destructive: true,
    })
    if (!isSure) return
    const { error } = await supabase.rpc('switch_off_two_factor')
    if (error) {
      console.error('Failed to disable 2FA:', error.message)
      return alert('Error', 'Failed to disable 2FA. Please try again.')
    }
    // Reached only without an error, so after a failed call the badge goes on saying that the
    // factor is enabled.
    hold({ enabled: false })
    alert('Success', 'Two-factor authentication has been disabled.')
  }

  return (
    <Screen title="Two-Factor Authentication">
      {isPending ? (
        <Loading rows={3} />
      ) : (
        <Card>
          <View style={{ flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' }}>
            <Text variant="strong">Status</Text>
            <Badge
              title={enabled ? 'Enabled' : 'Disabled'}
              tone={enabled ? 'success' : 'neutral'}
              icon={enabled ? 'checkmark-circle' : 'close-circle-outline'}
            />
          </View>
          {enabled ? (
            <>
              <Text color="secondary">
                Two-factor authentication is active. Your account is protected with an extra layer of
                security.
              </Text>
              <Button title="Disable 2FA" tone="danger" onPress={disable2FA} />
            </>
          ) : begun ? (
            <>
              <SecretAndCode secret={begun.secret} onVerify={verifyAndEnable} />
              <BackupCodes codes={begun.backup_codes} />
            </>
          ) : (
            <>
              <Text color="secondary">
                Two-factor authentication adds an extra layer of security to your account. You'll need to
                enter a code from your authenticator app when signing in.
              </Text>
              <Button title="Set Up 2FA" loading={busy} onPress={setup2FA} />
            </>
          )}
        </Card>
      )}
    </Screen>
  )
}

/**
 * The alert waits for the clipboard, so "Copied" doesn't appear if writing to it fails.
 */
async function copy(text: string, message: string) {
  await setStringAsync(text)
  alert('Copied', message)
}

interface SecretProps {
  secret: string
  onVerify: (code: string) => Promise<void>
}

function SecretAndCode({ secret, onVerify }: SecretProps) {
  const styles = useStyles()
  const [code, setCode] = useState('')
  const [busy, setBusy] = useState(false)
  // Relies on onVerify returning a promise that settles for refused codes too, as verifyAndEnable
  // does by handling its own errors. The finally then frees the button for the next try, and the
  // typed code stays in the field.
  const verify = () => {
    setBusy(true)
    onVerify(code).finally(() => setBusy(false))
  }
  return (
    <>
      <Text variant="label">Secret Key (Save this securely)</Text>
      <View style={styles.secret}>
        <Text selectable style={[styles.mono, { flex: 1 }]}>
          {secret}
        </Text>
        <IconButton
          icon="copy-outline"
          label="Copy secret key"
          onPress={() => copy(secret, 'Secret key copied to clipboard')}
        />
      </View>
      <Form onSubmit={verify}>
        <CodeField
          label="Enter Verification Code"
          inputMode="numeric"
          longest={CODE_LENGTH}
          value={code}
          onChangeText={setCode}
        />
        <Button title="Verify and Enable" submit loading={busy} />
      </Form>
    </>
  )
}

/**
 * The codes serve as React keys, so they have to differ from each other. Copying joins them with
 * line breaks, one code to a line.
 */
function BackupCodes({ codes }: { codes: string[] }) {
  const styles = useStyles()
  return (
    <>
      <Text variant="label">Backup Codes (Save these in a safe place)</Text>
      <Text color="secondary">
        These codes can be used to access your account if you lose your authenticator device.
      </Text>
      <View style={styles.codes}>
        {codes.map(code => (
          <Text key={code} selectable style={[styles.mono, styles.code]}>
            {code}
          </Text>
        ))}
      </View>
      <Button
        title="Copy All Codes"
        icon="copy-outline"
        variant="outline"
        onPress={() => copy(codes.join('\n'), 'Backup codes copied to clipboard')}
      />
    </>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  mono: { fontFamily: 'monospace', fontWeight: '700', letterSpacing: 1 },
  secret: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: space.m,
    borderRadius: radius.m,
    backgroundColor: colors.background.tertiary,
  },
  codes: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s },
  code: {
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderRadius: radius.m,
    backgroundColor: colors.background.tertiary,
  },
}))
