/*
 * Asks for an address and has a link for a new password sent to it. Values, busy state and
 * messages belong to the account object that is passed in, so the outcome is shown by the
 * surrounding screen.
 */
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { EmailField } from '#/ui/accountFields'
import { Button } from '#/ui/Button'
import { Form } from '#/ui/Form'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import type { AccountForm } from './useAccountForm'

interface Props {
  account: AccountForm
  onBack: () => void
}

export function ForgotPasswordForm({ account, onBack }: Props) {
  const { values, typed, tell, fail, run, working } = account
  const resetPassword = useApp(state => state.resetPassword)

  const handleResetPassword = async () => {
    const { email } = values
    // Only an empty address is stopped here. Anything else goes to resetPassword, whose error
    // comes back through the catch below.
    if (!email) {
      return fail('Email required', 'Please enter your email address so we can send you a reset link.')
    }
    try {
      await resetPassword(email)
      tell({
        variant: 'success',
        title: 'Check your email',
        message: `We've sent a password reset link to ${email}. Check your inbox and spam folder, then click the link to set a new password.`,
        onCloseExtra: onBack,
      })
    } catch (error) {
      // A thrown value may be null or carry no message; the fallback text covers both.
      const reason = (error as Error | null)?.message
      console.warn('Reset password error:', reason)
      fail("Couldn't send reset link", reason || 'Failed to send reset link. Please try again.')
    }
  }

  // Sending goes through run, and working keeps the button in its loading state.
  return (
    <>
      <View style={{ gap: space.xs }}>
        <Text variant="heading">Reset Password</Text>
        <Text color="secondary">
          Enter your email address and we'll send you a link to reset your password.
        </Text>
      </View>
      <Form onSubmit={() => run(handleResetPassword)}>
        <EmailField autoComplete="username" {...typed('email')} />
        <Button title="Send Reset Link" submit loading={working} />
      </Form>
      <Button title="Back to Sign In" variant="plain" onPress={onBack} />
    </>
  )
}
