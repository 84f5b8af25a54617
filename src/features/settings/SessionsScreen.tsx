/*
 * Lists the places where the member is signed in and lets them end any but the current one.
 * `SessionsScreen` hands the query to the list, which draws a `SignInCard` for each entry; the
 * card asks for confirmation and then calls `endAndForget`. The cards keep no list of their own,
 * so what is shown follows the query's data.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import type { SignIn } from '#/lib/signIns'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'
import { lastActive } from './lastActive'
import { endAndForget, useSignIns } from './useSignIns'

/** Where the member is signed in, and the way to end what they don't recognise. */
export function SessionsScreen() {
  // May be undefined when there is no current user. The hook still has to be called, so it gets
  // the undefined id, and `renderItem` draws nothing without one, which also gives the card a
  // definite string.
  const userId = useApp(state => state.currentUser?.id)
  const signIns = useSignIns(userId)
  // The count joins the heading only once data is there: three entries read "Active Sessions (3)",
  // and before that the heading has no number.
  return (
    <Screen title="Active Sessions" fixed>
      <List
        query={signIns}
        gap={space.m}
        header={
          <Card
            title={signIns.data ? `Active Sessions (${signIns.data.length})` : 'Active Sessions'}
            style={{ marginBottom: space.l }}
          >
            <Text color="secondary">
              Manage devices that are signed in to your account. End any session you don't recognize.
            </Text>
          </Card>
        }
        empty={<EmptyState icon="phone-portrait-outline" title="No active sessions found" />}
        renderItem={signIn => (userId ? <SignInCard signIn={signIn} userId={userId} /> : null)}
      />
    </Screen>
  )
}

function SignInCard({ signIn, userId }: { signIn: SignIn; userId: string }) {
  const { t } = useLanguage()
  // Held per card, so ending one session shows loading on that button alone.
  const [busy, setBusy] = useState(false)

  // The button that calls this is drawn only for sessions other than the current one; the current
  // one carries a badge instead.
  const deleteSession = async () => {
    const isSure = await confirm({
      title: 'End Session',
      message: 'Are you sure you want to end this session?',
      yes: 'End Session',
      no: t('cancel'),
      destructive: true,
    })
    // Comes before `setBusy`, so cancelling never leaves the button loading.
    if (!isSure) return
    setBusy(true)
    try {
      // Needs the member's id as well as the session's. The success message waits for this to
      // finish, and a rejection skips it.
      await endAndForget(userId, signIn.id)
      alert('Success', 'Session ended successfully.')
    } catch (error) {
      // The details go to the console, while the member gets a general message.
      console.error('Failed to delete session:', (error as Error).message)
      alert('Error', 'Failed to end session. Please try again.')
    }
    // Runs after either outcome because the catch doesn't rethrow, so a failed attempt can be
    // repeated.
    setBusy(false)
  }

  return (
    <Card style={{ gap: space.s }}>
      <ListRow
        icon="phone-portrait-outline"
        title={signIn.device}
        subtitle={`Last active: ${lastActive(signIn.lastActive)}`}
        trailing={
          signIn.isCurrent && (
            <View>
              <Badge title="Current" tone="success" icon="checkmark-circle" />
            </View>
          )
        }
      />
      {!signIn.isCurrent && (
        <Button
          title="End Session"
          accessibilityLabel={`End Session: ${signIn.device}`}
          variant="outline"
          tone="danger"
          size="small"
          icon="trash-outline"
          loading={busy}
          onPress={deleteSession}
        />
      )}
    </Card>
  )
}
