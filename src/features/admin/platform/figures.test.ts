/*
 * Checks how the rates are rounded and what they are without users; each row overrides a few
 * counts that otherwise stay zero.
 */
import { ratesOf } from './figures'

const counts = (more: object) => ({
  users: 0,
  verified_users: 0,
  relationships: 0,
  verified_relationships: 0,
  posts: 0,
  reels: 0,
  messages: 0,
  ...more,
})

// 1 of 8 is 12.5, which rounds up to 13%.
test.each([
  [{ users: 8, verified_users: 1 }, { verification: '13%' }],
  [
    { users: 3, posts: 2, reels: 3 },
    { posts: '0.67', reels: '1.00' },
  ],
  [{ users: 4, relationships: 6 }, { relationship: '150%' }],
  [{ posts: 5 }, { verification: '0%', relationship: '0%', posts: '0', reels: '0' }],
])('%j gives %j', (given, rates) => {
  expect(ratesOf(counts(given))).toMatchObject(rates)
})
