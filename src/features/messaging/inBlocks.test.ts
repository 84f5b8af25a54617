/*
 * Checks that a block's key depends on the distance to the anchor and not on how many entries are
 * loaded.
 */
import { inBlocks } from './inBlocks'

test('messages keep their block when others come before and after them', () => {
  const entries = Array.from({ length: 40 }, (_, index) => ({ id: String(index) }))
  const blockOf = (shown: typeof entries, id: string) =>
    inBlocks(shown, '20').find(block => block.entries.some(entry => entry.id === id))?.key
  // In blocks of 8 from entry 20, entries 20 and 25 fall in block 0 and 29 in block 1, in both
  // lists.
  for (const id of ['20', '25', '29']) expect(blockOf(entries, id)).toBe(blockOf(entries.slice(20, 30), id))
  // Joined again, the blocks give every entry once and in order.
  expect(inBlocks(entries, '20').flatMap(block => block.entries)).toEqual(entries)
})
