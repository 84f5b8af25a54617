/*
 * Pins down the canonical form of phone numbers and what is built on it: comparing, display and
 * the country code. The tables hold odd input beside ordinary numbers, since the rules go by digit
 * counts and not by real numbering plans.
 */
import {
  comparePhoneNumbers,
  extractCountryCode,
  formatPhoneNumberForDisplay,
  normalizePhoneNumber,
} from './phoneNumbers'

// Nine digits pass because the default "1" makes them ten. "12+34567890" keeps eleven characters
// with its plus, more than a local number's ten, so no country is added.
test.each([
  ['(212) 555-0147', '+12125550147'],
  ['12125550147', '+12125550147'],
  ['  +1 (212) 555-0147 ', '+12125550147'],
  ['+44 20 7946 0018', '+442079460018'],
  ['020 7946 0018', '+02079460018'],
  ['212555014', '+1212555014'],
  ['12+34567890', '+1234567890'],
  ['0044 20 7946 0018', '+442079460018'],
  ['+44 (0)20 7946 0018', '+442079460018'],
  ['555-0147', null],
  ['+1234567890123456', null],
  ['abc', null],
  ['+', null],
  ['', null],
  [undefined, null],
])('normalises %p to %p', (typed, canonical) => {
  expect(normalizePhoneNumber(typed)).toBe(canonical)
  // Normalising a second time must change nothing, since stored numbers go through the same
  // function again.
  expect(normalizePhoneNumber(canonical)).toBe(canonical)
})

test('a local number takes the default country', () => {
  expect(normalizePhoneNumber('(212) 555-0147', '44')).toBe('+442125550147')
})

test('numbers are compared in canonical form, and what is no number equals nothing', () => {
  expect(comparePhoneNumbers('2125550147', '+1 212 555 0147')).toBe(true)
  expect(comparePhoneNumbers('2125550147', '2125550148')).toBe(false)
  expect(comparePhoneNumbers('abc', 'abc')).toBe(false)
})

test.each([
  ['2125550147', 'international', '+1 (212) 555-0147'],
  ['2125550147', 'national', '(212) 555-0147'],
  ['2125550147', 'short', '555-0147'],
  ['+442079460018', 'international', '+442 079 460 018'],
  ['+2079460018', 'international', '+207 946 001 8'],
  ['+442079460018', 'national', '442079460018'],
  ['555-0147', 'international', '555-0147'],
  ['', 'international', ''],
])('shows %p in %s form as %p', (phone, format, shown) => {
  expect(formatPhoneNumberForDisplay(phone, format)).toBe(shown)
})

// The code is what exceeds ten digits, at most three: thirteen digits give "491", ten give "".
// Eleven digits beginning with "33" are an exception, or the answer would be "3".
test.each([
  ['+12125550147', '1'],
  ['+442079460018', '44'],
  ['+33123456789', '33'],
  ['+4915112345678', '491'],
  ['+61234567890', '6'],
  ['+2079460018', ''],
  ['555-0147', null],
])('the country code of %p is %p', (phone, code) => {
  expect(extractCountryCode(phone)).toBe(code)
})
