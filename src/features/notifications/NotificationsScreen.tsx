/*
 * Shows two views behind one switch: a list made of the stored notifications and cheating alerts,
 * and the requests that wait for an answer. Notifications, alerts and relationship requests come
 * from the app store, while requests to end a relationship come from useEndRequests, with a reload
 * that is handed on to the requests view. Which view shows is local state, changed by the switch,
 * by AllNotifications through onOpenRequests, or by a route parameter.
 */
import { router, useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { confirm } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { Entrance } from '#/ui/Entrance'
import { column, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { AllNotifications } from './AllNotifications'
import { toEntries } from './entries'
import { Requests } from './Requests'
import { useEndRequests } from './useEndRequests'

/**
 * Zero leaves the title bare: ('All', 0) gives 'All', and ('All', 3) gives 'All (3)'.
 */
const counted = (title: string, count: number) => (count > 0 ? `${title} (${count})` : title)

/** What happened, and what waits for an answer. */
export function NotificationsScreen() {
  const { view: asked } = useLocalSearchParams<{ view?: string }>()
  const [view, setView] = useState<'all' | 'requests'>('all')
  // Only 'requests' is taken from the route; another value leaves the view as it is. Clearing the
  // parameter runs the effect once more, and that run returns at once.
  useEffect(() => {
    if (asked !== 'requests') return
    setView(asked)
    // Or asking for them again would change nothing.
    router.setParams({ view: undefined })
  }, [asked])
  const notifications = useApp(state => state.notifications)
  const alerts = useApp(state => state.cheatingAlerts)
  const clearAllNotifications = useApp(state => state.clearAllNotifications)
  const requests = useApp(state => state.relationshipRequests)
  const { endRequests, reload } = useEndRequests()
  const entries = toEntries(notifications, alerts)
  // Unread alerts count too, since the entries hold both kinds.
  const unread = entries.filter(({ read }) => !read).length

  const handleClearAll = async () => {
    const isSure = await confirm({
      title: 'Clear All Notifications',
      message: 'Are you sure you want to delete all notifications?',
      yes: 'Clear All',
      destructive: true,
    })
    if (isSure) await clearAllNotifications()
  }

  return (
    <Screen
      title="Notifications"
      tab
      fixed
      actions={
        entries.length > 0 && (
          <Button title="Clear All" variant="plain" size="small" onPress={handleClearAll} />
        )
      }
    >
      <Entrance
        style={{
          width: '100%',
          maxWidth: column.regular,
          alignSelf: 'center',
          paddingHorizontal: space.l,
          paddingTop: space.m,
        }}
      >
        <Segmented
          label="Show"
          options={[
            { value: 'all', title: counted('All', unread) },
            { value: 'requests', title: counted('Requests', requests.length + endRequests.length) },
          ]}
          value={view}
          onChange={setView}
        />
      </Entrance>
      <View style={{ flex: 1 }}>
        {view === 'all' ? (
          <AllNotifications entries={entries} onOpenRequests={() => setView('requests')} />
        ) : (
          <Requests requests={requests} endRequests={endRequests} reload={reload} />
        )}
      </View>
    </Screen>
  )
}
