/** Questions that are asked in the same moment are answered by one read. */
export function inBatches<Key, Answer>(read: (keys: Key[]) => Promise<(key: Key) => Answer>) {
  let keys = new Set<Key>()
  let reading: ReturnType<typeof read> | undefined

  return async (key: Key) => {
    keys.add(key)
    reading ??= Promise.resolve().then(() => {
      const asked = [...keys]
      keys = new Set()
      reading = undefined
      return read(asked)
    })
    const answerTo = await reading
    return answerTo(key)
  }
}
