/*
 * Draws one item under review and offers the decisions that its present status allows. The status
 * picks a badge tone, a list of decisions and whether a reason can be typed. A decision goes to
 * the functions of publicationReviews along with the item as it is shown here, and the typed text
 * is cleared only once that decision reports success.
 */
import { useState } from 'react'
import { Decisions } from '#/features/admin/Decisions'
import { MemberHead } from '#/features/admin/MemberHead'
import { ReviewedMedia } from '#/features/admin/ReviewedMedia'
import { dateAndTime } from '#/lib/dates'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { Field } from '#/ui/Field'
import { LinkifiedText } from '#/ui/LinkifiedText'
import { Notice } from '#/ui/Notice'
import {
  deleteApproved,
  handleModerate,
  type Kind,
  type ReviewItem,
  rejectApproved,
} from './publicationReviews'

const badgeTones = {
  pending: 'pending',
  approved: 'success',
  rejected: 'danger',
  resubmit: 'warning',
} as const

interface Props {
  kind: Kind
  item: ReviewItem
  /** What was typed as the reason, for as long as the screen is open. */
  reasons: Map<string, string>
}

/** One post or reel with all that it shows, and what staff can decide about it. */
export function ReviewCard({ kind, item, reasons }: Props) {
  const { id, userName, moderationStatus: status, moderationReason } = item
  // The Map gives the starting text only; afterwards this state drives the field and `type` keeps
  // the two in step.
  const [typed, setTyped] = useState(reasons.get(id) ?? '')
  const reason = typed.trim()
  const type = (text: string) => {
    reasons.set(id, text)
    setTyped(text)
  }
  /** What was typed has served once something is decided. */
  const then = (decide: () => Promise<boolean>) => async () => {
    if (await decide()) type('')
  }

  const approve = {
    title: 'Approve',
    tone: 'success',
    take: then(() => handleModerate(kind, item, 'approved')),
  } as const
  const reject = {
    title: 'Reject',
    tone: 'danger',
    take: then(() => handleModerate(kind, item, 'rejected', reason)),
  } as const
  // Keyed by status, so every status needs an entry, even an empty one. An approved item keeps the
  // look of Reject but swaps its action for rejectApproved, which always stores a reason. A
  // rejected item has nothing left to decide, and its empty list hides the buttons.
  const decisions = {
    pending: [
      approve,
      reject,
      {
        title: 'Resubmit',
        tone: 'warning',
        take: then(() => handleModerate(kind, item, 'resubmit', reason)),
      },
    ],
    resubmit: [approve, reject],
    approved: [
      { ...reject, take: then(() => rejectApproved(kind, item, reason)) },
      { title: 'Delete', tone: 'danger', variant: 'plain', take: then(() => deleteApproved(kind, item)) },
    ],
    rejected: [],
  } as const
  // A pending item can use the text for Reject and Resubmit, an approved post for Reject. An
  // approved reel gets no field, so with nothing typed earlier rejectApproved falls back on its
  // own wording.
  const takesReason = status === 'pending' || (status === 'approved' && kind === 'post')

  return (
    <Card>
      <MemberHead
        leading={<Avatar uri={item.userAvatar} name={userName} />}
        name={userName}
        badges={<Badge title={status.toUpperCase()} tone={badgeTones[status]} />}
        lines={[dateAndTime(item.created_at)]}
      />
      <ReviewedMedia photos={item.photos} videos={item.videos} author={userName} />
      {item.text ? <LinkifiedText>{item.text}</LinkifiedText> : null}
      {moderationReason && <Notice title="Previous Reason:">{moderationReason}</Notice>}
      {takesReason && (
        <Field
          label={`Rejection reason for ${userName}`}
          hideLabel
          placeholder="Rejection reason (optional)"
          lines={2}
          value={typed}
          onChangeText={type}
        />
      )}
      {decisions[status].length > 0 && (
        <Decisions about={`${kind} by ${userName}`} decisions={[...decisions[status]]} />
      )}
    </Card>
  )
}
