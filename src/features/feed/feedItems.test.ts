/*
 * Checks where feedItems puts the ads, with each character of a string standing for the id of one
 * post or ad.
 */
import type { Advertisement, Post } from '#/state/records'
import { feedItems } from './feedItems'

const named = <Item>(ids: string) => [...ids].map(id => ({ id }) as Item)

// In the last row post 1 was first when the reader came, so x and y don't count and the first ad
// still follows post 3.
test.each([
  ['12', 'ab', '12'],
  ['1234567', 'ab', '123a456b7'],
  ['1234567890', 'a', '123a456a789a0'],
  ['123', '', '123'],
  ['xy1234567', 'ab', 'xy123a456b7'],
])('among posts %s the ads %s stand as in %s', (posts, ads, expected) => {
  const items = feedItems(named<Post>(posts), named<Advertisement>(ads), '1')
  expect(items.map(item => ('ad' in item ? item.ad.id : item.post.id)).join('')).toBe(expected)
  // Ads may repeat, but the ids of the items must not.
  expect(new Set(items.map(({ id }) => id)).size).toBe(items.length)
})
