/*
 * Turns the latest identity submission into a notice with a tone, an icon, a date and, after a
 * rejection, the reason. Its status picks an entry from a table of looks, except that a rejection
 * without a reviewer gets an entry of its own. It shows a spinner while loading and nothing when
 * there is no submission.
 */
import { View } from 'react-native'
import { shortDate } from '#/lib/dates'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Spinner } from '#/ui/Spinner'
import { Text } from '#/ui/Text'
import type { Submission } from './identityDocuments'

interface Props {
  submission: Submission | null | undefined
  isLoading: boolean
}

const reviewedOn = ({ reviewed_at }: Submission) => (reviewed_at ? shortDate(reviewed_at) : 'N/A')

/**
 * Keyed by status, plus one entry that is no status. Each has a date function because they read
 * different fields. The const assertion keeps tones and icon names as literals, as plain strings
 * would be too wide for a prop that takes only certain names.
 */
const looks = {
  pending: {
    tone: 'warning',
    icon: 'time-outline',
    title: 'Verification Pending',
    date: ({ submitted_at }: Submission) => `Submitted: ${shortDate(submitted_at)}`,
    text: "Your ID is under review. We'll notify you once it's been processed.",
  },
  approved: {
    tone: 'success',
    icon: 'checkmark-circle-outline',
    title: 'Verification Approved',
    date: (submission: Submission) => `Approved: ${reviewedOn(submission)}`,
    text: 'Your identity has been verified successfully.',
  },
  rejected: {
    tone: 'danger',
    icon: 'close-circle-outline',
    title: 'Verification Rejected',
    date: (submission: Submission) => `Rejected: ${reviewedOn(submission)}`,
    text: 'Please review the reason above and resubmit with a new document.',
  },
  outdated: {
    tone: 'warning',
    icon: 'refresh-outline',
    title: 'New Document Needed',
    date: (submission: Submission) => `Since: ${reviewedOn(submission)}`,
    text: 'Your identity was not found wrong: only the name has to match again.',
  },
} as const

/** How far the review of the member's document is; nothing before the first one. */
export function SubmissionStatus({ submission, isLoading }: Props) {
  if (isLoading) {
    return (
      <View role="status" style={{ alignItems: 'center', gap: space.s, padding: space.l }}>
        <Spinner />
        <Text color="secondary">Loading status...</Text>
      </View>
    )
  }
  if (!submission) return null

  // A new name ends the proof of the old one, without anybody's verdict.
  const isOutdated = submission.status === 'rejected' && !submission.reviewed_by
  // A rejected submission with no reviewed_by shows "New Document Needed" in the warning tone;
  // with one it shows "Verification Rejected" in the danger tone. A new status needs its own entry
  // in the table, as the cast keeps the type checker from noticing a gap.
  const { tone, icon, title, date, text } =
    looks[isOutdated ? 'outdated' : (submission.status as keyof typeof looks)]
  // Tests the status itself, so an outdated submission shows its reason too.
  const reason = submission.status === 'rejected' && submission.rejection_reason
  return (
    <Notice tone={tone} icon={icon} title={title}>
      <Text variant="small">{date(submission)}</Text>
      {reason && (
        <View style={{ paddingVertical: space.xs }}>
          <Text variant="label">Reason:</Text>
          <Text>{reason}</Text>
        </View>
      )}
      <Text variant="small">{text}</Text>
    </Notice>
  )
}
