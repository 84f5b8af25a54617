import type { CheatingAlert, Notification } from '#/state/records'

/** What the list shows: a notification, or an alert about the member's partner in the same form. */
export interface Entry extends Notification {
  data: Record<string, unknown>
  source: 'notification' | 'alert'
}

const ofNotification = (notification: Notification): Entry => ({
  ...notification,
  data: notification.data ?? {},
  source: 'notification',
})

const ofAlert = ({ partnerUserId, alertType, description, ...alert }: CheatingAlert): Entry => ({
  ...alert,
  type: 'cheating_alert',
  title: 'Cheating Alert',
  message: description,
  data: { partnerUserId, alertType },
  source: 'alert',
})

/** Newest first. */
export const newestFirst = <Item extends { createdAt: string }>(items: Item[]) =>
  items.sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt))

export const toEntries = (notifications: Notification[], alerts: CheatingAlert[]): Entry[] =>
  newestFirst([...notifications.map(ofNotification), ...alerts.map(ofAlert)])
