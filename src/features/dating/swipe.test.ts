/*
 * Pins the limits of a swipe: 50 points are not yet enough when slow, 51 are, and a flick needs
 * both speed and more than 20 points.
 */
import { decisionOf } from './swipe'

test.each([
  ['a slow drag just as far as it takes', 50, 0, null],
  ['a slow drag one point farther', 51, 0, 'like'],
  ['a flick', -25, -0.6, 'pass'],
  ['a flick that hardly moved', 15, 3, null],
])('%s', (_what, dx, velocity, decision) => {
  expect(decisionOf(dx, velocity)).toBe(decision)
})
