/*
 * Holds the signed-in member's notifications and keeps them current from a first load, from
 * polling and from live changes. New ones pass through `hold`, which skips ids that are held
 * already, so polling and live changes may bring the same notification twice. Reads check after
 * the reply that the same member is still signed in, since the store may belong to somebody else
 * by then. Telling another member goes through a database function and, unlike the other writes,
 * throws when it fails, so its callers have to handle that.
 */
import { attempt } from '#/lib/attempt'
import type { Json, Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'
import { NOTIFICATION_COLUMNS, type Notification, toNotification } from '#/state/records'
import { whenMemberLeaves } from '#/state/session/account'
import { isSignedInNow, type Slice } from '#/state/slice'

const HELD_AT_START = 50
const READ_AT_ONCE = 20
const POLL_MS = 2000

const held = {
  /** Newest first. */
  notifications: [] as Notification[],
}

interface Actions {
  loadNotifications(): Promise<void>
  /** Reads what arrived since: after a lost connection, and while there is none to the live changes. */
  loadNewNotifications(): Promise<void>
  /** For live changes. */
  receiveNotification(row: Row<'notifications'>): void
  /** One was read on another device, or its message was deleted. */
  receiveNotificationChange(row: Row<'notifications'>): void
  startNotificationPolling(): void
  stopNotificationPolling(): void
  /**
   * Tells another member about something the signed-in one did. The words count only when staff write: between members
   * the backend makes them, so use `tellMember`. Fails when the backend refuses.
   */
  createNotification(
    recipientUserId: string,
    type: string,
    title: string,
    message: string,
    data?: Json,
  ): Promise<void>
  markNotificationAsRead(notificationId: string): Promise<void>
  getUnreadNotificationsCount(): number
  deleteNotification(notificationId: string): Promise<boolean>
  clearAllNotifications(): Promise<boolean>
}

export type NotificationsSlice = typeof held & Actions

export const notificationsSlice: Slice<NotificationsSlice> = (set, get) => {
  const isHere = isSignedInNow(get)
  // Also tells whether polling runs: it is undefined while no timer is set.
  let polling: ReturnType<typeof setInterval> | undefined
  // Keeps what `whenMemberLeaves` returned, for `stopNotificationPolling` to call. It starts as an
  // empty function so that stopping before any start does no harm.
  let forgetPolling = () => {}

  // Null means that there is no answer to use, because nobody is signed in, the member is signing
  // out or somebody else has signed in meanwhile. An empty list means that the member has no
  // notifications. `loadNotifications` leaves the store alone for null, but not for an empty list.
  const readNewest = async (count: number) => {
    const me = get().currentUser
    if (!me || get().isSigningOut) return null
    const { data, error } = await supabase
      .from('notifications')
      .select(NOTIFICATION_COLUMNS)
      .eq('user_id', me.id)
      .order('created_at', { ascending: false })
      .limit(count)
    if (error) throw error
    return isHere(me.id) ? data.map(toNotification) : null
  }

  // Puts unknown notifications in front without sorting, so `arrived` must itself be newest first.
  // With n2 and n1 held, the arrival of n3 and n2 gives n3, n2, n1. The held n2 is kept instead of
  // the arrived one, so a read mark set here isn't lost to an older reply.
  const hold = (arrived: Notification[]) =>
    set(({ notifications }) => {
      const known = new Set(notifications.map(({ id }) => id))
      const fresh = arrived.filter(({ id }) => !known.has(id))
      return fresh.length ? { notifications: [...fresh, ...notifications] } : {}
    })

  // Looks for an unread match first, so that the list stays the same array when there is nothing
  // to mark.
  const holdRead = (isRead: (notification: Notification) => boolean) =>
    set(({ notifications }) =>
      notifications.some(one => !one.read && isRead(one))
        ? { notifications: notifications.map(one => (isRead(one) ? { ...one, read: true } : one)) }
        : {},
    )

  return {
    ...held,

    loadNotifications: () =>
      attempt('Load notifications error:', undefined, async () => {
        const notifications = await readNewest(HELD_AT_START)
        if (!notifications) return
        // What arrived while this was read stays in front.
        const newest = notifications[0]?.createdAt ?? ''
        // If the newest one read is from 10:03, a held one from 10:05 stays in front, while one
        // from 10:01 gives way to what was read. The times are compared as text, which needs them
        // all in one format.
        const later = get().notifications.filter(({ createdAt }) => createdAt > newest)
        set({ notifications: [...later, ...notifications] })
      }),

    loadNewNotifications: () =>
      attempt('Error polling notifications:', undefined, async () => {
        hold((await readNewest(READ_AT_ONCE)) ?? [])
      }),

    receiveNotification: row => {
      // A live change may still come in for a member who has left, so the row's own member decides
      // whether it is held.
      if (isHere(row.user_id)) hold([toNotification(row)])
    },

    receiveNotificationChange: row => {
      if (!isHere(row.user_id)) return
      const notification = toNotification(row)
      // Replaces a held notification in its place and ignores one that isn't held. A notification
      // read on either side stays read, even when the change was sent before it was read here.
      set(({ notifications }) => ({
        notifications: notifications.map(one =>
          // The member may have read it here a moment ago.
          one.id === row.id ? { ...notification, read: one.read || notification.read } : one,
        ),
      }))
    },

    startNotificationPolling: () => {
      // A second start keeps the running timer. Otherwise its handle would be overwritten and
      // nothing could stop it any more.
      if (polling) return
      let isReading = false
      // One at a time: a backend that is away or slow isn't asked ever more.
      const read = async () => {
        // If a read takes five seconds, the ticks after two and four seconds pass without a
        // request, and the one after six reads again.
        if (isReading) return
        isReading = true
        await get().loadNewNotifications()
        isReading = false
      }
      polling = setInterval(read, POLL_MS)
      forgetPolling = whenMemberLeaves(() => get().stopNotificationPolling())
      // Reads at once, as the timer first fires after a full interval.
      void read()
    },

    // Clearing the handle lets polling start again later. A read that is already under way isn't
    // cut short and may still add what it finds.
    stopNotificationPolling: () => {
      clearInterval(polling)
      polling = undefined
      forgetPolling()
    },

    // Whether the recipient wants it is decided by the backend: nobody reads another member's settings.
    createNotification: async (recipientUserId, type, title, message, data) => {
      const me = get().currentUser
      // Nobody is notified of their own doings: this ends quietly, without a request, so callers
      // needn't compare the ids.
      if (!me || recipientUserId === me.id) return
      const { error } = await supabase.rpc('create_notification', {
        p_user_id: recipientUserId,
        p_type: type,
        p_title: title,
        p_message: message,
        p_data: data ?? null,
      })
      if (!error) return
      console.error('Create notification error:', error.message)
      throw explained(error)
    },

    markNotificationAsRead: notificationId =>
      attempt('Mark notification as read error:', undefined, async () => {
        // The query is only built here and is sent when it is awaited below. The held notification
        // is therefore marked before the backend has answered.
        const write = supabase.from('notifications').update({ read: true }).eq('id', notificationId)
        holdRead(({ id }) => id === notificationId)
        const { error } = await write
        if (error) throw error
      }),

    getUnreadNotificationsCount: () => get().notifications.filter(({ read }) => !read).length,

    deleteNotification: notificationId =>
      attempt('Delete notification error:', false, async () => {
        const { error } = await supabase.from('notifications').delete().eq('id', notificationId)
        if (error) throw error
        // Removed from the store only after the backend has deleted it, so a failure leaves it in
        // view.
        set(({ notifications }) => ({
          notifications: notifications.filter(({ id }) => id !== notificationId),
        }))
        return true
      }),

    clearAllNotifications: () =>
      attempt('Clear all notifications error:', false, async () => {
        const me = get().currentUser
        if (!me) return false
        // Deletes all of the member's notifications, including older ones that were never loaded
        // into the store.
        const { error } = await supabase.from('notifications').delete().eq('user_id', me.id)
        if (error) throw error
        if (isHere(me.id)) set({ notifications: [] })
        return true
      }),
  }
}

/** Tells another member what the signed-in one did; `ids` name it. */
export const tellMember = (app: Actions, memberId: string, type: string, ids: Record<string, string>) =>
  app.createNotification(memberId, type, '', '', ids)

/** Names the two failures that whoever runs the installation can mend. */
function explained(error: { code: string; message: string }) {
  // The backend's error stays reachable as the cause, while callers can tell the failures apart by
  // name.
  const named = (name: string, message: string) =>
    Object.assign(new Error(message, { cause: error }), { name })
  // 42883 is PostgreSQL's code for an undefined function. The wording is tested too, for errors
  // that come with another code.
  if (error.code === '42883' || /function|does not exist/.test(error.message)) {
    return named(
      'NotificationFunctionMissing',
      'The create_notification database function is missing. Please apply the migration `0050_notifications` to the backend.',
    )
  }
  // 42501 is PostgreSQL's code for insufficient privilege, which a refusal by row-level security
  // also carries.
  if (error.code === '42501' || error.message.includes('row-level security')) {
    return named(
      'NotificationRLSError',
      'Failed to create notification due to database security policy. Please make sure that the migration `0050_notifications` has been applied to the backend.',
    )
  }
  // Any other error is passed on unchanged, with its code.
  return error
}
