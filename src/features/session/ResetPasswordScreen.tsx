/*
 * Decides between a form for a new password and a notice that the link can't be used. The form
 * opens for a token in the route's parameters, or for a user whose session is marked as a password
 * recovery. useNewPassword takes the token, null in the second case, and supplies the field
 * values, the submit action and the message to show. Removing the screen switches the recovery
 * mark off.
 */
import { router, useLocalSearchParams, useNavigation } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { setPasswordRecovery } from '#/state/session/session'
import { useAuth } from '#/state/session/useAuth'
import { PasswordField } from '#/ui/accountFields'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Form } from '#/ui/Form'
import { goBack } from '#/ui/goBack'
import MessageModal from '#/ui/MessageModal'
import { space } from '#/ui/metrics'
import { AccountHead, AccountScreen } from './AccountScreen'
import { mailedToken } from './mailedToken'
import { useNewPassword } from './useNewPassword'

/** Where links for a new password lead: the product's own with a token, the backend's with a session for it. */
export function ResetPasswordScreen() {
  const token = mailedToken(useLocalSearchParams<{ token?: string }>().token)
  const { user, authLoading } = useAuth()
  // Once begun, the form stays: the recovery is over before its last message has been read.
  const [isRecovering, setIsRecovering] = useState(false)
  // Setting state while rendering makes React render this component again at once, before its
  // children. The check for !isRecovering is what ends that cycle after one round.
  if (user?.isPasswordRecovery && !isRecovering) setIsRecovering(true)

  // Whoever leaves has given up or is done; otherwise they would be led back here for ever.
  const navigation = useNavigation()
  // addListener returns its unsubscribe function, which the effect passes on as its cleanup, so no
  // second listener is left behind. The event comes when the screen is about to be removed, not
  // when another one is merely laid over it.
  useEffect(() => navigation.addListener('beforeRemove', () => setPasswordRecovery(false)), [navigation])

  if (token || isRecovering) return <NewPasswordForm token={token} />
  // While authentication is loading, a recovery session may still turn up, so nothing is drawn;
  // otherwise the notice could flash up before the form.
  return authLoading ? null : <InvalidLink />
}

function InvalidLink() {
  // Serves both buttons, because a new link is requested from the sign-in screen too. Replacing
  // the route keeps the unusable link out of the way back.
  const openSignIn = () => router.replace('/auth?mode=signin')
  return (
    <AccountScreen title="Invalid or expired link">
      <EmptyState
        icon="lock-closed-outline"
        tone="danger"
        title="Invalid or expired link"
        text="This reset link is missing or no longer valid. Request a new link from the sign-in screen."
        action={
          <View style={{ alignSelf: 'stretch', gap: space.m, marginTop: space.m }}>
            <Button title="Back to Sign In" onPress={openSignIn} />
            <Button title="Request new reset email" variant="tinted" onPress={openSignIn} />
          </View>
        }
      />
    </AccountScreen>
  )
}

function NewPasswordForm({ token }: { token: string | null }) {
  // The modal below stays mounted and is hidden while message is empty. Its blank title and text
  // are defaults that the spread message overrides, so they must come before it. Retry appears
  // only if the message allows it, and runs the same submit as the form.
  const { password, setPassword, confirmation, setConfirmation, busy, submit, message, closeMessage } =
    useNewPassword(token)

  return (
    <AccountScreen title="Set new password" onBack={goBack}>
      <AccountHead
        title="Set new password"
        icon="lock-closed-outline"
        text="Enter your new password below. Use at least 6 characters."
      />
      <Form onSubmit={submit}>
        <PasswordField
          label="New password"
          placeholder="Enter new password"
          autoComplete="new-password"
          value={password}
          onChangeText={setPassword}
        />
        <PasswordField
          label="Confirm password"
          placeholder="Confirm new password"
          autoComplete="new-password"
          value={confirmation}
          onChangeText={setConfirmation}
        />
        <Button title="Update password" submit loading={busy} />
      </Form>
      <MessageModal
        variant="info"
        title=""
        message=""
        {...message}
        visible={Boolean(message)}
        buttonText="OK"
        {...(message?.canRetry && { secondaryButtonText: 'Retry', onSecondaryPress: submit })}
        onClose={closeMessage}
      />
    </AccountScreen>
  )
}
