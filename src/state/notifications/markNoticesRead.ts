import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'
import type { Notification } from '#/state/records'
import { useApp } from '#/state/store'

/** For what the member has seen in its own place, such as a message in its chat. Other devices hear of it. */
export function markNoticesRead(isSeen: (notification: Notification) => boolean) {
  const ids = useApp
    .getState()
    .notifications.filter(one => !one.read && isSeen(one))
    .map(({ id }) => id)
  if (!ids.length) return
  useApp.setState(({ notifications }) => ({
    notifications: notifications.map(one => (ids.includes(one.id) ? { ...one, read: true } : one)),
  }))
  void attempt('Mark notifications as read error:', undefined, async () => {
    const { error } = await supabase.from('notifications').update({ read: true }).in('id', ids)
    if (error) throw error
  })
}
