import { router, usePathname } from 'expo-router'
import { useEffect, useState } from 'react'
import { placeOf } from '#/features/notifications/notificationTypes'
import { onNotificationOpened } from '#/lib/pushNotifications'
import type { NotificationType } from '#/state/records'
import { useApp } from '#/state/store'
import { isEntering } from './place'

/** Opens what a notification of the device is about once it has been pressed, as its line in the list would. */
export function OpenedNotification() {
  const [pressed, setPressed] = useState<Record<string, unknown> | null>(null)
  const isInside = !isEntering(usePathname())
  const role = useApp(state => state.currentUser?.role)

  useEffect(() => onNotificationOpened(setPressed), [])

  useEffect(() => {
    if (!pressed || !isInside || !role) return
    const { notificationId, type, ...data } = pressed
    setPressed(null)
    if (typeof notificationId === 'string') {
      void useApp.getState().markNotificationAsRead(notificationId)
    }
    router.push(placeOf({ type: type as NotificationType, data }, role))
  }, [pressed, isInside, role])

  return null
}
