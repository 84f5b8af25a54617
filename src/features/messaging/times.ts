import { longDate } from '#/lib/dates'
import type { UserStatus } from '#/state/records'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** "5m", "3h", "6d"; after a week the day, "Mar 5". */
export function formatTimeAgo(time: string, now = Date.now()) {
  const passed = now - Date.parse(time)
  if (passed < MINUTE) return 'Just now'
  if (passed < HOUR) return `${Math.floor(passed / MINUTE)}m`
  if (passed < DAY) return `${Math.floor(passed / HOUR)}h`
  if (passed < 7 * DAY) return `${Math.floor(passed / DAY)}d`
  return new Date(time).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })
}

const states = new Map([
  ['online', 'Online'],
  ['away', 'Away'],
  ['busy', 'Busy'],
])

/** What the chat says under the other's name. */
export function getLastSeenText(
  { statusType, lastActiveAt }: Pick<UserStatus, 'statusType' | 'lastActiveAt'>,
  now = Date.now(),
) {
  const state = states.get(statusType)
  if (state) return state
  // Hidden by its owner.
  if (!lastActiveAt) return 'Offline'
  const passed = now - Date.parse(lastActiveAt)
  if (passed < 2 * MINUTE) return 'Just now'
  if (passed < 7 * DAY) return `Last seen ${formatTimeAgo(lastActiveAt, now)} ago`
  return `Last seen ${new Date(lastActiveAt).toLocaleDateString()}`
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
