import { shortDate, timeAgo } from '#/lib/dates'

const DAY_MS = 24 * 60 * 60_000

/** "5m ago", "3h ago"; after a day the date alone. */
export const commentTime = (time: string) =>
  Date.now() - Date.parse(time) < DAY_MS ? timeAgo(time) : shortDate(time)
