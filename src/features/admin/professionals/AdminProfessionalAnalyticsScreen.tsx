/*
 * Shows one set of figures about sessions, professionals, reviews and escalations for a chosen
 * time range. The range is part of the query key, so picking another segment starts its own read
 * while the previous figures stay on screen. A database function does the counting; only the
 * escalation rate is worked out here.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { View } from 'react-native'
import { Figure } from '#/features/admin/Figure'
import { StaffGate } from '#/features/admin/StaffGate'
import { supabase } from '#/lib/supabase'
import { Card } from '#/ui/Card'
import { ErrorState } from '#/ui/EmptyState'
import { Fact } from '#/ui/Fact'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'

const TITLE = 'Professional Analytics'

/** Figures about professional help, counted by the backend. */
export const AdminProfessionalAnalyticsScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Analytics />
  </StaffGate>
)

/**
 * The constant assertion makes Range a union of exactly these values. An entry whose days are
 * undefined has no lower time limit.
 */
const ranges = [
  { value: '7d', title: '7 Days', days: 7 },
  { value: '30d', title: '30 Days', days: 30 },
  { value: '90d', title: '90 Days', days: 90 },
  { value: 'all', title: 'All Time', days: undefined },
] as const
type Range = (typeof ranges)[number]['value']

/** The same time of day so many days ago; nothing for all time. */
function getDateFilter(range: Range) {
  const days = ranges.find(({ value }) => value === range)?.days
  // An undefined p_since is dropped when the arguments are turned into JSON, so the request for
  // all time carries no start.
  if (!days) return undefined
  const start = new Date()
  // setDate rolls over month borders: 7 days before 5 March asks for day -2, which is 26 February
  // in a common year.
  start.setDate(start.getDate() - days)
  return start.toISOString()
}

const useFigures = (range: Range) =>
  useQuery({
    queryKey: ['staff', 'professional figures', range],
    // The start is computed inside the fetch, so each refetch moves the window forward. A
    // timestamp in the key would differ from render to render and keep starting new reads; the
    // range name is stable.
    queryFn: async () => {
      // single() unwraps the one row into an object and reports an error if there is not exactly
      // one.
      const { data } = await supabase
        .rpc('professional_figures', { p_since: getDateFilter(range) })
        .single()
        .throwOnError()
      return data
    },
    // Hands over the figures of the previous key while a new range loads, so the cards do not give
    // way to the loading state.
    placeholderData: before => before,
    staleTime: 0,
  })

type Figures = NonNullable<ReturnType<typeof useFigures>['data']>

function Analytics() {
  const [range, setRange] = useState<Range>('30d')
  const { data, isError, refetch } = useFigures(range)
  // Data is tested before the error, so a failed refresh keeps the figures already loaded for that
  // range.
  return (
    <Screen title={TITLE} onRefresh={refetch}>
      <Text variant="label">Time Range:</Text>
      <Segmented label="Time Range" options={ranges} value={range} onChange={setRange} />
      {data ? (
        <FigureCards figures={data} />
      ) : isError ? (
        <ErrorState title="Failed to load analytics" onRetry={refetch} />
      ) : (
        <Loading label="Loading analytics..." />
      )}
    </Screen>
  )
}

function FigureCards({ figures }: { figures: Figures }) {
  const { total_sessions, total_escalations, average_rating } = figures
  // 3 escalations in 8 sessions are 37.5, shown as 38%. Without sessions the rate is 0 rather than
  // NaN.
  const rate = total_sessions ? Math.round((total_escalations / total_sessions) * 100) : 0
  return (
    <>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.m }}>
        <Figure icon="chatbubbles-outline" tone="primary" title="Total Sessions" value={total_sessions} />
        <Figure
          icon="checkmark-circle-outline"
          tone="success"
          title="Active Sessions"
          value={figures.active_sessions}
        />
        <Figure
          icon="people-outline"
          tone="warning"
          title="Total Professionals"
          value={figures.total_professionals}
        />
        <Figure
          icon="trending-up-outline"
          tone="success"
          title="Active Now"
          value={figures.active_professionals}
        />
      </View>
      <Card title="Session Statistics">
        <Fact label="Completed Sessions" value={String(figures.completed_sessions)} />
        <Fact label="Avg. Duration" value={`${figures.average_minutes} min`} />
      </Card>
      <Card title="Quality Metrics">
        <Fact label="Average Rating" value={average_rating > 0 ? `${average_rating} ⭐` : 'N/A'} />
        <Fact label="Total Reviews" value={String(figures.total_reviews)} />
      </Card>
      <Card title="Escalation Metrics">
        <Fact label="Total Escalations" value={String(total_escalations)} />
        <Fact label="Escalation Rate" value={`${rate}%`} />
      </Card>
    </>
  )
}
