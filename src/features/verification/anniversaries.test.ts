/*
 * Checks that the day count follows the device's calendar days, whatever the hour and across clock
 * changes.
 */
import { calculateDaysUntil } from './anniversaries'

jest.mock('#/lib/supabase', () => ({}))

test.each([
  ['2030-06-01', '2030-06-01T00:00:00', 0],
  ['2030-06-01', '2030-06-01T23:59:59', 0],
  ['2030-06-01', '2030-05-31T23:59:59', 1],
  ['2030-06-01', '2030-06-02T00:00:00', -1],
  // Clocks change in between, in most places that change them.
  ['2030-04-15', '2030-03-01T12:00:00', 45],
  ['2030-11-15', '2030-10-15T12:00:00', 31],
])('to %s, seen at %s on this device, it is %d days', (date, now, days) => {
  // Compared with ===, since toBe would tell 0 from -0.
  expect(calculateDaysUntil(date, new Date(now)) === days).toBe(true)
})
