import { ago } from '#/lib/dates'

/** "Just now", "5 minutes ago", "1 day ago"; after a week the date alone, as the device writes it. */
export const lastActive = (time: string, now = Date.now()) =>
  ago(time, now, (count, unit) => `${count} ${unit}${count > 1 ? 's' : ''} ago`)
