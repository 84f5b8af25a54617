/*
 * Checks lastActive from a moment at the epoch, so the first number of each row is both the time
 * passed and the clock's reading.
 */
import { lastActive } from './lastActive'

const minute = 60_000
const hour = 60 * minute

test.each([
  [-hour, 'Just now'],
  [minute - 1, 'Just now'],
  [minute, '1 minute ago'],
  [59 * minute, '59 minutes ago'],
  [1.5 * hour, '1 hour ago'],
  [26 * hour, '1 day ago'],
  [7 * 24 * hour - 1, '6 days ago'],
  [7 * 24 * hour, new Date(0).toLocaleDateString()],
])('%d milliseconds later: %s', (since, text) => {
  expect(lastActive(new Date(0).toISOString(), since)).toBe(text)
})
