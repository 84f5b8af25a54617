/*
 * Checks that plain http storage addresses on localhost or a numeric host move to the configured
 * backend, and others stay unchanged.
 */
import { reachable } from './reachable'

// Its port differs from the 9000 in the second case, which shows that host and port are replaced
// together.
jest.mock('./settings', () => ({ settings: { supabaseUrl: 'http://192.0.2.2:8080' } }))

test.each([
  [
    'http://localhost:8080/storage/v1/object/public/media/a.jpg',
    'http://192.0.2.2:8080/storage/v1/object/public/media/a.jpg',
  ],
  [
    'http://198.51.100.7:9000/storage/v1/object/sign/x?token=y',
    'http://192.0.2.2:8080/storage/v1/object/sign/x?token=y',
  ],
  [
    'https://project.example/storage/v1/object/public/media/a.jpg',
    'https://project.example/storage/v1/object/public/media/a.jpg',
  ],
  ['http://localhost:8080/other.jpg', 'http://localhost:8080/other.jpg'],
  ['file:///picked.jpg', 'file:///picked.jpg'],
])('%s is reached at %s', (stored, reached) => {
  expect(reachable(stored)).toBe(reached)
})
