/*
 * Pins down which title each kind of failure gets, including cases where two rules fit. The row
 * with a code has a message about fetching too, and shows that the code is looked at first.
 */
import { signInFailure } from './signInFailure'

test.each([
  [new Error('Invalid login credentials'), 'Invalid credentials'],
  [new Error('User already registered'), 'Already registered'],
  [new Error('AuthApiError: Email not confirmed'), 'Email not verified'],
  [{ message: 'Failed to fetch', code: 'PGRST116' }, 'Sign-in failed'],
  [new Error('Sign-in timed out after 60000ms'), 'Sign-in is taking longer than usual'],
  [new Error('Network request failed'), 'Connection issue'],
  [new TypeError('Failed to fetch'), 'Connection issue'],
])('%p is told as "%s"', (error, title) => expect(signInFailure(error).title).toBe(title))

test('what nobody foresaw is told in its own words, if it has any', () => {
  expect(signInFailure(new Error('Signups not allowed')).message).toBe('Signups not allowed')
  // Nothing at all, a bare string, a message that is no string and an empty message all end in the
  // general sentence.
  for (const error of [undefined, 'text', { message: 7 }, new Error('')]) {
    expect(signInFailure(error).message).toBe('Unable to sign you in right now. Please try again.')
  }
})
