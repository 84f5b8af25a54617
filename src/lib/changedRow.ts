interface Answer<Row> {
  data: Row[] | null
  error: Error | null
}

export class NothingChanged extends Error {
  constructor() {
    super('Nothing was changed. You may not have the right to do this.')
  }
}

/**
 * A write that row-level security refuses changes nothing and reports no error. Whoever must report the outcome
 * asks the written rows back (`.select()`) and passes the answer through here: no row is a refusal.
 */
export async function changedRow<Row>(write: PromiseLike<Answer<Row>>): Promise<Row> {
  const { data, error } = await write
  if (error) throw error
  const row = data?.[0]
  if (!row) throw new NothingChanged()
  return row
}
