import type { Row } from '#/lib/database.types'
import { type Listener, openChannel } from '#/lib/liveChannel'
import { showLocalNotification } from '#/lib/pushNotifications'
import { supabase } from '#/lib/supabase'
import { watchPresence } from '#/state/presence/watchPresence'
import { whenMemberLeaves } from '#/state/session/account'
import { isSignedInNow } from './slice'
import { useApp } from './store'

// The channels of one member have to be gone before those of the next can take their names.
let closing: Promise<unknown> = Promise.resolve()

/** Keeps what is held current, until the member leaves. */
export async function followChanges(memberId: string) {
  await closing
  // Otherwise the first channels are joined as a visitor.
  await supabase.realtime.setAuth()
  if (!isSignedInNow(useApp.getState)(memberId)) return

  const closers = [...openChannels(memberId), watchPresence(memberId)]
  whenMemberLeaves(() => {
    closing = Promise.allSettled(closers.map(close => close()))
    return closing
  })
}

function openChannels(me: string) {
  const app = useApp.getState()
  const on = (
    table: string,
    event: Listener['event'],
    hear: Listener['hear'],
    filter?: string,
  ): Listener => ({
    table,
    event,
    hear,
    filter,
  })
  const received: Listener['hear'] = change => void app.receiveMessage(change.new as Row<'messages'>)
  const changed: Listener['hear'] = change => void app.receiveMessageChange(change.new as Row<'messages'>)
  const notified: Listener['hear'] = change => hearNotification(change.new as Row<'notifications'>)
  const postChanged: Listener['hear'] = change =>
    void app.receivePostChange(change.new as Row<'feed_changes'>)
  const reelChanged: Listener['hear'] = change =>
    void app.receiveReelChange(change.new as Row<'feed_changes'>)
  const requests = () => void app.loadRelationshipRequests()
  const relationships = () => void app.refreshRelationships()

  return [
    openChannel(
      'messages',
      [
        on('messages', 'INSERT', received, `receiver_id=eq.${me}`),
        // Sent on another device.
        on('messages', 'INSERT', received, `sender_id=eq.${me}`),
        on('messages', 'UPDATE', changed, `receiver_id=eq.${me}`),
        on('messages', 'UPDATE', changed, `sender_id=eq.${me}`),
      ],
      { ready: firstThen(app.loadNewMessages, app.loadConversations) },
    ),
    openChannel(
      `user_notifications_${me}_${Date.now()}`,
      [on('notifications', 'INSERT', notified, `user_id=eq.${me}`)],
      {
        ready: () => {
          app.stopNotificationPolling()
          void app.loadNewNotifications()
        },
        lost: app.startNotificationPolling,
      },
    ),
    openChannel(
      'conversations',
      [on('conversations', 'DELETE', change => app.dropConversation((change.old as { id: string }).id))],
      { ready: nothing },
    ),
    openChannel(
      'relationship_requests',
      [on('relationship_requests', '*', requests, `to_user_id=eq.${me}`)],
      { ready: nothing },
    ),
    openChannel(
      'relationships_realtime',
      [
        on('relationships', '*', relationships, `user_id=eq.${me}`),
        on('relationships', '*', relationships, `partner_user_id=eq.${me}`),
      ],
      { ready: relationships },
    ),
    openChannel('posts_realtime', [on('feed_changes', '*', postChanged, 'kind=eq.post')], {
      ready: firstThen(nothing, app.loadPosts),
    }),
    openChannel('reels_realtime', [on('feed_changes', '*', reelChanged, 'kind=eq.reel')], {
      ready: firstThen(nothing, app.loadReels),
    }),
  ]
}

function hearNotification(row: Row<'notifications'>) {
  const data = row.data as Record<string, unknown> | null
  void showLocalNotification({
    title: row.title || 'Notification',
    body: row.message ?? '',
    data: { ...data, notificationId: row.id, type: row.type },
  })
  useApp.getState().receiveNotification(row)
}

const nothing = () => {}

/** The start-up load has only just read everything, so less is to be read when a channel opens than when it returns. */
function firstThen(first: () => unknown, then: () => unknown) {
  let read = first
  return () => {
    void read()
    read = then
  }
}
