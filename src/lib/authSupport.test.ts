/*
 * Checks the telemetry filter, the two error classifiers and the recovery flag. The sink and the
 * flag are module state that outlives a test, so the telemetry test removes its sink at the end.
 */
import {
  errorToAuthCode,
  getAndClearPendingPasswordRecovery,
  hasPendingPasswordRecovery,
  isAbortLikeError,
  logAuthEvent,
  setAuthTelemetrySink,
  setPendingPasswordRecovery,
} from './authSupport'

test('telemetry carries no address and no token, and short texts only', () => {
  const sink = jest.fn()
  setAuthTelemetrySink(sink)
  logAuthEvent('event', {
    address: 'ana@example.com',
    token: 'eyJh_-1.eyJz.c2ln',
    long: 'x'.repeat(300),
    late: `${'x'.repeat(120)}@`,
    flag: false,
    nothing: undefined,
    ts: 'mine',
  })
  // Texts are cut to 120 characters before the search for "@", so the one at position 121 in
  // `late` is already gone and the rest passes. The logger's own `ts` is spread last and replaces
  // the caller's.
  expect(sink).toHaveBeenCalledWith('event', {
    address: '[redacted]',
    token: '[redacted]',
    long: 'x'.repeat(120),
    late: 'x'.repeat(120),
    flag: false,
    nothing: null,
    ts: expect.any(Number),
  })

  setAuthTelemetrySink(() => {
    throw new Error('sink is broken')
  })
  expect(() => logAuthEvent('event')).not.toThrow()
  setAuthTelemetrySink(null)
})

// The order of the checks decides: the first text also contains "aborted" but "fetch" is tested
// earlier, and the third also contains "jwt". A bare string has no `message`, hence unknown.
test.each([
  [new Error('Failed to FETCH: aborted'), 'network'],
  [new Error('signal lost'), 'aborted'],
  [new Error('Invalid Refresh Token: jwt'), 'invalid_refresh'],
  [{ message: 'JWT expired' }, 'jwt'],
  [new Error('no'), 'unknown'],
  ['network', 'unknown'],
  [null, 'unknown'],
])('%p has the code %s', (error, code) => {
  expect(errorToAuthCode(error)).toBe(code)
})

// Unlike `errorToAuthCode`, this match is case-sensitive, so "Aborted" does not count, while a
// bare string does.
test.each([
  [new Error('signal is aborted'), true],
  [{ message: 'cancelled without reason' }, true],
  ['aborted', true],
  [new Error('Aborted'), false],
  [{ message: 7 }, false],
  [{ message: undefined }, false],
  [undefined, false],
])('%p counts as cancelled: %s', (error, isCancelled) => {
  expect(isAbortLikeError(error)).toBe(isCancelled)
})

test('a pending recovery stays until it is taken', () => {
  setPendingPasswordRecovery(true)
  expect([hasPendingPasswordRecovery(), hasPendingPasswordRecovery()]).toEqual([true, true])
  // The elements are evaluated left to right: the first call takes the flag and resets it, so the
  // second finds false.
  expect([getAndClearPendingPasswordRecovery(), getAndClearPendingPasswordRecovery()]).toEqual([true, false])
})
