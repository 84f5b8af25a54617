/*
 * Turns filter text such as `rank=gte.5` into a column name and a test that runs in memory. The
 * database casts the operands to the column's type once, when the filter is read; later checks
 * compare plain JSON values and need no query.
 */
import type pg from 'pg'
import type { Column } from './tables'

export interface Filter {
  column: string
  matches: (value: unknown) => boolean
}

type Comparison = (value: never, wanted: never[]) => boolean

const COMPARISONS: Record<string, Comparison> = {
  eq: (value, [wanted]) => value === wanted,
  neq: (value, [wanted]) => value !== wanted,
  lt: (value, [wanted]) => value < (wanted as never),
  lte: (value, [wanted]) => value <= (wanted as never),
  gt: (value, [wanted]) => value > (wanted as never),
  gte: (value, [wanted]) => value >= (wanted as never),
  in: (value, wanted) => wanted.includes(value),
}

/** Reads `column=eq.value`. Throws a sentence for the developer when it can't be meant. */
export async function readFilter(text: string, columns: Column[], pool: pg.Pool): Promise<Filter> {
  const [, name, operator = '', operand = ''] = text.match(/^([^=]+)=([a-z]+)\.(.*)$/s) ?? []
  // Only own keys count: an operator such as `constructor` would otherwise find an inherited
  // function.
  const compare = Object.hasOwn(COMPARISONS, operator) ? COMPARISONS[operator] : undefined
  if (!compare) throw new Error(`Filter not understood: ${text}`)
  const column = columns.find(known => known.name === name)
  if (!column) throw new Error(`No such column to filter by: ${name}`)

  const typed = operator === 'in' ? splitList(operand) : [unquote(operand)]
  // The database writes the values as it writes them in changes: a time in UTC, a UUID in small letters.
  const { rows } = await pool.query(`select to_jsonb($1::text[]::${column.sqlType}[]) as wanted`, [typed])
  const wanted = rows[0].wanted as never[]
  return {
    column: column.name,
    // As in SQL, null matches nothing, not even `neq`.
    matches: value => value !== null && value !== undefined && compare(value as never, wanted),
  }
}

function splitList(operand: string): string[] {
  const inner = operand.match(/^\((.*)\)$/s)?.[1]
  if (inner === undefined) throw new Error(`A list needs brackets: ${operand}`)
  // Quoted items may hold commas: `("b5","x,y")` gives `b5` and `x,y`. Empty brackets give an
  // empty list, which matches nothing.
  return (inner.match(/"(?:[^"\\]|\\.)*"|[^,]+/gs) ?? []).map(unquote)
}

function unquote(value: string): string {
  // A value without quotes around it stays as it is, backslashes included.
  if (!/^".*"$/s.test(value)) return value
  return value.slice(1, -1).replace(/\\(.)/gs, '$1')
}
