/*
 * Compares the stored type text with text generated from a freshly started test backend, which is
 * stopped afterwards.
 */
import { startTestBackend, type TestBackend } from '../tests/backend'
import { schemaTypes, storedTypes } from './types'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

test('the stored types match the migrations (else: npm run types)', async () => {
  expect(storedTypes()).toBe(await schemaTypes(backend.pool))
})
