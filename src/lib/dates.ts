/** A day of the calendar as the backend stores it, "2024-03-05": the same day in every time zone. */
export type CalendarDate = string

const two = (part: number) => String(part).padStart(2, '0')

export const calendarDateOf = (date: Date): CalendarDate =>
  `${String(date.getFullYear()).padStart(4, '0')}-${two(date.getMonth() + 1)}-${two(date.getDate())}`

const CALENDAR_DATE = /^(\d{4})-(\d{2})-(\d{2})$/

/** The moment a date stands for on this device: of a calendar date, that day's first. */
export function toDate(date: Date | string): Date {
  const parts = typeof date === 'string' ? CALENDAR_DATE.exec(date) : null
  return parts ? new Date(Number(parts[1]), Number(parts[2]) - 1, Number(parts[3])) : new Date(date)
}

/** "March 5, 2024", whatever the device's language. Nothing for what is no date. */
export function longDate(date: Date | string | null | undefined): string {
  const day = date ? toDate(date) : undefined
  if (!day || Number.isNaN(day.getTime())) return ''
  return day.toLocaleDateString('en-US', { year: 'numeric', month: 'long', day: 'numeric' })
}

/** "Mar 5, 2024", whatever the device's language. */
export const mediumDate = (date: Date | string) =>
  toDate(date).toLocaleDateString('en-US', { year: 'numeric', month: 'short', day: 'numeric' })

/** "Mar 5", whatever the device's language. */
export const monthAndDay = (time: string) =>
  new Date(time).toLocaleDateString('en-US', { month: 'short', day: 'numeric' })

/** "Mar 5, 3:07 PM", whatever the device's language. */
export const monthDayAndTime = (time: string) =>
  new Date(time).toLocaleString('en-US', {
    month: 'short',
    day: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
  })

/** Whether somebody who was born on this day is under 18. */
export function isUnder18(born: CalendarDate, now = new Date()) {
  const adultSince = new Date(now)
  adultSince.setFullYear(now.getFullYear() - 18)
  return born > calendarDateOf(adultSince)
}

const DAY_MS = 86_400_000

/** Whole days since a date began. */
export const daysSince = (date: Date | string, now = new Date()) =>
  Math.floor((now.getTime() - toDate(date).getTime()) / DAY_MS)

type Unit = 'minute' | 'hour' | 'day'

/** How long ago something was, as `write` puts minutes, hours and days; after a week `writeDate` names the day. */
export function ago(
  time: string,
  now: number,
  write: (count: number, unit: Unit) => string,
  writeDate: (time: string) => string = shortDate,
): string {
  const minutes = Math.floor((now - Date.parse(time)) / 60_000)
  if (minutes < 1) return 'Just now'
  if (minutes < 60) return write(minutes, 'minute')
  const hours = Math.floor(minutes / 60)
  if (hours < 24) return write(hours, 'hour')
  const days = Math.floor(hours / 24)
  return days < 7 ? write(days, 'day') : writeDate(time)
}

/** "5m ago", "3h ago", "6d ago"; after a week the date alone, as the device writes it. */
export const timeAgo = (time: string, now = Date.now()) =>
  ago(time, now, (count, unit) => `${count}${unit[0]} ago`)

/** "3/5/2024", as the device writes it. */
export const shortDate = (time: string) => new Date(time).toLocaleDateString()

/** "3/5/2024, 6:30:00 PM", as the device writes it. */
export const dateAndTime = (time: string) => new Date(time).toLocaleString()
