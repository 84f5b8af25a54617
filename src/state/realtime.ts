import type { Row } from '#/lib/database.types'
import { type Listener, openChannel } from '#/lib/liveChannel'
import { showLocalNotification } from '#/lib/pushNotifications'
import { supabase } from '#/lib/supabase'
import { followJoinedConversations } from '#/state/messaging/joinedConversations'
import { watchPresence } from '#/state/presence/watchPresence'
import { getOfflineQueue, syncOfflineQueue } from '#/state/registry/offlineQueue'
import { whenMemberLeaves } from '#/state/session/account'
import { type Family, firstReads } from './firstReads'
import { isSignedInNow } from './slice'
import { useApp } from './store'

type Change = Parameters<Listener['hear']>[0]

// The channels of one member have to be gone before those of the next can take their names.
let closing: Promise<unknown> = Promise.resolve()

/** Keeps what is held current, until the member leaves. Begun while the first reads are on their way. */
export async function followChanges(memberId: string) {
  await closing
  // Otherwise the first channels are joined as a visitor.
  await supabase.realtime.setAuth()
  if (!isSignedInNow(useApp.getState)(memberId)) return

  let isHere = true
  const closers = openChannels(memberId)
  whenMemberLeaves(() => {
    isHere = false
    closing = Promise.allSettled(closers.map(close => close()))
    return closing
  })
  // Whom to watch is known from these.
  await Promise.all([firstReads.get('loadConversations'), firstReads.get('loadFollows')])
  if (isHere) closers.push(watchPresence(memberId), followJoinedConversations(), sendWhatWaits())
}

/** What changes while its family is first read must not be undone by the older answer. */
const after =
  <Heard extends unknown[]>(family: Family, hear: (...heard: Heard) => unknown) =>
  async (...heard: Heard) => {
    await firstReads.get(family)
    await hear(...heard)
  }

const RESEND_MS = 10_000

/** What was written or registered without a connection leaves as soon as there is one: trying is the surest test. */
function sendWhatWaits() {
  const send = async () => {
    await useApp.getState().sendWaitingMessages()
    if ((await getOfflineQueue()).length) await syncOfflineQueue()
  }
  void send()
  const timer = setInterval(send, RESEND_MS)
  return async () => clearInterval(timer)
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
  const received = after('loadConversations', (change: Change) =>
    app.receiveMessage(change.new as Row<'messages'>),
  )
  const changed = after('loadConversations', (change: Change) =>
    app.receiveMessageChange(change.new as Row<'messages'>),
  )
  const dropped = after('loadConversations', (change: Change) =>
    app.dropConversation((change.old as { id: string }).id),
  )
  const notified: Listener['hear'] = change => hearNotification(change.new as Row<'notifications'>)
  const postChanged = after('loadPosts', (change: Change) =>
    app.receivePostChange(change.new as Row<'feed_changes'>),
  )
  const reelChanged = after('loadReels', (change: Change) =>
    app.receiveReelChange(change.new as Row<'feed_changes'>),
  )
  const newNotifications = after('loadNotifications', app.loadNewNotifications)
  const requests = after('loadRelationshipRequests', app.loadRelationshipRequests)
  const relationships = after('loadRelationships', app.refreshRelationships)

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
      { ready: firstThen(after('loadConversations', app.loadNewMessages), app.loadConversations) },
    ),
    openChannel(
      `user_notifications_${me}_${Date.now()}`,
      [
        on('notifications', 'INSERT', notified, `user_id=eq.${me}`),
        on(
          'notifications',
          'UPDATE',
          change => app.receiveNotificationChange(change.new as Row<'notifications'>),
          `user_id=eq.${me}`,
        ),
      ],
      {
        ready: () => {
          app.stopNotificationPolling()
          void newNotifications()
        },
        lost: app.startNotificationPolling,
      },
    ),
    openChannel('conversations', [on('conversations', 'DELETE', dropped)], { ready: nothing }),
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
      { ready: () => void relationships() },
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

/** The start-up load has just read everything, so less is to be read when a channel opens than when it returns. */
function firstThen(first: () => unknown, then: () => unknown) {
  let read = first
  return async () => {
    const now = read
    read = then
    try {
      await now()
    } catch (error) {
      console.error('Failed to read what was missed:', (error as Error).message)
    }
  }
}
