/*
 * Collects a reason and optional details in a sheet and passes them to `onReport`. The draft lives
 * here and not with the owner, so it has to be emptied on cancelling and after a stored report.
 * While a report is on its way, the fields and both buttons are locked. A failure keeps the sheet
 * and the draft for another try.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { Button } from './Button'
import { Choices } from './Choices'
import { Field } from './Field'
import { Icon } from './Icon'
import { Sheet } from './Sheet'
import { Text } from './Text'
import { useTheme } from './theme'

/**
 * The value is the title itself, so the wording shown is also what `onReport` receives as the
 * reason.
 */
const reasons = [
  'Spam or misleading',
  'Harassment or bullying',
  'Hate speech',
  'Violence or dangerous content',
  'Nudity or sexual content',
  'Copyright violation',
  'False information',
  'Other',
].map(reason => ({ value: reason, title: reason }))

type ContentType = 'post' | 'reel' | 'comment' | 'message' | 'profile'

interface Props {
  visible: boolean
  onClose: () => void
  contentType: ContentType
  /** Absent for a profile. */
  contentId?: string | undefined
  /** The author, the sender, the profile's member. */
  reportedUserId: string
  /** `reportContent` of the shared state. Nothing in its answer means that the report wasn't stored. */
  onReport: (
    contentType: ContentType,
    contentId: string | undefined,
    reportedUserId: string,
    reason: string,
    details?: string,
  ) => Promise<unknown>
}

/** Where a member reports anything: a reason, and what else they want to say. */
export function ReportContentModal({
  visible,
  onClose,
  contentType,
  contentId,
  reportedUserId,
  onReport,
}: Props) {
  const { tones } = useTheme()
  const [reason, setReason] = useState<string | null>(null)
  const [details, setDetails] = useState('')
  const [submitting, setSubmitting] = useState(false)

  const clear = () => {
    setReason(null)
    setDetails('')
  }
  // Empties the draft first, because the component may stay mounted while hidden and would
  // otherwise show the old choice when opened again.
  const close = () => {
    clear()
    onClose()
  }

  const submit = async () => {
    if (!reason) return
    setSubmitting(true)
    // The async wrapper turns an exception thrown straight away by `onReport` into a rejection, so
    // the one `catch` below covers both. Details of nothing but spaces are trimmed to an empty
    // string and sent as undefined.
    const report = async () =>
      onReport(contentType, contentId, reportedUserId, reason, details.trim() || undefined)
    // A rejection becomes null and so ends in the same branch as an empty answer.
    const stored = await report().catch(() => null)
    // Unlocks the sheet on success and failure alike, before either message is shown.
    setSubmitting(false)
    if (!stored) return alert('Error', 'Failed to submit report. Please try again.')
    // With the reason gone the submit button is disabled, so the same report can't be sent again
    // while the success message is up. The sheet itself closes only when OK is pressed.
    clear()
    alert('Success', 'Your report has been submitted. We will review it shortly.', [
      { text: 'OK', onPress: onClose },
    ])
  }

  return (
    <Sheet
      visible={visible}
      title={`Report ${contentType}`}
      icon={<Icon name="warning" color={tones.danger.text} />}
      onClose={close}
      busy={submitting}
      footer={
        <>
          <Button
            title="Cancel"
            variant="tinted"
            tone="neutral"
            onPress={close}
            disabled={submitting}
            style={{ flex: 1 }}
          />
          <Button
            title="Submit Report"
            tone="danger"
            onPress={submit}
            loading={submitting}
            disabled={!reason}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <View>
        <Text variant="strong">Why are you reporting this?</Text>
        <Text variant="small" color="secondary">
          Your report is anonymous
        </Text>
      </View>
      <Choices
        label="Why are you reporting this?"
        options={reasons}
        value={reason}
        onChange={setReason}
        disabled={submitting}
      />
      <Field
        label="Additional details (optional)"
        placeholder="Provide more context..."
        lines={4}
        value={details}
        onChangeText={setDetails}
        editable={!submitting}
      />
    </Sheet>
  )
}
