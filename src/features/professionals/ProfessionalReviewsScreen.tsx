/*
 * Shows a professional their rating figures and the reviews they have received. The own profile is
 * read first, and its approval opens the reviews query, which gathers the pages of a database
 * function into one list. A profile that is missing or not approved gets an explanation instead of
 * the list. The summary comes from the profile and the cards from the reviews, so a manual refresh
 * reads both.
 */
import { useQuery } from '@tanstack/react-query'
import { View } from 'react-native'
import { allPages } from '#/lib/allPages'
import { mediumDate } from '#/lib/dates'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import { type ProfessionalProfile, useOwnProfessionalProfile } from '#/state/professionals/ownProfile'
import { Avatar } from '#/ui/Avatar'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Icon } from '#/ui/Icon'
import { List } from '#/ui/List'
import { ListRow, RowIcon } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Stars } from '#/ui/Stars'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'

const TITLE = 'My Reviews'
/**
 * Shared by the query and `useReadOnReturn`; both must name the same cache entry.
 */
const KEY = ['received reviews']

const readReviews = () => allPages((from, to) => supabase.rpc('received_reviews').range(from, to))
/**
 * Taken from what the database function returns, so the cards follow a change in its columns.
 */
type Review = Awaited<ReturnType<typeof readReviews>>[number]

/** What members said about the professional, as far as staff have approved it. */
export function ProfessionalReviewsScreen() {
  const profile = useOwnProfessionalProfile()
  // False while the profile is loading too, which keeps the reviews query from running before
  // approval is known.
  const isApproved = profile.data?.approval_status === 'approved'
  const reviews = useQuery({ queryKey: KEY, queryFn: readReviews, enabled: isApproved, staleTime: 0 })
  useReadOnReturn(KEY)

  // `isLoadingError` means the first read failed; a failed refetch keeps the profile already
  // shown. Undefined data is let through to the list, so "No approved profile" doesn't flash up
  // during loading, while null data does lead there.
  if (profile.isLoadingError || (profile.data !== undefined && !isApproved)) {
    return (
      <Screen title={TITLE}>
        {profile.isLoadingError ? (
          <ErrorState onRetry={profile.refetch} />
        ) : (
          <EmptyState
            icon="star-outline"
            title="No approved profile"
            text="Reviews show here once staff have approved your professional profile."
          />
        )}
      </Screen>
    )
  }
  // The replaced `refetch` waits for both reads, so the figures above the list are renewed along
  // with the cards.
  return (
    <Screen title={TITLE} fixed>
      <List
        query={{ ...reviews, refetch: () => Promise.all([reviews.refetch(), profile.refetch()]) }}
        renderItem={review => <ReviewCard review={review} />}
        gap={space.m}
        header={profile.data && <Summary profile={profile.data} />}
        empty={
          <EmptyState
            icon="star-outline"
            title="No reviews yet"
            text="Your approved reviews will appear here once users rate their sessions with you."
          />
        }
      />
    </Screen>
  )
}

function Summary({ profile }: { profile: ProfessionalProfile }) {
  const { tones } = useTheme()
  // `Number` accepts an average that arrives as text or as a number, and `toFixed` leaves one
  // decimal: 4.666 becomes "4.7", and 5 becomes "5.0".
  const figures = [
    ['Average Rating', Number(profile.rating_average).toFixed(1)],
    ['Total Ratings', profile.rating_count],
    ['Reviews', profile.review_count],
  ] as const
  // The star goes by position, so the average has to stay first in `figures`.
  return (
    <Card style={{ flexDirection: 'row', marginBottom: space.l }}>
      {figures.map(([name, figure], index) => (
        <View key={name} style={{ flex: 1, alignItems: 'center', gap: space.xs }}>
          <View style={{ flexDirection: 'row', alignItems: 'center', gap: space.xs }}>
            {index === 0 && <Icon name="star" size={20} color={tones.warning.text} />}
            <Text variant="title" level={null}>
              {figure}
            </Text>
          </View>
          <Text variant="caption" color="secondary" align="center">
            {name}
          </Text>
        </View>
      ))}
    </Card>
  )
}

function ReviewCard({ review }: { review: Review }) {
  // Anonymity is decided first: the name and picture are then passed over even if the row carries
  // them. Otherwise a null or empty name becomes "User".
  const name = review.is_anonymous ? 'Anonymous' : review.reviewer_name || 'User'
  return (
    <Card>
      <ListRow
        leading={
          review.is_anonymous ? (
            <RowIcon icon="person-outline" tone="neutral" />
          ) : (
            <Avatar name={name} uri={review.reviewer_picture} size={40} />
          )
        }
        title={name}
        subtitle={review.session_date ? mediumDate(review.session_date) : undefined}
        trailing={<Stars rating={review.rating} />}
      />
      {review.review_text && <Text>{review.review_text}</Text>}
    </Card>
  )
}
