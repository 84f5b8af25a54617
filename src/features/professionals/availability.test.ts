/*
 * Runs readRate over typed amounts, fixing which texts become a number and which come back as
 * null.
 */
import { readRate } from './availability'

jest.mock('#/lib/supabase', () => ({}))
jest.mock('#/state/store', () => ({}))

test.each([
  ['12.5', 12.5],
  ['12,50', 12.5],
  [' 40 ', 40],
  ['0', 0],
  ['1,250', null],
  ['-3', null],
  ['12 USD', null],
  ['abc', null],
])('a rate of "%s" is %s', (typed, rate) => {
  expect(readRate(typed)).toBe(rate)
})
