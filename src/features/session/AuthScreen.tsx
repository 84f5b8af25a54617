/*
 * Switches between signing up, signing in and asking for a new password. The address names the
 * mode, while the forgotten password is local state that goes before it. The forms share one
 * account object, whose message is shown in a single modal here.
 */
import { router, useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { goBack } from '#/ui/goBack'
import MessageModal from '#/ui/MessageModal'
import { Segmented } from '#/ui/Segmented'
import { AccountHead, AccountScreen } from './AccountScreen'
import { ForgotPasswordForm } from './ForgotPasswordForm'
import { type AuthMode, forgetPressedMode, pressedMode } from './openAuth'
import { SignInForm } from './SignInForm'
import { SignUpForm } from './SignUpForm'
import { useAccountForm } from './useAccountForm'

const modes = [
  { value: 'signup', title: 'Sign Up' },
  { value: 'signin', title: 'Sign In' },
] as const satisfies { value: AuthMode; title: string }[]

/** Creates accounts, signs in and has links for a new password mailed. The start-up gate leads on from here. */
export function AuthScreen() {
  // The address wins over an earlier press: mode=signin means signing in, any other value signing
  // up. Without a mode the press decides.
  const params = useLocalSearchParams<{ mode?: string; verified?: string }>()
  // Kept in state from the first render on, since the effect below forgets the press.
  const [pressed] = useState(pressedMode)
  useEffect(forgetPressedMode, [])
  // What is chosen here is kept in the address, so that a reload stays on it.
  const mode = (params.mode ?? pressed) === 'signin' ? 'signin' : 'signup'
  const choose = (chosen: AuthMode) => router.setParams({ mode: chosen })
  const [isForgotten, setIsForgotten] = useState(false)
  const account = useAccountForm()

  // Called as a function, not rendered as a component: it is made anew on each render, and React
  // would then remount the fields at every change.
  const form = () => {
    if (isForgotten) return <ForgotPasswordForm account={account} onBack={() => setIsForgotten(false)} />
    if (mode === 'signup') return <SignUpForm account={account} />
    return (
      <SignInForm
        account={account}
        isJustVerified={params.verified === '1' || params.verified === 'true'}
        onForget={() => setIsForgotten(true)}
      />
    )
  }

  return (
    <AccountScreen
      title={isForgotten ? 'Reset Password' : mode === 'signup' ? 'Sign Up' : 'Sign In'}
      onBack={goBack}
    >
      <AccountHead title="Tethervow" text={'Verify your relationship.\nBuild trust. Stay accountable.'} />
      {!isForgotten && (
        <Segmented label="Sign up or sign in" options={modes} value={mode} onChange={choose} />
      )}
      {form()}
      <MessageModal
        variant="info"
        title=""
        message=""
        {...account.message}
        visible={Boolean(account.message)}
        buttonText="OK"
        onClose={account.closeMessage}
      />
    </AccountScreen>
  )
}
