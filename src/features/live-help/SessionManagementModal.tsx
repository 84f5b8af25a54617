/*
 * Shows where a live help request or session stands and offers the actions that fit its status and
 * the viewer's side. Each action passes through change, which blocks the sheet, runs the backend
 * call, reports the outcome and then tells the parent to reload. Cancelling, ending and
 * rescheduling ask for confirmation first; requesting the address does not. The two small forms
 * share one note, and only one of them is open at a time.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'
import {
  cancelProfessionalSession,
  endProfessionalSession,
  type LiveSession,
  requestSessionAddress,
} from './liveHelp'

/**
 * Keyed by session.status. A status without an entry gives undefined, and the sheet then leaves
 * out the badge and its text.
 */
const states: Record<string, { title: string; icon: IconName; tone: ToneName; text: string }> = {
  pending_acceptance: {
    title: 'Pending Acceptance',
    icon: 'time-outline',
    tone: 'warning',
    text: 'Waiting for professional to accept your request',
  },
  active: {
    title: 'Active Session',
    icon: 'checkmark-circle-outline',
    tone: 'success',
    text: 'Professional has joined the conversation',
  },
}

interface Props {
  visible: boolean
  onClose: () => void
  session: LiveSession
  isProfessional: boolean
  /** After the session changed, or may have. */
  onChange: () => void
}

/** What the two sides can do about a request or a session. */
export const SessionManagementModal = (props: Props) => props.visible && <Management {...props} />

function Management({ onClose, session, isProfessional, onChange }: Props) {
  const [isBusy, setBusy] = useState(false)
  const [form, setForm] = useState<'reschedule' | 'address' | null>(null)
  // Shared by both forms, so it has to be emptied when one opens; see toggle.
  const [note, setNote] = useState('')
  const state = states[session.status]
  // Any status other than pending_acceptance is treated as a running session, which brings up End
  // Session instead of Cancel Session.
  const isWaiting = session.status === 'pending_acceptance'

  // Pressing the open form's button closes it; pressing the other one switches. Opening always
  // starts with an empty note: a reason typed under reschedule is gone once the address form
  // opens, and cannot be sent as an address message.
  const toggle = (which: typeof form) => {
    setForm(form === which ? null : which)
    if (form !== which) setNote('')
  }

  // Runs one backend call for all the handlers. It takes a function, so that the call starts after
  // the sheet is marked busy, and PromiseLike, because supabase builders are thenables and not
  // real promises. The call must reject on failure, since a returned error would count as success;
  // the functions in liveHelp see to that with throwOnError.
  const change = async (
    run: () => PromiseLike<unknown>,
    done: () => void,
    failed: (error: Error) => string,
  ) => {
    setBusy(true)
    try {
      await run()
      done()
    } catch (error) {
      console.warn('Error changing session:', error)
      alert('Error', failed(error as Error))
    }
    setBusy(false)
    // Also after a failure: the call may have arrived although its answer did not, or the other
    // side may have changed the session meanwhile. On success onClose has already been called by
    // now.
    onChange()
  }
  // Returns a function, so that the alert and the closing wait until change has seen the call
  // succeed. After a failure the sheet stays open and the note is kept.
  const finish = (title: string, message: string) => () => {
    alert(title, message)
    onClose()
  }

  const handleCancel = async () => {
    const isSure = await confirm({
      title: 'Cancel Session',
      message: 'Are you sure you want to cancel this session request? The professional will be notified.',
      no: 'Keep Session',
      yes: 'Yes, Cancel',
      destructive: true,
    })
    // Declining leaves everything as it was: no call, no busy state and no onChange.
    if (!isSure) return
    await change(
      () => cancelProfessionalSession(session.id),
      finish('Session Cancelled', 'Your session request has been cancelled.'),
      () => 'Failed to cancel session. Please try again.',
    )
  }

  // Both sides end a session through the same call; isProfessional changes only the wording.
  const handleEndSession = async () => {
    const isSure = await confirm({
      title: 'End Session',
      message: isProfessional
        ? 'Are you sure you want to end this session? The user will be notified.'
        : "Are you sure you want to end this session? You'll be able to leave a review after ending.",
      no: 'Keep Session',
      yes: 'End Session',
      destructive: true,
    })
    if (!isSure) return
    await change(
      () => endProfessionalSession(session.id),
      finish(
        'Session Ended',
        isProfessional
          ? 'Session ended. The user has been notified.'
          : 'This session has been ended. You can leave a review if you wish.',
      ),
      () => 'Failed to end session. Please try again.',
    )
  }

  // There is no separate call for rescheduling. It is the cancellation with the note as its
  // reason, so the session is gone afterwards and the member has to make a new request. The button
  // requires more than blanks in the note, which is then sent untrimmed.
  const handleRequestReschedule = async () => {
    const isSure = await confirm({
      title: 'Request Reschedule',
      message:
        'This will cancel the current session and send a message to the professional requesting a new time. Continue?',
      yes: 'Request Reschedule',
    })
    if (!isSure) return
    await change(
      () => cancelProfessionalSession(session.id, note),
      finish(
        'Reschedule Requested',
        'Your session has been cancelled and the professional has been notified. You can request a new session when ready.',
      ),
      // The member may not write to the professional, and the request stays.
      error =>
        'code' in error && error.code === '42501'
          ? 'Failed to request reschedule. Please try again.'
          : reasonOf(error, 'Failed to cancel session. Please try again.'),
    )
  }

  // Leaves the session as it is and sends the note even when empty, as the message is optional
  // here.
  const handleRequestAddress = () =>
    change(
      () => requestSessionAddress(session.id, note),
      finish('Address Requested', 'Your request for the session address has been sent to the professional.'),
      error => reasonOf(error, 'Failed to send address request. Please try again.'),
    )

  // While a request waits, the member can reschedule, ask for the address or cancel, and the
  // professional has no action here. Afterwards the member can ask for the address or end the
  // session, and the professional can end it.
  return (
    <Sheet visible title="Session Management" onClose={onClose} busy={isBusy}>
      {state && (
        <View style={{ gap: space.s }}>
          <Badge title={state.title} icon={state.icon} tone={state.tone} />
          <Text color="secondary">{state.text}</Text>
        </View>
      )}
      {!isProfessional && (
        <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
          {isWaiting && (
            <Toggle
              title="Request Reschedule"
              icon="calendar-outline"
              isOpen={form === 'reschedule'}
              isBusy={isBusy}
              onPress={() => toggle('reschedule')}
            />
          )}
          <Toggle
            title="Request Address"
            icon="location-outline"
            isOpen={form === 'address'}
            isBusy={isBusy}
            onPress={() => toggle('address')}
          />
        </View>
      )}
      {form === 'reschedule' && (
        <View style={{ gap: space.m }}>
          <Text variant="heading">Reschedule Request</Text>
          <Field
            label="Please provide a reason for rescheduling"
            placeholder="e.g., I need to reschedule due to a conflict..."
            lines={4}
            maxLength={1000}
            value={note}
            onChangeText={setNote}
            editable={!isBusy}
          />
          <Button
            title="Send Reschedule Request"
            disabled={!note.trim()}
            loading={isBusy}
            onPress={handleRequestReschedule}
          />
        </View>
      )}
      {form === 'address' && (
        <View style={{ gap: space.m }}>
          <Text variant="heading">Address Request</Text>
          <Field
            label="Add an optional message for the professional"
            placeholder="e.g., Please share the meeting location..."
            lines={3}
            maxLength={1000}
            value={note}
            onChangeText={setNote}
            editable={!isBusy}
          />
          <Button title="Request Address" loading={isBusy} onPress={handleRequestAddress} />
        </View>
      )}
      {isWaiting ? (
        !isProfessional && (
          <Button title="Cancel Session" tone="danger" loading={isBusy} onPress={handleCancel} />
        )
      ) : (
        <Button title="End Session" tone="danger" loading={isBusy} onPress={handleEndSession} />
      )}
    </Sheet>
  )
}

interface ToggleProps {
  title: string
  icon: IconName
  isOpen: boolean
  isBusy: boolean
  onPress: () => void
}

/**
 * Disabled while a call runs, because switching forms would empty the note that a failed attempt
 * still needs.
 */
const Toggle = ({ isOpen, isBusy, ...button }: ToggleProps) => (
  <Button
    {...button}
    size="small"
    variant={isOpen ? 'tinted' : 'outline'}
    disabled={isBusy}
    style={{ flexGrow: 1 }}
  />
)
