/*
 * Draws one date request and, while it is pending, the buttons that the reader may use on it:
 * Changes for the sender, Answers for the one who was asked. Both sets of buttons ask for
 * confirmation and then go through useChange, which runs the call, reads the requests again and
 * tells the outcome last. The card keeps no copy of the request, so a new status shows when the
 * parent passes in the request that was read anew.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { counted, inTitleCase } from '#/lib/text'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Fact, Facts } from '#/ui/Fact'
import { IconLine } from '#/ui/IconLine'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'
import {
  cancelDateRequest,
  type DateRequest,
  readDateRequestsAnew,
  respondToDateRequest,
} from './dateRequests'
import { nameOf } from './PersonRow'

/**
 * A status without an entry, such as 'pending', gets the 'warning' tone where the badge is drawn.
 */
const tones = new Map<string, ToneName>([
  ['accepted', 'success'],
  ['declined', 'danger'],
])

/**
 * Whatever isn't listed here is shown as 'Acceptor Pays', so a further way of paying needs its own
 * entry or it would be mislabelled.
 */
const whoPays = new Map([
  ['split', 'Split the Bill'],
  ['initiator_pays', 'Initiator Pays'],
])

/** "Tuesday, January 1, 2030 at 6:30 PM", as the device writes it. */
const momentInWords = (time: string) =>
  new Date(time).toLocaleString(undefined, { dateStyle: 'full', timeStyle: 'short' })

/**
 * The group is named from three people on: a count of 2 gives "2 people" even if a preference is
 * stored, while 4 with a preference adds it in brackets.
 */
const peopleInWords = ({ number_of_people: count, gender_preference: group }: DateRequest) =>
  `${count} people${count > 2 && group ? ` (${inTitleCase(group)})` : ''}`

interface Props {
  request: DateRequest
  /** Whether the reader sent it. */
  isMine: boolean
}

/** One date that was asked for, as either side sees it. */
export function DateRequestCard({ request, isMine }: Props) {
  // The card shows the other side, not the reader. That person can be missing, hence the optional
  // access to the picture below.
  const person = isMine ? request.to_user : request.from_user
  const { status } = request
  // Optional details are left out when they are empty. The number of activities goes through
  // Boolean because a bare 0 before && would itself be rendered, and React Native doesn't accept
  // text outside a Text. Expenses and people have no such condition and are always listed.
  return (
    <Card>
      <ListRow
        leading={<Avatar name={nameOf(person)} uri={person?.profile_picture} />}
        title={`${isMine ? 'To' : 'From'}: ${nameOf(person)}`}
        trailing={<Badge title={inTitleCase(status)} tone={tones.get(status) ?? 'warning'} />}
      />
      <View style={{ gap: space.xs }}>
        <Text variant="heading">{request.date_title}</Text>
        {request.date_description && <Text color="secondary">{request.date_description}</Text>}
      </View>
      <View style={{ gap: space.s }}>
        <IconLine icon="location-outline" text={request.date_location} />
        <IconLine icon="calendar-outline" text={momentInWords(request.date_time)} />
        <IconLine icon="time-outline" text={counted(request.date_duration_hours, 'hour', 'hours')} />
      </View>
      {Boolean(request.suggested_activities?.length) && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
          {request.suggested_activities?.map((activity, place) => (
            // The same one can be there twice.
            // biome-ignore lint/suspicious/noArrayIndexKey: they have no other
            <Badge key={place} title={activity} tone="primary" />
          ))}
        </View>
      )}
      <Facts>
        {request.dress_code && <Fact inline label="Dress Code:" value={inTitleCase(request.dress_code)} />}
        {request.budget_range && <Fact inline label="Budget:" value={inTitleCase(request.budget_range)} />}
        <Fact inline label="Expenses:" value={whoPays.get(request.expense_handling) ?? 'Acceptor Pays'} />
        <Fact inline label="People:" value={peopleInWords(request)} />
        {request.special_requests && (
          <Fact inline label="Special Requests:" value={request.special_requests} />
        )}
        {request.response_message && <Fact inline label="Response:" value={request.response_message} />}
      </Facts>
      {status === 'pending' && (isMine ? <Changes request={request} /> : <Answers request={request} />)}
    </Card>
  )
}

/** One thing at a time. The list is read anew before anything is said: the other side may have been faster. */
function useChange(failed: string) {
  // Belongs to one set of buttons: while one of them is at work, both are disabled, but other
  // cards stay usable.
  const [isBusy, setBusy] = useState(false)
  // Takes a function and not a running promise, so that the buttons are disabled before the call
  // starts. A failing task doesn't reach the caller as an error; it is logged and becomes the text
  // of the alert.
  const change = async (task: () => Promise<unknown>, done: string) => {
    setBusy(true)
    // Title and message of the closing alert, held back until the list has been read. It starts as
    // the success and is replaced if the task throws.
    let outcome: [string, string] = ['Success', done]
    try {
      await task()
    } catch (error) {
      console.warn(failed, error)
      outcome = ['Error', reasonOf(error, failed)]
    }
    // Runs after a failure too, since a refusal may mean that the request has changed in the
    // meantime. The new status can take these buttons off the screen; the rest of this function
    // still runs, so the alert comes all the same.
    await readDateRequestsAnew()
    setBusy(false)
    alert(...outcome)
  }
  return { isBusy, change }
}

/**
 * The buttons of the one who was asked. Decline stays when the date has passed, and just Accept
 * gives way to a note.
 */
function Answers({ request }: { request: DateRequest }) {
  const { isBusy, change } = useChange('Failed to respond to date request')
  // The status does double duty: it is sent as the answer and it ends the success message, as in
  // "Date request accepted".
  const answer = async (status: 'accepted' | 'declined') => {
    const yes = status === 'accepted' ? 'Accept' : 'Decline'
    const isSure = await confirm({
      title: `${yes} Date Request`,
      message: `Are you sure you want to ${yes.toLowerCase()} this date request?`,
      yes,
      destructive: status === 'declined',
    })
    if (isSure) await change(() => respondToDateRequest(request, status), `Date request ${status}`)
  }
  // Worked out at each render, with no timer behind it, so a card that stays open switches to the
  // note when it is next drawn. A date that starts this very moment counts as passed.
  const isPast = Date.parse(request.date_time) <= Date.now()
  return (
    <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.s }}>
      {isPast ? (
        <Text variant="small" color="secondary" style={{ flex: 1 }}>
          This date has passed.
        </Text>
      ) : (
        <Button
          title="Accept"
          accessibilityLabel={`Accept: ${request.date_title}`}
          icon="checkmark"
          tone="success"
          disabled={isBusy}
          onPress={() => answer('accepted')}
          style={{ flex: 1 }}
        />
      )}
      <Button
        title="Decline"
        accessibilityLabel={`Decline: ${request.date_title}`}
        icon="close"
        tone="danger"
        variant="tinted"
        disabled={isBusy}
        onPress={() => answer('declined')}
        style={{ flex: 1 }}
      />
    </View>
  )
}

/**
 * The buttons of the sender. Editing hands the id alone to the next screen, while cancelling
 * happens here after a confirmation.
 */
function Changes({ request }: { request: DateRequest }) {
  const { isBusy, change } = useChange('Failed to cancel date request')
  const cancel = async () => {
    // The question is itself about cancelling, so both answers are spelled out; a plain "Cancel"
    // could be read either way.
    const isSure = await confirm({
      title: 'Cancel Date Request',
      message: 'Are you sure you want to cancel this date request?',
      yes: 'Cancel Request',
      no: 'Keep It',
      destructive: true,
    })
    if (isSure) await change(() => cancelDateRequest(request.id), 'Date request cancelled')
  }
  return (
    <View style={{ flexDirection: 'row', gap: space.s }}>
      <Button
        title="Edit"
        accessibilityLabel={`Edit: ${request.date_title}`}
        icon="create-outline"
        variant="tinted"
        disabled={isBusy}
        onPress={() => router.push(`/dating/edit-date-request?dateRequestId=${request.id}`)}
        style={{ flex: 1 }}
      />
      <Button
        title="Cancel"
        accessibilityLabel={`Cancel: ${request.date_title}`}
        icon="close"
        variant="outline"
        tone="danger"
        disabled={isBusy}
        onPress={cancel}
        style={{ flex: 1 }}
      />
    </View>
  )
}
