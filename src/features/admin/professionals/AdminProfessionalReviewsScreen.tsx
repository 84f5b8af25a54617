/*
 * Lets staff page through reviews by moderation status and pass a verdict on the pending ones. The
 * filter goes into both the query key and the query. Pressing a verdict on a card merely opens the
 * sheet; the verdict itself is chosen there, with an optional reason, and sent through a database
 * function. The sheet is shown only while the opened review is found in the list and still
 * pending.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { carryOut } from '#/features/admin/staffAction'
import { asListed, PAGE, useStaffPages } from '#/features/admin/staffPages'
import { useLiveStaffList } from '#/features/admin/useLiveStaffList'
import { shortDate } from '#/lib/dates'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { Badge } from '#/ui/Badge'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { Fact, Facts } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import type { IconName } from '#/ui/iconProps'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { PickOne } from '#/ui/Pick'
import { Sheet } from '#/ui/Sheet'
import { Stars } from '#/ui/Stars'
import { Text } from '#/ui/Text'
import type { ToneName } from '#/ui/theme'

const TITLE = 'Professional Reviews'

/** Where staff decide which reviews professionals get to read. */
export const AdminProfessionalReviewsScreen = () => (
  <StaffGate title={TITLE} atLeast="moderator">
    <Reviews />
  </StaffGate>
)

/**
 * Apart from "all", which adds no condition, the values are compared with moderation_status as
 * they stand, so renaming one changes what is found.
 */
const filters = [
  { value: 'all', title: 'All' },
  { value: 'pending', title: 'Pending' },
  { value: 'approved', title: 'Approved' },
  { value: 'rejected', title: 'Rejected' },
  { value: 'flagged', title: 'Flagged' },
] as const
type Filter = (typeof filters)[number]['value']

/**
 * A function, because supabase-js filters modify the builder they are called on; a shared builder
 * would gather the conditions of earlier reads. The names after the exclamation marks tell
 * PostgREST which foreign key to join by.
 */
const rows = () =>
  supabase.from('professional_reviews').select(
    `id, session_id, rating, review_text, is_anonymous, moderation_status, moderation_reason, created_at,
       user:users!professional_reviews_user_id_fkey(full_name),
       professional:professional_profiles!professional_reviews_professional_id_fkey(full_name)`,
  )
type Review = NonNullable<Awaited<ReturnType<typeof rows>>['data']>[number]

/**
 * With the filter in the key, each status keeps its own pages. The last row loaded marks where the
 * next page begins, going by created_at.
 */
const useReviews = (filter: Filter) =>
  useStaffPages<Review>(['professional_reviews', filter], last =>
    readBehind(last, 'created_at', filter === 'all' ? rows() : rows().eq('moderation_status', filter), PAGE),
  )

function Reviews() {
  const [filter, setFilter] = useState<Filter>('all')
  const [moderated, setModerated] = useState<Review | null>(null)
  const reviews = useReviews(filter)
  // Looked up anew on each render, so the pending check below judges the listed review rather than
  // the copy saved when a button was pressed.
  const review = asListed(reviews, moderated)
  useLiveStaffList('admin-professional-reviews', 'professional_reviews')
  // Every Filter value comes from this array, so the fallback only satisfies the compiler, for
  // which find may return undefined.
  const { title } = filters.find(({ value }) => value === filter) ?? filters[0]

  return (
    <StaffList
      title={TITLE}
      query={reviews}
      onFailure={error => {
        console.warn('Error loading reviews:', error)
        alert('Error', 'Failed to load professional reviews')
      }}
      header={<PickOne label="Status" options={filters} value={filter} onChange={setFilter} />}
      empty={
        <EmptyState
          icon="star-outline"
          title="No Reviews Found"
          text={
            filter === 'all'
              ? 'No professional reviews have been submitted yet.'
              : `No reviews with status "${title}".`
          }
        />
      }
      renderItem={review => <ReviewCard review={review} onModerate={() => setModerated(review)} />}
    >
      {review?.moderation_status === 'pending' && (
        <ModerationSheet review={review} onClose={() => setModerated(null)} />
      )}
    </StaffList>
  )
}

/**
 * Pending has no entry and takes the neutral look the card falls back to, as does any status not
 * listed here.
 */
const looks = new Map<string, { tone: ToneName; icon: IconName }>([
  ['approved', { tone: 'success', icon: 'checkmark-circle-outline' }],
  ['rejected', { tone: 'danger', icon: 'close-circle-outline' }],
  ['flagged', { tone: 'warning', icon: 'flag-outline' }],
])

/**
 * Feeds both the buttons on a card and the footer of the sheet, which keeps their choices and
 * order alike. The status is the value sent to the database function and the word used in the
 * success message.
 */
const verdicts = [
  { status: 'approved', title: 'Approve', tone: 'success', icon: 'checkmark' },
  { status: 'rejected', title: 'Reject', tone: 'danger', icon: 'close' },
  { status: 'flagged', title: 'Flag', tone: 'warning', icon: 'flag-outline' },
] as const

function ReviewCard({ review, onModerate }: { review: Review; onModerate: () => void }) {
  // The anonymous flag is tested before the name. The name is loaded for anonymous reviews too, so
  // any further use of review.user has to make the same test.
  const author = review.is_anonymous ? 'Anonymous' : review.user?.full_name || 'Unknown'
  // The verdict buttons appear only on pending reviews and all call the same handler without
  // passing on their status. Session ids are shortened to their first 8 characters.
  return (
    <Card>
      <View style={{ flexDirection: 'row', justifyContent: 'space-between', gap: space.m }}>
        <View style={{ gap: space.s }}>
          <Stars rating={review.rating} />
          <Badge
            {...(looks.get(review.moderation_status) ?? { tone: 'neutral', icon: 'alert-circle-outline' })}
            title={review.moderation_status.toUpperCase()}
          />
        </View>
        <Text variant="small" color="secondary">
          {shortDate(review.created_at)}
        </Text>
      </View>
      {review.review_text && <Text>{review.review_text}</Text>}
      <Facts>
        <Fact inline label="User:" value={author} />
        <Fact inline label="Professional:" value={review.professional?.full_name || 'Unknown'} />
        {review.session_id && <Fact inline label="Session:" value={`${review.session_id.slice(0, 8)}...`} />}
      </Facts>
      {review.moderation_reason && (
        <Notice tone="neutral" title="Moderation Reason:">
          {review.moderation_reason}
        </Notice>
      )}
      {review.moderation_status === 'pending' && (
        <View style={{ flexDirection: 'row', gap: space.s }}>
          {verdicts.map(({ status, ...look }) => (
            <Button
              key={status}
              {...look}
              accessibilityLabel={`${look.title}: review of ${review.professional?.full_name}`}
              size="small"
              variant="tinted"
              onPress={onModerate}
              style={{ flex: 1, paddingHorizontal: space.s }}
            />
          ))}
        </View>
      )}
    </Card>
  )
}

function ModerationSheet({ review, onClose }: { review: Review; onClose: () => void }) {
  const [reason, setReason] = useState('')
  // The status being sent, or undefined when idle. One value is enough to pick the button that
  // shows progress and to disable all of them.
  const [taken, setTaken] = useState<string>()

  const handleModerate = async (status: string) => {
    setTaken(status)
    // The request is passed as a function, so it starts when carryOut calls it. Without
    // throwOnError a refusal by the database would resolve normally and look like a success.
    await carryOut(
      () =>
        supabase
          .rpc('moderate_professional_review', { p_id: review.id, p_status: status, p_reason: reason })
          .throwOnError(),
      {
        done: `Review ${status} successfully`,
        close: onClose,
        failed: error => reasonOf(error, 'Failed to moderate review'),
      },
    )
    // Reached only if carryOut resolves: were it to reject, the status would stay set and the
    // buttons would remain disabled.
    setTaken(undefined)
  }

  // While a verdict is being sent the sheet counts as busy and its verdict and cancel buttons are
  // disabled, so a second verdict cannot be started with them.
  return (
    <Sheet
      visible
      title="Moderate Review"
      onClose={onClose}
      busy={taken !== undefined}
      footer={verdicts.map(({ status, title, tone }) => (
        <Button
          key={status}
          title={title}
          tone={tone}
          loading={taken === status}
          disabled={taken !== undefined}
          onPress={() => handleModerate(status)}
          style={{ flex: 1, paddingHorizontal: space.s }}
        />
      ))}
    >
      <Field
        label="Reason (optional):"
        placeholder="Enter moderation reason..."
        lines={4}
        maxLength={500}
        value={reason}
        onChangeText={setReason}
      />
      <Button title="Cancel" variant="plain" disabled={taken !== undefined} onPress={onClose} />
    </Sheet>
  )
}
