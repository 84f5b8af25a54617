import { timeAgo } from './dates'

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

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
