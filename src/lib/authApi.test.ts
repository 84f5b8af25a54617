/*
 * Checks how the account e-mail calls turn a server's answer into a result, with `fetch` replaced
 * so that nothing reaches a network. Each test installs its answer first, then calls the functions
 * and compares the results and, in places, the exact request.
 */
import {
  requestPasswordReset,
  resetPasswordWithToken,
  sendVerificationEmail,
  verifyEmailToken,
} from './authApi'

// The blanks and the closing slash are there to be stripped: the expected addresses below have
// neither a blank nor a double slash.
jest.mock('./settings', () => ({ settings: { webUrl: ' https://web.test/ ' } }))

const answer = (status: number, body: string) => {
  // Builds a new Response per call, because a body can be read only once and some tests call twice
  // on one answer.
  global.fetch = jest.fn(async () => new Response(body, { status }))
}

test('sends what is known of the member and nothing else', async () => {
  answer(200, '{"success":true,"message":"Sent"}')
  expect(await sendVerificationEmail(null, null)).toEqual({ success: true, message: 'Sent' })
  // A null e-mail is not spread into the body and JSON.stringify drops the undefined `automatic`,
  // which leaves `{}`.
  expect(fetch).toHaveBeenCalledWith('https://web.test/api/auth/send-verification', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: '{}',
  })
  await sendVerificationEmail('token', 'ana@example.com')
  expect(fetch).toHaveBeenLastCalledWith(
    expect.anything(),
    expect.objectContaining({
      headers: { 'Content-Type': 'application/json', Authorization: 'Bearer token' },
      body: '{"email":"ana@example.com"}',
    }),
  )
})

// A refusal prefers the body's own text over the fallback. On a 200, the string "true" is not
// `true`, and an unreadable body counts as empty, so no message remains.
test.each([
  [400, '{"error":"Too often"}', { success: false, message: 'Too often' }],
  [500, 'oops', { success: false, message: 'Failed to send reset link.' }],
  [200, '{"success":"true","message":"Hm"}', { success: false, message: 'Hm' }],
  [200, 'oops', { success: false, message: undefined }],
])('a reset request answered %i %s', async (status, body, result) => {
  answer(status, body)
  expect(await requestPasswordReset('ana@example.com')).toEqual(result)
})

test('token checks go by the body alone, and send the token encoded', async () => {
  answer(404, '{"ok":true}')
  expect(await verifyEmailToken('a+b/c=')).toEqual({ ok: true })
  expect(fetch).toHaveBeenCalledWith('https://web.test/api/auth/verify-email?token=a%2Bb%2Fc%3D', undefined)
  answer(200, '{"ok":false,"ask":true}')
  expect(await verifyEmailToken('t')).toEqual({ ok: false, error: undefined, ask: true })
  // Only a literal `true` passes, so 1 is a failure.
  answer(200, '{"ok":1,"error":"Used"}')
  expect(await resetPasswordWithToken('t', 'p')).toEqual({ ok: false, error: 'Used' })
})

test('says so when there is no connection', async () => {
  global.fetch = jest.fn(() => Promise.reject(new TypeError('Network request failed')))
  // This is not the fallback text that authApi hands to `reasonOf`, so `reasonOf` itself must
  // recognise the failed connection.
  const message = 'Unable to connect. Please check your internet connection and try again.'
  expect(await requestPasswordReset('ana@example.com')).toEqual({ success: false, message })
  expect(await verifyEmailToken('t')).toEqual({ ok: false, error: message })
})
