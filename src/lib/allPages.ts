const PAGE = 1000

interface Answer<Row> {
  data: Row[] | null
  error: Error | null
}

/** Reads everything a member holds of something, though one answer stops at 1,000 rows. The query needs a fixed order. */
export async function allPages<Row>(
  readPage: (from: number, to: number) => PromiseLike<Answer<Row>>,
): Promise<Row[]> {
  const rows: Row[] = []
  for (;;) {
    const { data, error } = await readPage(rows.length, rows.length + PAGE - 1)
    if (error) throw error
    rows.push(...(data ?? []))
    if (!data || data.length < PAGE) return rows
  }
}
