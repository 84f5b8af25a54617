/*
 * Checks the list of sample people and how answers from the server functions turn into messages.
 * The real request code runs, with just the Supabase client and fetch replaced, so postToFunction
 * is covered along with it.
 */
import { createSampleUsers, deleteSampleUsers, SAMPLE_USERS } from './sampleUsers'

/**
 * Jest moves jest.mock above the imports and lets its factory use outside variables only if their
 * names start with "mock". The value is read when getSession is called, so a test can still change
 * it.
 */
let mockSession: { access_token: string } | null
jest.mock('#/lib/supabase', () => ({
  getSupabaseAuthConfig: () => ({ url: 'https://backend.test', anonKey: 'publishable' }),
  supabase: { auth: { getSession: async () => ({ data: { session: mockSession } }) } },
}))
beforeEach(() => {
  mockSession = { access_token: 'token' }
  jest.spyOn(console, 'error').mockImplementation()
})

test('there are five in each of three cities, whom nobody can reach', () => {
  expect(SAMPLE_USERS).toHaveLength(15)
  // Without their last two digits all the numbers must be the same: '+263700000015' leaves
  // '+2637000000'.
  expect(new Set(SAMPLE_USERS.map(({ phone }) => phone.slice(0, -2))).size).toBe(1)
  expect(SAMPLE_USERS[14]).toMatchObject({
    fullName: 'Bongani Mpofu',
    email: 'bongani.mpofu@samples.example.com',
    phone: '+263700000015',
    city: 'Bulawayo',
  })
})

// In order: a 200 is passed on as it came, then `error`, `message`, the plain text and finally the
// status line stand in for one another as the body offers less.
test.each([
  [200, '{"success": false, "message": "14 were added."}', '14 were added.'],
  [403, '{"success": false, "error": "Only admins"}', 'Only admins'],
  [403, '{"message": "No"}', 'No'],
  [403, 'Go away', 'Go away'],
  [403, '', 'HTTP 403: Forbidden'],
])('an answer of %i with %s says: %s', async (status, body, message) => {
  global.fetch = jest.fn(async () => new Response(body, { status, statusText: 'Forbidden' }))
  expect(await createSampleUsers()).toMatchObject({ success: false, message })
})

test('without a session nothing is asked', async () => {
  // The next beforeEach signs in again, so this doesn't leak into other tests.
  mockSession = null
  global.fetch = jest.fn()
  expect((await deleteSampleUsers()).message).toBe('You must be logged in to delete sample users')
  expect(fetch).not.toHaveBeenCalled()
})
