/*
 * Checks what a password change sends and how each way of failing reaches the caller. `fetch` is
 * replaced in the tests, so nothing goes over the network, and the backend's address and key come
 * from a mocked config. The answers are real `Response` objects, so the code under test parses
 * their bodies as it would a server's.
 */
import { UpdatePasswordAbortedError, UpdatePasswordTimeoutError, updatePasswordViaApi } from './passwordApi'

// The address ends in a slash on purpose: the first test expects a single slash before "auth", so
// the trimming is covered too.
jest.mock('./supabase', () => ({
  getSupabaseAuthConfig: () => ({ url: 'https://backend.test/', anonKey: 'publishable' }),
}))

const answer = (status: number, body: string) => jest.fn(async () => new Response(body, { status }))

test('sends the new password with the session', async () => {
  global.fetch = answer(200, '{}')
  await updatePasswordViaApi('token', 'secret-1')
  expect(fetch).toHaveBeenCalledWith(
    'https://backend.test/auth/v1/user',
    expect.objectContaining({
      method: 'PUT',
      headers: {
        'Content-Type': 'application/json',
        Authorization: 'Bearer token',
        apikey: 'publishable',
      },
      body: '{"password":"secret-1"}',
    }),
  )
})

const EXPIRED = 'This reset link has expired. Please request a new password reset.'

// `msg` wins over `message`, and `message` over `error_description`. The last row's `msg` is an
// object, which is found first but can't be shown, so the general sentence takes its place.
test.each([
  [401, '{"msg":"No"}', EXPIRED],
  [422, '{"msg":"Session EXPIRED"}', EXPIRED],
  [422, '{"msg":"Password is too weak","message":"other"}', 'Password is too weak'],
  [400, '{"message":"first","error_description":"second"}', 'first'],
  [500, 'not json', 'Request failed (500)'],
  [400, '{"msg":{"a":1}}', 'Failed to update password.'],
])('an answer of %i with %s says: %s', async (status, body, message) => {
  global.fetch = answer(status, body)
  await expect(updatePasswordViaApi('token', 'secret-1')).rejects.toThrow(message)
})

test('tells a timeout from a cancelled request and from a missing network', async () => {
  // This request settles only through its abort signal, and its error has no telling name, so the
  // signal alone marks it as cancelled.
  global.fetch = jest.fn(
    (_url, init) =>
      new Promise((_, reject) => {
        // As a phone says it.
        init?.signal?.addEventListener('abort', () => reject(new Error('The request was canceled')))
      }),
  ) as typeof fetch
  await expect(updatePasswordViaApi('token', 'p', { timeoutMs: 20 })).rejects.toThrow(
    UpdatePasswordTimeoutError,
  )

  // Here the name alone marks the cancelling. It fails at once, far below the 24,500 ms from which
  // the default limit counts as reached, so it isn't taken for a timeout.
  global.fetch = jest.fn(() => Promise.reject(Object.assign(new Error(), { name: 'AbortError' })))
  await expect(updatePasswordViaApi('token', 'p')).rejects.toThrow(UpdatePasswordAbortedError)

  global.fetch = jest.fn(() => Promise.reject(new TypeError('Network request failed')))
  await expect(updatePasswordViaApi('token', 'p')).rejects.toThrow('Network request failed')
})
