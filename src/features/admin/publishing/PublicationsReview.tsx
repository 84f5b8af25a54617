/*
 * Two moderator-only screens share one queue, which differs between posts and reels just by the
 * kind it is given. The chosen status selects the pages that are read, while the counts above the
 * list are read separately and cover the statuses one by one. The queue opens on pending items and
 * hands each one to a ReviewCard, which does the deciding.
 */
import { useState } from 'react'
import { Counts } from '#/features/admin/Counts'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { useStatusCounts } from '#/features/admin/staffPages'
import { alert } from '#/lib/dialogs'
import { capitalized } from '#/lib/text'
import { EmptyState } from '#/ui/EmptyState'
import { type Kind, type ModerationStatus, moderationStatuses, useReviewItems } from './publicationReviews'
import { ReviewCard } from './ReviewCard'

/** Where staff decide what of the members' posts everybody sees. */
export const AdminPostsReviewScreen = () => (
  <StaffGate title="Posts Review" atLeast="moderator">
    <Queue kind="post" />
  </StaffGate>
)

export const AdminReelsReviewScreen = () => (
  <StaffGate title="Reels Review" atLeast="moderator">
    <Queue kind="reel" />
  </StaffGate>
)

function Queue({ kind }: { kind: Kind }) {
  const [status, setStatus] = useState<ModerationStatus | null>('pending')
  // Kept in state without a setter so that the same Map lasts through every render. Cards write to
  // it directly, which doesn't render the queue again, and a card that mounts anew finds its text
  // here.
  const [reasons] = useState(() => new Map<string, string>())
  const items = useReviewItems(kind, status)
  const { data: counts } = useStatusCounts(`${kind}s`, moderationStatuses, 'moderation_status')
  // Stays undefined until the counts are there, so no false zero is shown. Counts of 3, 10, 2 and
  // 1 give 16 for All.
  const all = counts && [...counts.values()].reduce((sum, count) => sum + count, 0)

  return (
    <StaffList
      title={kind === 'post' ? 'Review Posts' : 'Review Reels'}
      query={items}
      onFailure={error => {
        console.error(`Failed to load ${kind}s:`, error)
        alert('Error', `Failed to load ${kind}s`)
      }}
      renderItem={item => <ReviewCard kind={kind} item={item} reasons={reasons} />}
      empty={
        <EmptyState
          icon={kind === 'post' ? 'eye-outline' : 'videocam-outline'}
          title={`No ${kind}s to review`}
        />
      }
      header={
        <Counts
          counts={[
            { value: null, title: 'All', count: all },
            ...moderationStatuses.map(value => ({
              value,
              title: capitalized(value),
              count: counts?.get(value),
            })),
          ]}
          value={status}
          onChange={setStatus}
        />
      }
    />
  )
}
