import { momentForBoth } from './bookingWords'

// In the time zone of whoever runs the tests.
const moment = new Date(2026, 0, 5, 15, 30)
const zoneAt = (hours: number) => {
  const ahead = -moment.getTimezoneOffset() / 60 + hours
  // The names of these zones count westwards.
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`
}

test.each([
  [null, 'Mon, Jan 5, 2026, 3:30 PM'],
  [zoneAt(0), 'Mon, Jan 5, 2026, 3:30 PM'],
  ['Nowhere/There', 'Mon, Jan 5, 2026, 3:30 PM'],
  [zoneAt(2), 'Mon, Jan 5, 2026, 3:30 PM your time (5:30 PM for Ann)'],
  [zoneAt(9), 'Mon, Jan 5, 2026, 3:30 PM your time (Tue, Jan 6, 2026, 12:30 AM for Ann)'],
])('for somebody in %s: %s', (zone, words) => {
  expect(momentForBoth(moment, zone, 'Ann')).toBe(words)
})
