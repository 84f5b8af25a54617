/*
 * Lists identity documents for admins, with counts by status on top, and opens a review sheet for
 * pending ones. The status chosen in Counts goes to useIdentityReviews, whose result feeds
 * StaffList. Pressing a pending card stores it as selected; asListed then matches that selection
 * with the loaded list, and the sheet depends on the outcome. Reviews is a component of its own,
 * so its queries don't start before StaffGate renders it.
 */
import { useState } from 'react'
import { Counts } from '#/features/admin/Counts'
import { MemberHead } from '#/features/admin/MemberHead'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { asListed, useStatusCounts } from '#/features/admin/staffPages'
import { shortDate } from '#/lib/dates'
import { capitalized, inTitleCase } from '#/lib/text'
import { Badge } from '#/ui/Badge'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { Icon } from '#/ui/Icon'
import { ListRow, RowIcon } from '#/ui/ListRow'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { IdentityReviewSheet } from './IdentityReviewSheet'
import {
  type DocumentStatus,
  documentStatuses,
  type IdentityReview,
  tellThatLoadingFailed,
  useIdentityReviews,
} from './identityReviews'

/**
 * Shared by the gate and the list, so the heading is the same in both.
 */
const TITLE = 'ID Verifications'

/** Where admins look at identity documents. */
export const IdVerificationsScreen = () => (
  <StaffGate title={TITLE} text="Only Admins can review ID verifications" atLeast="admin">
    <Reviews />
  </StaffGate>
)

/**
 * Headings for the rows whose leads is set. The keys are the values of review.status; a status
 * without an entry would give a heading with a count but no words.
 */
const sections = new Map([
  ['pending', 'Pending Review'],
  ['approved', 'Approved'],
  ['rejected', 'Rejected'],
])

function Reviews() {
  // Null while no single status is chosen.
  const [status, setStatus] = useState<DocumentStatus | null>(null)
  const [selected, setSelected] = useState<IdentityReview | null>(null)
  const reviews = useIdentityReviews(status)
  // The sheet goes by this and not by selected itself. It shows only while the status here is
  // 'pending', so a document that has been decided can't be opened for review.
  const review = asListed(reviews, selected)
  // Undefined until the counts are loaded; the headings show … in place of a number until then.
  const { data: counts } = useStatusCounts('verification_documents', documentStatuses)

  return (
    <StaffList
      title={TITLE}
      query={reviews}
      onFailure={tellThatLoadingFailed}
      renderItem={review => (
        <>
          {review.leads && (
            <Text variant="heading" style={{ paddingVertical: 8 }}>
              {sections.get(review.status)} ({counts?.get(review.status as DocumentStatus) ?? '…'})
            </Text>
          )}
          {review.status === 'pending' ? (
            <PendingCard review={review} onPress={() => setSelected(review)} />
          ) : (
            <ReviewedCard review={review} />
          )}
        </>
      )}
      empty={<EmptyState icon="shield-outline" title="No ID verification requests" />}
      header={
        <Counts
          counts={documentStatuses.map(value => ({
            value,
            title: capitalized(value),
            count: counts?.get(value),
          }))}
          value={status}
          onChange={setStatus}
        />
      }
    >
      {review?.status === 'pending' && (
        <IdentityReviewSheet review={review} onClose={() => setSelected(null)} />
      )}
    </StaffList>
  )
}

/**
 * The whole card can be pressed, unlike a ReviewedCard, which has no action.
 */
const PendingCard = ({ review, onPress }: { review: IdentityReview; onPress: () => void }) => (
  <Card onPress={onPress}>
    <MemberHead
      leading={<RowIcon icon="id-card-outline" tone="warning" />}
      name={review.fullName}
      badges={<Badge title="Pending" tone="pending" />}
      lines={[review.email]}
    />
    <Facts>
      <Fact inline label="Submitted:" value={shortDate(review.submitted_at)} />
      <Fact inline label="Document:" value={inTitleCase(review.document_type)} />
    </Facts>
  </Card>
)

/**
 * Pending documents don't come here, so whatever isn't approved is shown as rejected. A further
 * status would need its own case, or it would appear with a red cross.
 */
function ReviewedCard({ review }: { review: IdentityReview }) {
  const { tones } = useTheme()
  const isApproved = review.status === 'approved'
  const tone = isApproved ? 'success' : 'danger'
  // Without a review date the subtitle reads, for example, "Approved: N/A".
  const day = review.reviewed_at ? shortDate(review.reviewed_at) : 'N/A'
  return (
    <Card>
      <ListRow
        title={review.fullName}
        subtitle={`${isApproved ? 'Approved' : 'Rejected'}: ${day}`}
        trailing={
          <Icon name={isApproved ? 'checkmark-circle' : 'close-circle'} size={24} color={tones[tone].text} />
        }
      />
      {!isApproved && review.rejection_reason && (
        <Fact inline label="Reason:" value={review.rejection_reason} />
      )}
    </Card>
  )
}
