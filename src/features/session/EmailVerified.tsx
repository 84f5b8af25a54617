/*
 * Tells that the address is confirmed and leads on to the start route, which replaces this page so
 * that going back does not return to it.
 */
import { router } from 'expo-router'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { AccountScreen } from './AccountScreen'

export const EmailVerified = () => (
  <AccountScreen title="Email Verified!">
    <EmptyState
      icon="checkmark-circle"
      tone="success"
      title="Email Verified!"
      text={'Your email has been successfully verified.\nYou can now access all features.'}
      action={<Button title="Continue to App" onPress={() => router.replace('/')} />}
    />
  </AccountScreen>
)
