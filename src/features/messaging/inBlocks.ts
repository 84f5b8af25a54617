const SIZE = 8

/** Entries in blocks of a few, counted from the one with the id `anchor` in both directions. */
export function inBlocks<Entry extends { id: string }>(entries: Entry[], anchor: string | undefined) {
  const from = entries.findIndex(({ id }) => id === anchor)
  const blocks = new Map<number, Entry[]>()
  entries.forEach((entry, index) => {
    const key = Math.floor((index - from) / SIZE)
    blocks.set(key, [...(blocks.get(key) ?? []), entry])
  })
  return [...blocks].map(([key, block]) => ({ key, entries: block }))
}
