/*
 * Covers the app with a full-size overlay while a user is authenticated and the second-factor
 * store says a code is needed. The form hands the code to enterTwoFactorCode but never closes
 * itself: the overlay goes when either of those conditions ends. Signing out is offered as the
 * other way past it.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { useSecondFactor } from '#/lib/secondFactor'
import { enterTwoFactorCode } from '#/state/session/signIn'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { CodeField } from '#/ui/CodeField'
import { Form } from '#/ui/Form'
import { Overlay } from '#/ui/Overlay'
import { useTheme } from '#/ui/theme'
import { AccountHead, AccountScreen } from './AccountScreen'

/** Of the backup codes. */
const LONGEST_CODE = 8

/** Stands over everything until this session has given its two-factor code. */
export function TwoFactorEntry() {
  const { isAuthenticated } = useAuth()
  const isNeeded = useSecondFactor(state => state.isNeeded)
  // Entry is mounted only while needed, so its code, message and busy flag start afresh each time.
  return isAuthenticated && isNeeded ? <Entry /> : null
}

function Entry() {
  const { tones } = useTheme()
  const [code, setCode] = useState('')
  const [problem, setProblem] = useState('')
  const [busy, setBusy] = useState(false)

  const verify = async () => {
    // Trimming only tests for a blank entry; the code is passed on as it was typed.
    if (!code.trim()) return setProblem('Please enter a code')
    setBusy(true)
    try {
      // Success returns with busy still set, so the button keeps loading until the overlay goes. A
      // refused code is cleared for the next one, while a thrown error leaves it in the field to
      // be sent again.
      if (await enterTwoFactorCode(code)) return
      setProblem('This code is not right, or was used before. Codes change every 30 seconds.')
      setCode('')
    } catch (error) {
      setProblem(reasonOf(error, 'The code could not be checked. Please try again.'))
    }
    setBusy(false)
  }

  return (
    <Overlay label="Two-Factor Authentication">
      <View style={{ width: '100%', height: '100%', backgroundColor: tones.page }}>
        <AccountScreen title="Two-Factor Authentication">
          <AccountHead
            title="Two-Factor Authentication"
            icon="shield-checkmark-outline"
            text="Enter the code from your authenticator app, or one of your backup codes."
          />
          <Form onSubmit={verify}>
            <CodeField
              label="Code"
              autoCapitalize="characters"
              autoCorrect={false}
              autoFocus
              longest={LONGEST_CODE}
              value={code}
              error={problem}
              onChangeText={text => {
                setCode(text)
                // The message was about the former entry, so it goes with the first change.
                setProblem('')
              }}
            />
            <Button title="Continue" submit loading={busy} />
          </Form>
          <Button title="Sign Out" variant="plain" onPress={() => useApp.getState().logout()} />
        </AccountScreen>
      </View>
    </Overlay>
  )
}
