/*
 * Checks that `getFittingStyle` keeps the full size for short text and shrinks longer text.
 */
import { getFittingStyle } from './textStyles'

// Twenty 'and\n' make 21 lines, the last empty: 21 × 17 × 1.2 = 428 fits into 440, 18 doesn't.
test.each([
  ['a short text', 'Ten years', 32, 32],
  ['a long one', 'We met at the lake. '.repeat(40), 14, 20],
  ['one of many lines', 'and\n'.repeat(20), 14, 20],
  ['one whose letters are wide', '我们在湖边相遇。'.repeat(40), 15, 22],
])('%s is as large as its story has room for', (_, text, least, most) => {
  const { fontSize } = getFittingStyle('classic', text)
  expect(fontSize).toBeGreaterThanOrEqual(least)
  expect(fontSize).toBeLessThanOrEqual(most)
})
