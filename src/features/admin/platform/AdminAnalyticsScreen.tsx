/*
 * Shows staff the size of the community as a grid of counts and a card of averages. Analytics
 * fetches one row of counts from the database and mounts Figures only once it is there, so Figures
 * need not deal with missing data. The rates are not fetched but worked out from the same counts
 * by ratesOf.
 */
import { useQuery } from '@tanstack/react-query'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { supabase } from '#/lib/supabase'
import { Card } from '#/ui/Card'
import { ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import type { IconName } from '#/ui/iconProps'
import { ListRow, RowIcon } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { type PlatformCounts, ratesOf } from './figures'

/** How large the community is. */
export const AdminAnalyticsScreen = () => (
  <StaffGate title="Analytics" atLeast="admin">
    <Analytics />
  </StaffGate>
)

function Analytics() {
  const counts = useQuery({
    queryKey: ['staff', 'analytics'],
    // single() asks for the one row itself instead of an array. throwOnError is what lets useQuery
    // notice a failure: without it the error would come back as a value, data would be null, and
    // the screen would show neither figures nor the error state.
    queryFn: async () => (await supabase.rpc('platform_counts').single().throwOnError()).data,
    staleTime: 0,
  })
  return (
    <Screen title="Analytics Dashboard">
      {counts.isLoadingError && <ErrorState onRetry={counts.refetch} />}
      {counts.isLoading && <Loading rows={5} />}
      {counts.data && <Figures counts={counts.data} />}
    </Screen>
  )
}

function Figures({ counts }: { counts: PlatformCounts }) {
  // Worked out at each render, so the rates always belong to the counts shown beside them.
  const rates = ratesOf(counts)
  return (
    <>
      <ListRow icon="bar-chart-outline" title="Platform Analytics" subtitle="Overview of your platform" />
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.m }}>
        <Figure
          icon="people-outline"
          value={counts.users}
          title="Total Users"
          text={`${counts.verified_users} verified`}
        />
        <Figure
          icon="heart-outline"
          value={counts.relationships}
          title="Relationships"
          text={`${counts.verified_relationships} verified`}
        />
        <Figure icon="trending-up-outline" value={counts.posts} title="Total Posts" text="All time" />
        <Figure icon="film-outline" value={counts.reels} title="Total Reels" text="All time" />
        <Figure icon="chatbubble-outline" value={counts.messages} title="Messages" text="All time" />
        <Figure
          icon="trending-up-outline"
          value={rates.verification}
          title="Verification Rate"
          text="User verification"
        />
      </View>
      <Card title="Engagement Metrics">
        <Fact label="Avg. Posts per User" value={rates.posts} />
        <Fact label="Avg. Reels per User" value={rates.reels} />
        <Fact label="Relationship Rate" value={rates.relationship} />
      </Card>
    </>
  )
}

interface FigureProps {
  icon: IconName
  /**
   * A string is accepted as well, for figures that are already formatted.
   */
  value: number | string
  title: string
  text: string
}

/**
 * The basis of 45% puts two cards in a row: two take 90% and leave up to 10% for the gap, while a
 * third would need 135% and wraps. flexGrow then shares out the space left, so the six figures
 * fill three rows.
 */
const Figure = ({ icon, value, title, text }: FigureProps) => (
  <Card style={{ flexGrow: 1, flexBasis: '45%' }}>
    <RowIcon icon={icon} />
    <Text variant="title" level={null}>
      {value}
    </Text>
    <View>
      <Text variant="strong">{title}</Text>
      <Text variant="small" color="secondary">
        {text}
      </Text>
    </View>
  </Card>
)
