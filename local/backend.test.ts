/*
 * Sends requests straight to a Hono app, without a port, to check which paths carry the header
 * that lets other origins read them.
 */
import { Hono } from 'hono'
import { startTestBackend, type TestBackend } from '../tests/backend'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

test('pages of any origin call the backend, and read nothing else that is served beside it', async () => {
  const server = new Hono().route('/', backend.backend.app).get('/mailbox.json', c => c.json([]))
  const readers = async (path: string, method = 'GET') =>
    (await server.request(path, { method, headers: { origin: 'https://other.example' } })).headers.get(
      'access-control-allow-origin',
    )
  // The answers' status doesn't matter here: the header belongs on refusals too, or a page
  // couldn't read why it was refused.
  for (const path of ['/auth/v1/user', '/rest/v1/users', '/storage/v1/object/x/y', '/functions/v1/push']) {
    expect([await readers(path), await readers(path, 'OPTIONS')]).toEqual(['*', '*'])
  }
  expect([await readers('/mailbox.json'), await readers('/mailbox.json', 'OPTIONS')]).toEqual([null, null])
})
