const ago = (count: number, unit: string) => `${count} ${unit}${count > 1 ? 's' : ''} ago`

/** "Just now", "5 minutes ago", "1 day ago"; after a week the date alone, as the device writes it. */
export function lastActive(time: string, now = Date.now()) {
  const minutes = Math.floor((now - Date.parse(time)) / 60_000)
  const hours = Math.floor(minutes / 60)
  const days = Math.floor(hours / 24)
  if (minutes < 1) return 'Just now'
  if (minutes < 60) return ago(minutes, 'minute')
  if (hours < 24) return ago(hours, 'hour')
  return days < 7 ? ago(days, 'day') : new Date(time).toLocaleDateString()
}
