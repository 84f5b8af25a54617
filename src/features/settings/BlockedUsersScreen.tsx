/*
 * Lists the people the member has blocked and lets each be unblocked. The list is read page by
 * page into the query cache under a key with the member's id, and counts as stale at once, so it
 * is read again when the screen is opened. Unblocking asks first, then goes through the store, and
 * on success takes the person out of the cached list, which updates both the rows and the count in
 * the title.
 */
import { useQuery } from '@tanstack/react-query'
import { allPages } from '#/lib/allPages'
import { alert, confirm } from '#/lib/dialogs'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { EmptyState } from '#/ui/EmptyState'
import { List } from '#/ui/List'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'

/**
 * The picture is null when the person has none stored and undefined when no user record came with
 * the row.
 */
interface BlockedUser {
  id: string
  fullName: string
  profilePicture: string | null | undefined
}

/**
 * Shared by the query and the unblocking. Both have to build the same key, or the row would stay
 * on the screen after success.
 */
const keyOf = (userId: string | undefined) => ['blocked users', userId]

async function readBlockedUsers(userId: string): Promise<BlockedUser[]> {
  // Pages are cut by position, so the order has to be unambiguous. The id decides between rows
  // created at the same moment; without it one could turn up on two pages or on none.
  const rows = await allPages((from, to) =>
    supabase
      .from('blocked_users')
      .select('blocked_id, blocked:users!blocked_users_blocked_id_fkey(full_name, profile_picture)')
      .eq('blocker_id', userId)
      .order('created_at', { ascending: false })
      .order('id')
      .range(from, to),
  )
  // An empty name is treated like a missing user record: both are shown as "Unknown User".
  return rows.map(({ blocked_id, blocked }) => ({
    id: blocked_id,
    fullName: blocked?.full_name || 'Unknown User',
    profilePicture: blocked?.profile_picture,
  }))
}

/** Whom the member has blocked, and the way to take it back. */
export function BlockedUsersScreen() {
  const userId = useApp(state => state.currentUser?.id)
  const blocked = useQuery({
    queryKey: keyOf(userId),
    // The cast holds because the query is disabled while there is no id.
    queryFn: () => readBlockedUsers(userId as string),
    enabled: userId !== undefined,
    staleTime: 0,
  })
  return (
    <Screen title="Blocked Users" fixed>
      <List
        query={blocked}
        gap={space.m}
        header={
          <Card
            title={blocked.data ? `Blocked Users (${blocked.data.length})` : 'Blocked Users'}
            style={{ marginBottom: space.l }}
          >
            <Text color="secondary">
              Users you've blocked won't be able to see your profile, send you messages, or interact with your
              content.
            </Text>
          </Card>
        }
        empty={
          <EmptyState
            icon="people-outline"
            title="No blocked users"
            text="Users you block will appear here"
          />
        }
        renderItem={user => <BlockedRow user={user} />}
      />
    </Screen>
  )
}

/**
 * The label for screen readers includes the name, as otherwise all the buttons in the list would
 * sound alike.
 */
function BlockedRow({ user }: { user: BlockedUser }) {
  const { t } = useLanguage()
  return (
    <Card style={{ paddingVertical: space.s }}>
      <ListRow
        leading={<Avatar name={user.fullName} uri={user.profilePicture} size={40} />}
        title={user.fullName}
        trailing={
          <Button
            title="Unblock"
            accessibilityLabel={`Unblock ${user.fullName}`}
            variant="outline"
            size="small"
            icon="person-remove-outline"
            onPress={() => handleUnblock(user, t('cancel'))}
          />
        }
      />
    </Card>
  )
}

/**
 * Not a component, so it can't use hooks: the translated word for cancelling is passed in and the
 * store is read through `getState`.
 */
async function handleUnblock({ id, fullName }: BlockedUser, cancel: string) {
  const isSure = await confirm({
    title: 'Unblock User',
    message: `Are you sure you want to unblock ${fullName}? They will be able to see your profile and send you messages again.`,
    yes: 'Unblock',
    no: cancel,
  })
  if (!isSure) return
  // Read after the answer, so the member and the action are the current ones even if the dialog
  // stood open for long.
  const { unblockUser, currentUser } = useApp.getState()
  try {
    await unblockUser(id)
    // Runs only once the store's action has succeeded. With three people held, the title goes from
    // 3 to 2 without another read. If nothing is cached, the updater returns undefined and the
    // cache is left alone.
    queryClient.setQueryData<BlockedUser[]>(keyOf(currentUser?.id), held =>
      held?.filter(user => user.id !== id),
    )
    alert('Success', `${fullName} has been unblocked.`)
  } catch (error) {
    // The list hasn't been touched at this point, so the person is still there to try again.
    console.error('Failed to unblock user:', (error as Error).message)
    alert('Error', 'Failed to unblock user. Please try again.')
  }
}
