/*
 * Checks which bucket and name pairs `placesOf` gives for a stored path, and in which order, with
 * each pair joined by a space.
 */
import { placesOf } from './storyFiles'

// `storyFiles` imports these when it loads; `placesOf` calls none of them, so empty modules are
// enough.
jest.mock('#/lib/supabase', () => ({}))
jest.mock('#/lib/media', () => ({}))
jest.mock('expo-image', () => ({}))

// In 'media/' nothing follows the bucket, so each candidate lacks a name and is dropped.
test.each([
  ['status-media/ana/1.jpg', ['status-media ana/1.jpg', 'media ana/1.jpg']],
  ['media/ana/1.jpg', ['media ana/1.jpg', 'status-media ana/1.jpg']],
  [
    'media/status-media/ana/1.jpg',
    [
      'media status-media/ana/1.jpg',
      'status-media status-media/ana/1.jpg',
      'media ana/1.jpg',
      'status-media ana/1.jpg',
    ],
  ],
  [
    'old/status-media/1.jpg',
    [
      'old status-media/1.jpg',
      'status-media old/status-media/1.jpg',
      'media old/status-media/1.jpg',
      'status-media status-media/1.jpg',
      'media status-media/1.jpg',
      'old 1.jpg',
      'media 1.jpg',
      'status-media 1.jpg',
    ],
  ],
  ['/1.jpg', ['status-media 1.jpg', 'media 1.jpg']],
  ['media/', []],
])('%s is looked for in its place first, then wherever else it can lie', (path, places) => {
  expect(placesOf(path).map(({ bucket, name }) => `${bucket} ${name}`)).toEqual(places)
})
