interface Rows<Row> extends PromiseLike<{ data: Row[] | null; error: Error | null }> {
  order(column: string, options: { ascending: boolean }): Rows<Row>
  limit(count: number): Rows<Row>
  lte(column: string, value: string): Rows<Row>
  or(filters: string): Rows<Row>
}

/**
 * The newest rows, or those behind the last one that was read. They are found through the index on the time: the last
 * page comes as fast as the first, and rows that arrive meanwhile move nothing.
 */
export async function readBehind<Row extends { id: string }, Time extends keyof Row & string>(
  last: NoInfer<Pick<Row, 'id' | Time>> | null,
  time: Time,
  rows: Rows<Row>,
  size: number,
): Promise<Row[]> {
  const newest = rows.order(time, { ascending: false }).order('id', { ascending: false }).limit(size)
  const { data, error } = await (last
    ? newest.lte(time, String(last[time])).or(`${time}.lt."${last[time]}",id.lt.${last.id}`)
    : newest)
  if (error) throw error
  return data ?? []
}
