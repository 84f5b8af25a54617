/*
 * Checks both helpers where their answers flip, passing the present in so the real clock plays no
 * part.
 */
import { isUnder18, timeAgo } from './dates'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

// A time one hour ahead gives -60 minutes, below 1.
test.each([
  [-hour, 'Just now'],
  [minute - 1, 'Just now'],
  [minute, '1m ago'],
  [hour - 1, '59m ago'],
  [hour, '1h ago'],
  [day, '1d ago'],
  [7 * day - 1, '6d ago'],
  [7 * day, new Date(0).toLocaleDateString()],
])('%d ms ago reads "%s"', (passed, text) => {
  expect(timeAgo(new Date(0).toISOString(), passed)).toBe(text)
})

// The cutoff is "2008-12-25"; an empty string sorts before it, hence false.
test.each([
  ['2008-12-25', false],
  ['2008-12-26', true],
  ['', false],
])('whoever was born on "%s" is under 18 at Christmas 2026: %s', (born, answer) => {
  expect(isUnder18(born, new Date(2026, 11, 25))).toBe(answer)
})
