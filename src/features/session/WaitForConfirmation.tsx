/*
 * Waits for a member's address to be confirmed and then swaps the instructions for the confirmed
 * view. The parent takes the answer from useConfirmedAddress and passes its lookAgain down, so the
 * check by button goes through the same hook. The instructions also offer to open the mail app,
 * send the mail again, or leave by signing out.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { Animated, Linking, View } from 'react-native'
import { sendVerificationEmail } from '#/lib/authApi'
import { alert, confirm } from '#/lib/dialogs'
import { useAuth } from '#/state/session/useAuth'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { goBack } from '#/ui/goBack'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { AccountHead, AccountScreen } from './AccountScreen'
import { EmailVerified } from './EmailVerified'
import { Steps } from './Steps'
import { useConfirmedAddress } from './useConfirmedAddress'
import { useEntrance } from './useEntrance'

const steps = [
  { title: 'Open Your Email', text: 'Check your inbox for an email from Tethervow' },
  { title: 'Click the Link', text: 'Tap the verification link in the email' },
  { title: 'Return to App', text: "Come back here - you'll be verified automatically" },
]

/** Until the member has opened the mailed link, here or on another device. */
export function WaitForConfirmation() {
  const { authReady } = useAuth()
  const { confirmed, isLooking, lookAgain } = useConfirmedAddress()
  // Whoever is through already never sees a request to do something.
  if (!authReady || isLooking) return null
  return confirmed ? <EmailVerified /> : <CheckYourInbox lookAgain={lookAgain} />
}

/**
 * Taken from the hook's result, so the prop's type follows any change made there.
 */
type LookAgain = ReturnType<typeof useConfirmedAddress>['lookAgain']

function CheckYourInbox({ lookAgain }: { lookAgain: LookAgain }) {
  const { user, accessToken } = useAuth()
  const logout = useApp(state => state.logout)
  const entrance = useEntrance(600)
  // One value serves both requests, so the two buttons never show a spinner at the same time. Null
  // means that neither is running.
  const [working, setWorking] = useState<'sending' | 'looking' | null>(null)

  const handleResend = async () => {
    if (!user?.email) return alert('Email address not found. Please try signing up again.')
    setWorking('sending')
    // The default stands in only for an undefined message; an empty one passes through and gets
    // its fallback in reasonFor.
    const { success, message = 'Failed to send' } = await sendVerificationEmail(accessToken, user.email)
    setWorking(null)
    if (success) {
      return alert(
        '✅ Verification email sent!',
        'Check your inbox (and spam folder) for the verification link.',
      )
    }
    console.warn('Error resending verification email:', message)
    alert(reasonFor(message), 'If this problem persists, please contact support.')
  }

  const handleCheck = async () => {
    // Without a user there is no account to check, so the member is sent to sign in. Replacing the
    // route keeps this screen from being what Back returns to.
    if (!user) {
      alert('Session expired. Please log in again.')
      return router.replace('/auth?mode=signin&verified=1')
    }
    setWorking('looking')
    // The error is tested before the data, because a failed lookup tells nothing about the address
    // and mustn't be reported as "not verified yet". When the address is confirmed, nothing is
    // said here: the change of view is left to the parent.
    const { data, isError } = await lookAgain()
    setWorking(null)
    if (isError) return alert('Error checking verification status. Please try again.')
    if (!data) {
      alert(
        'Email not verified yet.',
        'Check your inbox and click the verification link. If you just clicked it, wait a few seconds.',
      )
    }
  }

  // A member is led back here from everywhere else, so the way out is to sign out.
  const handleBack = async () => {
    // Without a user there is nobody to sign out, so this is an ordinary step back with no
    // question asked.
    if (!user) return goBack()
    const leaves = await confirm({
      title: 'Sign out?',
      message: 'Your account stays. When you sign in again, you can confirm your email address.',
      yes: 'Sign Out',
    })
    if (!leaves) return
    // Must finish before the route changes. A member who was still signed in on arriving at the
    // start could be led straight back here.
    await logout()
    router.replace('/')
  }

  return (
    <AccountScreen title="Verify Your Email" onBack={handleBack}>
      <Animated.View style={[{ gap: space.xl }, entrance]}>
        <AccountHead
          title="Verify Your Email"
          icon="mail-outline"
          text={
            <Text color="secondary">
              {"We've sent a verification link to\n"}
              <Text variant="strong">{user?.email || 'your email address'}</Text>
            </Text>
          }
        />
        <View style={{ flexDirection: 'row', justifyContent: 'center' }}>
          <Badge title="Check your inbox and click the link" tone="primary" icon="sparkles" />
        </View>
        <Card title="What to do next:">
          <Steps steps={steps} />
        </Card>
        <View style={{ gap: space.m }}>
          <Button title="Open Email App" icon="mail-outline" onPress={openMail} />
          <Button
            title="Resend Email"
            icon="refresh"
            variant="outline"
            loading={working === 'sending'}
            onPress={handleResend}
          />
          <Button
            title="I've verified my email"
            variant="plain"
            loading={working === 'looking'}
            onPress={handleCheck}
          />
        </View>
      </Animated.View>
    </AccountScreen>
  )
}

/**
 * An address with no recipient asks the system for its mail app. If none can be opened the promise
 * rejects, and that is ignored because the member can still open their mail by hand.
 */
const openMail = () => Linking.openURL('mailto:').catch(() => {})

/**
 * Turns the sender's message into one for the member by looking for known phrases, with upper and
 * lower case told apart. "Email rate limit exceeded" becomes the advice to wait a few minutes,
 * while a message with neither phrase is shown unchanged.
 */
function reasonFor(message: string) {
  if (message.includes('rate limit')) {
    return 'Too many requests. Please wait a few minutes before trying again.'
  }
  if (message.includes('not found')) return 'User not found. Please try signing up again.'
  return message || 'Failed to resend verification email.'
}
