/*
 * Checks whom a notification is attributed to and how its message is cut around that person's
 * name.
 */
import { actorOf, splitAtName } from './actors'
import type { Entry } from './entries'

// The module under test imports both, but the two functions tested here use neither, so empty
// mocks are enough.
jest.mock('#/lib/supabase', () => ({ supabase: {} }))
jest.mock('#/state/store', () => ({}))

const authors = [
  { userId: 'cy', userName: 'Cy Young' },
  { userId: 'sam1', userName: 'Sam Lee' },
  { userId: 'sam2', userName: 'Sam Lee' },
]
/**
 * The name pattern for messages can't match these letters, so the cases with this name pass by id
 * alone.
 */
const names = new Map([['zoe', 'Zoë Ångström']])

test.each([
  ['by id, among names read', 'Zoë Ångström liked it', { userId: 'zoe' }, 'zoe'],
  ['by id, among authors', 'Cy Young started following you', { followerId: 'cy' }, 'cy'],
  ['by id, of a like', 'Zoë Ångström liked you!', { liker_id: 'zoe' }, 'zoe'],
  ['by a name in the message', 'a reply by Cy Young', {}, 'cy'],
  ['nobody when two have the name', 'Sam Lee wrote', {}, undefined],
  ['nobody without a name', 'your payment was approved', {}, undefined],
])('the actor: %s', (_case, message, data, id) => {
  expect(actorOf({ message, data } as unknown as Entry, names, authors)?.id).toBe(id)
})

// The rows cover the first match in any letter case, a name with characters special to regular
// expressions, and no match.
test.each([
  ['Now CY YOUNG and Cy Young', 'Cy Young', ['Now ', 'CY YOUNG', ' and Cy Young']],
  ['J. (Jo) Doe* wrote', 'J. (Jo) Doe*', ['', 'J. (Jo) Doe*', ' wrote']],
  ['Somebody wrote', 'Cy Young', null],
])('"%s" is split at %s', (message, name, parts) => {
  const split = splitAtName(message, name)
  expect(split && [split.before, split.name, split.after]).toEqual(parts)
})
