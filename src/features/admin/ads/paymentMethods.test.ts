/*
 * Checks which account details are accepted, which count as none, and that numbers come back as
 * the text typed.
 */
import { readAccountDetails } from './paymentMethods'

// Stands in for the client, which readAccountDetails doesn't use.
jest.mock('#/lib/supabase', () => ({}))

test.each([
  ['  ', null],
  ['{}', null],
  ['null', null],
  ['{"bank": "B", "iban": 12345678901234567890}', { bank: 'B', iban: '12345678901234567890' }],
  ['{"a": "say \\"7\\" 7", "b": {"c": -1.5e3}}', { a: 'say "7" 7', b: { c: '-1.5e3' } }],
])('the details %s are %j', (text, details) => expect(readAccountDetails(text)).toEqual(details))

test.each(['{', '[1]', '"text"', '5'])('%s is refused', text =>
  expect(() => readAccountDetails(text)).toThrow(),
)
