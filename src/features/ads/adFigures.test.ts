/*
 * Checks the click rate, the hint that goes with it and the price of a raised budget.
 */
import { clickRate, difference, suggestion } from './adFigures'

// The rate is judged before the reach: 10 views without a click ask for a better creative, not
// more budget. Exactly 1%, 2 of 200, is good enough.
test.each([
  [0, 0, '0%', 'Increase budget or broaden targeting'],
  [150, 1, '0.67%', 'Try stronger creative/CTA'],
  [150, 2, '1.33%', 'Looking good'],
  [10, 1, '10.00%', 'Increase budget or broaden targeting'],
  [10, 0, '0.00%', 'Try stronger creative/CTA'],
  [200, 2, '1.00%', 'Looking good'],
])('%i impressions and %i clicks are %s: %s', (impressions, clicks, rate, hint) => {
  expect(clickRate({ impressions, clicks })).toBe(rate)
  expect(suggestion({ impressions, clicks })).toBe(hint)
})

test.each([
  [20, 20, 0],
  [50, 20, 30],
  [10, 20, 0],
  // Never paid: the payment is for all of it.
  [50, 0, 0],
])('a budget of %i after %i were paid costs %i more', (total, paid, more) => {
  expect(difference(total, paid)).toBe(more)
})
