/*
 * Calls the functions of the fixture project through a running backend, and checks their answers,
 * refusals and limits. The last test builds its own app on the same platform, to have a shorter
 * time limit.
 */
import path from 'node:path'
import type { FunctionsHttpError } from '@supabase/supabase-js'
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { functionsApi } from './api'

let backend: TestBackend

beforeAll(async () => {
  backend = await startTestBackend({
    projectDir: path.resolve('local/fixture'),
    functionEnv: { GREETING: 'Hello' },
  })
})
afterEach(() => jest.restoreAllMocks())
afterAll(() => backend.stop())

test('a function gets the request and its environment, and its JSON comes back', async () => {
  const { data, error } = await backend.visitor().functions.invoke('greet', { body: { name: 'Anna' } })
  expect(error).toBeNull()
  expect(data).toEqual({ greeting: 'Hello Anna', url: backend.url })
})

test.each([
  ['missing', 404],
  ['..%2Ffunctions%2Fgreet', 404],
  ['fail', 500],
])('%s answers %i without details', async (name, status) => {
  jest.spyOn(console, 'error').mockImplementation()
  const { error } = await backend.visitor().functions.invoke(name, { body: {} })
  const response = (error as FunctionsHttpError).context as Response
  expect(response.status).toBe(status)
  expect(await response.text()).not.toContain('1234')
})

test('callers need a valid key, unless the function looks after that itself', async () => {
  // Uses plain fetch, because the client library would send a key by itself.
  const status = async (name: string, headers = {}) =>
    (await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', headers, body: '{}' })).status
  expect(await status('greet')).toBe(401)
  expect(await status('greet', { authorization: 'Bearer forged' })).toBe(401)
  expect(await status('open')).toBe(200)
})

test('a function that takes too long or is sent too much is given up', async () => {
  jest.spyOn(console, 'error').mockImplementation()
  // Waits 20 ms instead of 150 seconds. The paths below lack /functions/v1, as this app isn't
  // mounted under it.
  const app = functionsApi(backend.backend.platform, 20)
  const headers = { apikey: backend.keys.publishable }
  expect((await app.request('/slow', { headers })).status).toBe(504)
  // 11 MiB, just above the limit of 10 MiB.
  const body = 'x'.repeat(11 * 1024 * 1024)
  expect((await app.request('/greet', { method: 'POST', headers, body })).status).toBe(413)
})
