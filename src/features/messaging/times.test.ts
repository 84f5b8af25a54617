/*
 * Checks the wording of times in the chat list, in the presence line and between the days of a
 * chat, each against a fixed present.
 */
import { dayName, formatTimeAgo, getLastSeenText } from './times'

/**
 * Has no zone, so it is read as local time, and "Mar 5" holds wherever the tests run.
 */
const now = Date.parse('2024-03-12T12:00:00')
const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString()
const HOUR = 60
const DAY = 24 * HOUR

test.each([
  [-5, 'Just now'],
  [0.9, 'Just now'],
  [5, '5m'],
  [59.9, '59m'],
  [HOUR, '1h'],
  [7 * DAY - 1, '6d'],
  [7 * DAY, 'Mar 5'],
])('%d minutes ago is "%s" in the list', (minutes, text) => {
  expect(formatTimeAgo(ago(minutes), now)).toBe(text)
})

// Under two minutes counts as just now here, while the list above already counts minutes from one.
// For "away" the 600 minutes play no part.
test.each([
  ['away', 600, 'Away'],
  ['offline', 1.5, 'Just now'],
  ['offline', 59, 'Last seen 59m ago'],
  ['offline', HOUR, 'Last seen 1h ago'],
  ['offline', 7 * DAY - 1, 'Last seen 6d ago'],
  ['offline', 7 * DAY, `Last seen ${new Date(now - 7 * DAY * 60_000).toLocaleDateString()}`],
] as const)('somebody %s for %d minutes: "%s"', (statusType, minutes, text) => {
  expect(getLastSeenText({ statusType, lastActiveAt: ago(minutes) }, now)).toBe(text)
})

test('whoever hides when they were here is only offline', () => {
  expect(getLastSeenText({ statusType: 'offline' }, now)).toBe('Offline')
})

test('days are named as people do', () => {
  const today = new Date(2024, 2, 1, 8)
  expect(dayName(new Date(2024, 2, 1, 0, 1).toISOString(), today)).toBe('Today')
  // 2024 is a leap year, so the day before March 1 is February 29, and February 28 already gets
  // its full date.
  expect(dayName(new Date(2024, 1, 29, 23, 59).toISOString(), today)).toBe('Yesterday')
  expect(dayName(new Date(2024, 1, 28).toISOString(), today)).toBe('February 28, 2024')
})
