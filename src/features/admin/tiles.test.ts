/*
 * Pins how many tiles and categories each role gets when every screen exists, and that missing
 * screens take their categories with them; adding or moving a tile means changing these numbers.
 */
import { tilesFor } from './tiles'

test.each([
  ['user', 0, 0],
  ['moderator', 17, 5],
  ['admin', 26, 6],
  ['super_admin', 31, 7],
] as const)('the dashboard offers a %s %i tiles in %i categories', (role, tiles, categories) => {
  const offered = tilesFor(role, () => true)
  expect(offered).toHaveLength(categories)
  expect(offered.flatMap(category => category.tiles)).toHaveLength(tiles)
})

test('the dashboard offers only screens that are there', () => {
  const offered = tilesFor('super_admin', path => path === '/admin/disputes')
  expect(offered.map(({ title, tiles }) => [title, tiles.length])).toEqual([['Safety & Compliance', 1]])
})
