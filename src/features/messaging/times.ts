import { ago, longDate, monthAndDay, shortDate } from '#/lib/dates'
import type { UserStatus } from '#/state/records'
import { presenceName } from '#/ui/StatusIndicator'

const MINUTE = 60_000
const WEEK = 7 * 24 * 60 * MINUTE

/** "5m", "3h", "6d"; after a week the day, "Mar 5". */
export const formatTimeAgo = (time: string, now = Date.now()) =>
  ago(time, now, (count, unit) => `${count}${unit[0]}`, monthAndDay)

/** What the chat says under the other's name. */
export function getLastSeenText(
  { statusType, lastActiveAt }: Pick<UserStatus, 'statusType' | 'lastActiveAt'>,
  now = Date.now(),
) {
  if (statusType !== 'offline') return presenceName(statusType)
  // Hidden by its owner.
  if (!lastActiveAt) return 'Offline'
  const passed = now - Date.parse(lastActiveAt)
  if (passed < 2 * MINUTE) return 'Just now'
  if (passed < WEEK) return `Last seen ${formatTimeAgo(lastActiveAt, now)} ago`
  return `Last seen ${shortDate(lastActiveAt)}`
}

/** "3:07 PM" */
export const clockTime = (time: string) =>
  new Date(time).toLocaleTimeString('en-US', { hour: 'numeric', minute: '2-digit' })

/** The day that a part of a conversation is from. */
export function dayName(time: string, now = new Date()) {
  const day = longDate(time)
  if (day === longDate(now)) return 'Today'
  const yesterday = new Date(now)
  yesterday.setDate(now.getDate() - 1)
  return day === longDate(yesterday) ? 'Yesterday' : day
}
