/*
 * Lists notifications and cheating alerts together and decides what a press or a deletion does to
 * each. Both kinds arrive as one `Entry` shape, and `source` tells which store action applies. A
 * press marks an unread entry as read, then either hands over to the requests or opens the entry's
 * page, if the app has one.
 */
import { router } from 'expo-router'
import { View } from 'react-native'
import { confirm } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { useFirstLoad } from '#/state/useFirstLoad'
import { EmptyState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { held, List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { useRouteExists } from '#/ui/useRouteExists'
import { useActors } from './actors'
import type { Entry } from './entries'
import { NotificationCard } from './NotificationCard'
import { isRequest, pathOf } from './notificationTypes'

interface Props {
  entries: Entry[]
  /**
   * Called instead of a navigation when the entry pressed is a request.
   */
  onOpenRequests: () => void
}

export function AllNotifications({ entries, onOpenRequests }: Props) {
  const role = useApp(state => state.currentUser?.role)
  // Read without subscribing, as only actions are taken from it. The role above is subscribed to
  // because the paths depend on it.
  const app = useApp.getState()
  const loading = useFirstLoad('loadNotifications', 'loadCheatingAlerts')
  const exists = useRouteExists()
  const findActor = useActors(entries)
  // Any id will do to ask whether the profile route exists. Without that route no actor is passed
  // on, so names in messages don't become links to nowhere.
  const profilesExist = exists('/profile/somebody')

  const handleNotificationPress = (entry: Entry) => {
    if (!entry.read) {
      const mark = entry.source === 'alert' ? app.markCheatingAlertAsRead : app.markNotificationAsRead
      // Not awaited, so the page opens without waiting for the mark to be stored.
      void mark(entry.id)
    }
    if (isRequest(entry)) return onOpenRequests()
    const path = pathOf(entry, role)
    // An entry with no path, or with one this app has no route for, is only marked as read.
    if (path && exists(path)) router.push(path)
  }

  const handleDeleteNotification = async (entry: Entry) => {
    const isSure = await confirm({
      title: 'Delete Notification',
      message: 'Are you sure you want to delete this notification?',
      yes: 'Delete',
      destructive: true,
    })
    // The parentheses pick the action before it is called with the id; an alert's id must not
    // reach the action for notifications.
    if (isSure) await (entry.source === 'alert' ? app.deleteCheatingAlert : app.deleteNotification)(entry.id)
  }

  return (
    <List
      query={held(entries, {
        loading,
        // Both sources are reloaded, as the list mixes them; the refresh ends when the slower one
        // is done.
        refresh: () => Promise.all([app.loadNotifications(), app.loadCheatingAlerts()]),
      })}
      gap={space.s}
      // An empty one: it keeps whoever rests at the top there when notices arrive.
      top={<View style={{ height: 1, marginBottom: -space.s }} />}
      empty={
        <Entrance>
          <EmptyState
            icon="notifications-outline"
            title="No Notifications"
            text="You'll be notified about important events and updates here"
          />
        </Entrance>
      }
      renderItem={entry => (
        <NotificationCard
          entry={entry}
          actor={profilesExist ? findActor(entry) : undefined}
          onPress={() => handleNotificationPress(entry)}
          onDelete={entry.type === 'relationship_request' ? undefined : () => handleDeleteNotification(entry)}
        />
      )}
    />
  )
}
