/*
 * Shows super admins the latest activity entries as cards, newest first. The query lives in the
 * component inside the gate, so loading starts when that component mounts. The row type is
 * inferred from the query itself, which keeps the selected columns, the helper and the card in
 * step at compile time. It is one bounded read, and nothing here pages further back.
 */
import { useQuery } from '@tanstack/react-query'
import { View } from 'react-native'
import { StaffGate } from '#/features/admin/StaffGate'
import { dateAndTime } from '#/lib/dates'
import { supabase } from '#/lib/supabase'
import { Card } from '#/ui/Card'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { getActionColor, getActionIcon } from './actionLooks'

const TITLE = 'Activity Logs'
/**
 * Serves as the query limit and is printed in the list header, so the two cannot drift apart.
 */
const NEWEST = 100

/** What members and staff did last, for super admins. */
export const AdminLogsScreen = () => (
  <StaffGate title={TITLE} text="Only Super Admins can view logs" atLeast="super_admin">
    <Logs />
  </StaffGate>
)

const readLogs = () =>
  supabase
    .from('activity_logs')
    .select(
      'id, action, resource_type, resource_id, details, created_at, user:users!activity_logs_user_id_fkey(full_name)',
    )
    .order('created_at', { ascending: false })
    .limit(NEWEST)
/**
 * Follows from the select string: dropping a column there makes code that still reads it fail to
 * compile.
 */
type Entry = NonNullable<Awaited<ReturnType<typeof readLogs>>['data']>[number]

function Logs() {
  const logs = useQuery({
    queryKey: ['staff', 'activity_logs'],
    // supabase-js puts failures into the result unless told otherwise, so throwOnError is what
    // lets React Query notice them.
    queryFn: async () => (await readLogs().throwOnError()).data,
    staleTime: 0,
  })
  // isLoadingError is true only if the first load failed. When a later refetch fails, the rows
  // already loaded stay in the list.
  return (
    <Screen title={TITLE} fixed>
      {logs.isLoadingError ? (
        <ErrorState title="Failed to load logs" onRetry={logs.refetch} />
      ) : (
        <List
          query={logs}
          gap={space.m}
          header={
            <View style={{ paddingBottom: space.m }}>
              <ListRow icon="document-text-outline" title={TITLE} subtitle={`Last ${NEWEST} activities`} />
            </View>
          }
          renderItem={entry => <LogCard entry={entry} />}
          empty={<EmptyState icon="document-text-outline" title="No activity logs yet" />}
        />
      )}
    </Screen>
  )
}

/** What was acted on. Of an account that staff deleted, the log alone still knows the name. */
function whatOf({ resource_id, details }: Entry) {
  const { name, email } = (details ?? {}) as { name?: string; email?: string }
  // With no resource_id and details of { name: 'Ann' } this gives "Ann". With neither it gives an
  // empty string, which the card filters out along with the colon.
  return resource_id ?? [name, email].filter(Boolean).join(', ')
}

const LogCard = ({ entry }: { entry: Entry }) => (
  <Card>
    <ListRow
      icon={getActionIcon(entry.action)}
      tone={getActionColor(entry.action)}
      title={entry.action}
      subtitle={`by ${entry.user?.full_name || 'Unknown User'}`}
    />
    {entry.resource_type && (
      <Text variant="small" color="secondary">
        {[entry.resource_type, whatOf(entry)].filter(Boolean).join(': ')}
      </Text>
    )}
    <Text variant="caption" color="secondary">
      {dateAndTime(entry.created_at)}
    </Text>
  </Card>
)
