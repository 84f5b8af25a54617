/*
 * Lists the session requests for an approved professional and lets them accept or decline each
 * one. The approval status of the member's own profile gates the screen: until it says approved
 * there is a loading or error state, and anyone else is told why and sent back. Each card runs its
 * answer through one shared path that blocks both buttons, reports a failure and then reloads the
 * list.
 */
import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { dateAndTime } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { readPendingApplication, useOwnProfessionalProfile } from '#/state/professionals/ownProfile'
import { useApp } from '#/state/store'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { goBack } from '#/ui/goBack'
import { List } from '#/ui/List'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import {
  acceptProfessionalSession,
  declineProfessionalSession,
  reloadRequests,
  type SessionRequest,
  useSessionRequests,
} from './liveHelp'

const TITLE = 'Session Requests'

/** Members who ask this professional to join their conversation. */
export function ProfessionalSessionRequestsScreen() {
  const profile = useOwnProfessionalProfile()
  const isPending = profile.data?.approval_status === 'pending'
  const isApproved = profile.data?.approval_status === 'approved'
  // The profile id is handed over only after approval; until then the hook gets undefined.
  const requests = useSessionRequests(isApproved ? profile.data?.id : undefined)
  // A cached profile may be out of date, so the decision waits for the running fetch. Otherwise
  // somebody approved a moment ago could be turned away on the old status. A null profile counts
  // as known: there is none.
  const isKnown = profile.data !== undefined && !profile.isFetching

  useEffect(() => {
    // Does nothing while the status is uncertain. The loading state stays on screen until refuse
    // has gone back.
    if (!isKnown || isApproved) return
    void refuse(isPending)
  }, [isKnown, isApproved, isPending])

  if (!isApproved) {
    return (
      <Screen title={TITLE}>
        {profile.isLoadingError ? (
          <ErrorState onRetry={profile.refetch} />
        ) : (
          <Loading label="Loading session requests..." />
        )}
      </Screen>
    )
  }
  return (
    <Screen title={TITLE} fixed>
      <List
        query={requests}
        gap={space.m}
        renderItem={request => <RequestCard request={request} />}
        empty={
          <EmptyState
            icon="chatbubbles-outline"
            title="No Pending Requests"
            text="You don't have any pending session requests at the moment."
          />
        }
      />
    </Screen>
  )
}

/** Back to where the member came from. Who has applied isn't told to apply. */
async function refuse(isWaiting: boolean) {
  const me = useApp.getState().currentUser?.id ?? ''
  // A pending profile settles it without a read. Otherwise a stored application is looked for, and
  // a failed lookup counts as none, so the member still gets a message and is taken back.
  if (isWaiting || (await readPendingApplication(me).catch(() => null))) {
    alert('Waiting for Review', 'You can view session requests once staff have approved you.')
  } else {
    alert('Not a Professional', 'You need to be an approved professional to view session requests.')
  }
  goBack()
}

function RequestCard({
  request: { id, conversation_id, ai_summary, created_at },
}: {
  request: SessionRequest
}) {
  // Which answer is being sent: that button shows the spinner, and both are disabled until it is
  // null again.
  const [answer, setAnswer] = useState<'accept' | 'decline' | null>(null)

  // Shared by both answers. It catches what run throws, logs it and shows the failed text, so
  // callers need no handling of their own. The buttons are freed and the list is reloaded after
  // success and failure alike, since the request may have changed on the server in either case.
  const give = async (which: typeof answer, run: () => PromiseLike<unknown>, failed: string) => {
    setAnswer(which)
    try {
      await run()
    } catch (error) {
      console.warn(failed, error)
      alert('Error', failed)
    }
    setAnswer(null)
    void reloadRequests()
  }

  const handleAccept = () =>
    give(
      'accept',
      async () => {
        // Accepting comes first: if it throws, nothing is loaded or opened.
        await acceptProfessionalSession(id)
        if (conversation_id) {
          // Waits for the conversation to load before the screen for it is pushed. A request
          // without a conversation skips both and goes straight to the message.
          await useApp.getState().loadConversation(conversation_id)
          router.push(`/messages/${conversation_id}`)
        }
        alert('Session Accepted', 'You can now chat with the user in the conversation.')
      },
      'Failed to accept session. Please try again.',
    )

  // Asks before give is called, so the buttons show no progress while the dialog is open, and a
  // "no" leaves the request and the list untouched.
  const handleDecline = async () => {
    const isSure = await confirm({
      title: 'Decline Session',
      message: 'Are you sure you want to decline this session request?',
      yes: 'Decline',
      destructive: true,
    })
    if (isSure) await give('decline', () => declineProfessionalSession(id), 'Failed to decline session')
  }

  return (
    <Card>
      <ListRow
        icon="person-outline"
        title="New Session Request"
        subtitle={dateAndTime(created_at)}
        trailing={<Badge title="Pending" icon="time-outline" tone="warning" />}
      />
      {ai_summary && <Notice icon="shield-checkmark-outline">{ai_summary}</Notice>}
      <View style={{ flexDirection: 'row', gap: space.m }}>
        <Button
          title="Decline"
          icon="close-circle-outline"
          variant="tinted"
          tone="danger"
          loading={answer === 'decline'}
          disabled={answer !== null}
          onPress={handleDecline}
          style={{ flex: 1 }}
        />
        <Button
          title="Accept"
          icon="checkmark-circle-outline"
          loading={answer === 'accept'}
          disabled={answer !== null}
          onPress={handleAccept}
          style={{ flex: 1 }}
        />
      </View>
    </Card>
  )
}
