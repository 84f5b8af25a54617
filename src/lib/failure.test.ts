/*
 * Checks which of three texts reasonOf gives for an error: the offline sentence, the error's own
 * message, or the fallback "It failed".
 */
import { reasonOf } from './failure'

const OFFLINE = 'Unable to connect. Please check your internet connection and try again.'

/**
 * An empty code counts as none, so the message is then searched for network words.
 */
const answered = (code: string, message: string) => Object.assign(new Error(message), { code })

// "Mr. Fetch" stays a refusal because its code rules out a network failure before the message is
// searched.
test.each([
  [answered('42501', 'Only staff can decide about reports.'), 'Only staff can decide about reports.'],
  [new Error('Nothing was changed.'), 'Nothing was changed.'],
  [answered('23505', 'duplicate key value violates unique constraint "words_key"'), 'It failed'],
  [answered('42501', 'permission denied for table users'), 'It failed'],
  [answered('57014', 'canceling statement due to statement timeout'), 'It failed'],
  [answered('', 'TypeError: Failed to fetch'), OFFLINE],
  [
    Object.assign(new Error('new row violates row-level security policy'), { statusCode: '403' }),
    'It failed',
  ],
  [new TypeError('Failed to fetch'), OFFLINE],
  [answered('42501', 'Mr. Fetch has blocked you.'), 'Mr. Fetch has blocked you.'],
  [new Error(), 'It failed'],
  [undefined, 'It failed'],
])('of %p people read %p', (error, told) => {
  expect(reasonOf(error, 'It failed')).toBe(told)
})
