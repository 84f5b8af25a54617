/*
 * Takes the newest unread notification from the store and shows it as a toast for a few seconds,
 * unless it was toasted before or the current path already tells of it. The ids in `toasted` guard
 * against repeats, `current` holds what the toast draws, and `shown` opens and closes it.
 * `current` is emptied only when the toast reports that it has gone.
 */
import { router, usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { kindOf, pathOf } from '#/features/notifications/notificationTypes'
import type { Notification } from '#/state/records'
import { useApp } from '#/state/store'
import { Toast } from '#/ui/Toast'
import { recallToasted, type Toasted } from './toastedNotifications'

const SHOWN_MS = 5000

/**
 * Of two with the same `createdAt` the one earlier in the list wins; with nothing unread the
 * result is undefined.
 */
const newestUnread = (notifications: Notification[]) =>
  notifications
    .filter(({ read }) => !read)
    .reduce<Notification | undefined>(
      (newest, one) => (newest && newest.createdAt >= one.createdAt ? newest : one),
      undefined,
    )

/** Told by something else: a match has its own greeting; home, a conversation or the list may stand before the member. */
const isInSight = ({ type, data }: Notification, path: string) =>
  type === 'dating_match' ||
  path === '/notifications' ||
  (path === '/home' && ['relationship_request', 'relationship_verified'].includes(type)) ||
  (type === 'message' && ['/messages', `/messages/${data?.conversationId}`].includes(path))

/** Where a screen itself shows, from its top, what a notification of the type tells. */
const places = new Map([
  ['relationship_ended', '/home'],
  ['verification_attempt', '/verification/id'],
])

/**
 * The query is cut off before comparing, because the pathname carries none: a target of
 * /reel/7?from=list matches /reel/7.
 */
const isOnItsPlace = ({ type, data }: Notification, path: string) =>
  path === (places.get(type) ?? pathOf({ type, data: data ?? {} }, undefined)?.split('?')[0])

/** Each new notification shows once, wherever the member is. */
export function NotificationToast() {
  const notifications = useApp(state => state.notifications)
  const isSigningOut = useApp(state => state.isSigningOut)
  const markAsRead = useApp(state => state.markNotificationAsRead)
  const path = usePathname()
  const [toasted, setToasted] = useState<Toasted | null>(null)
  const [current, setCurrent] = useState<Notification | null>(null)
  const [shown, setShown] = useState(false)
  const hide = () => setShown(false)

  useEffect(() => {
    void recallToasted().then(setToasted)
  }, [])

  useEffect(() => {
    const newest = newestUnread(notifications)
    // Until the remembered ids have been read `toasted` is null and nothing shows, or old
    // notifications would pop up again.
    if (!newest || !toasted || toasted.has(newest.id)) return
    // Noted before the check of the path, so that one which arrived in sight isn't toasted once
    // the member moves on.
    toasted.add(newest.id)
    if (isInSight(newest, path)) return
    setCurrent(newest)
    setShown(true)
  }, [notifications, toasted, path])

  // The timer hangs on `current` alone: a change of path doesn't prolong it, and a newer
  // notification cancels it and gets its own five seconds.
  useEffect(() => {
    if (!current) return
    const timer = setTimeout(setShown, SHOWN_MS, false)
    return () => clearTimeout(timer)
  }, [current])

  if (!current) return null

  // Gone from the list: deleted, or its member has signed out.
  const isHeld = !isSigningOut && notifications.some(({ id }) => id === current.id)
  const { icon, tone } = kindOf(current)
  const open = () => {
    void markAsRead(current.id)
    router.push('/(tabs)/notifications')
    hide()
  }
  return (
    <Toast
      shown={shown && isHeld && !isInSight(current, path)}
      onGone={() => setCurrent(null)}
      icon={icon}
      tone={tone}
      title={current.title}
      message={current.message}
      low={isOnItsPlace(current, path)}
      onPress={open}
      onClose={hide}
    />
  )
}
