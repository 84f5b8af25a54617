/*
 * Shows the card for deleting the account and runs the deletion behind two confirmations in a row.
 * Only when both are answered with yes does the store's `deleteAccount` run; a success leads to
 * the sign-in route once the alert's button is pressed, and a failure is put into words by
 * `explain`.
 */
import { router } from 'expo-router'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'
import { Section } from './Section'

const consequences = `Are you sure you want to permanently delete your account?

This will delete:
• Your profile and all personal information
• All your posts, reels, and comments
• All your messages and conversations
• Your relationships and verification status
• All other account data

This action cannot be undone.`

/**
 * Takes the translated word for cancelling as an argument because it runs outside a component,
 * where the language hook can't be called.
 */
async function handleDeleteAccount(cancel: string) {
  const isSure = await confirm({
    title: 'Delete Account',
    message: consequences,
    yes: 'Delete My Account',
    no: cancel,
    destructive: true,
  })
  // Declining either question ends here without a message, and nothing has been changed by then.
  if (!isSure) return
  const isQuiteSure = await confirm({
    title: 'Final Confirmation',
    message:
      'This is your last chance to cancel. Your account will be permanently deleted and all data will be lost forever.',
    yes: 'Yes, Delete Forever',
    no: cancel,
    destructive: true,
  })
  if (!isQuiteSure) return
  try {
    // Read through `getState` since this is a plain function, not a component that subscribes. A
    // rejection skips the success alert and the redirect below.
    await useApp.getState().deleteAccount()
    alert(
      'Account Deleted',
      'Your account has been permanently deleted. You will be redirected to the login page.',
      [{ text: 'OK', onPress: () => router.replace('/auth') }],
    )
  } catch (error) {
    alert('Error', explain(error))
  }
}

/**
 * Tells a refusal from other failures by the words in the message: one that contains "permission"
 * or "policy" gets the advice to contact support, while the rest go through `reasonOf` with a
 * general sentence to fall back on.
 */
const explain = (error: unknown) =>
  /permission|policy/.test((error as Error).message)
    ? 'Permission denied. Please contact support if you need to delete your account.'
    : reasonOf(error, 'Failed to delete account. Please try again.')

/** The way out for good. */
export function DeleteAccount() {
  const { t } = useLanguage()
  return (
    <Section icon="trash-outline" title="Delete Account" tone="danger">
      <Text color="secondary">
        Permanently delete your account and all associated data. This action cannot be undone.
      </Text>
      <Button
        title="Delete Account"
        variant="tinted"
        tone="danger"
        onPress={() => handleDeleteAccount(t('cancel'))}
        style={{ marginTop: 12 }}
      />
    </Section>
  )
}
