import { RestError } from './errors'
import type { Column } from './schema'
import { quote, type Statement } from './statement'

/** The rows of a request, kept as the text that was sent: numbers of any size reach the database unharmed. */
export interface Body {
  text: string
  rows: Record<string, unknown>[]
  isArray: boolean
}

export function parseBody(text: string): Body {
  let parsed: unknown
  try {
    parsed = JSON.parse(text || '{}')
  } catch {
    throw new RestError(400, 'PGRST102', 'Empty or invalid json')
  }
  const isArray = Array.isArray(parsed)
  const rows = isArray ? (parsed as unknown[]) : [parsed]
  if (!rows.every(row => typeof row === 'object' && row !== null && !Array.isArray(row))) {
    throw new RestError(400, 'PGRST102', 'Rows must be JSON objects')
  }
  return { text: isArray ? text : `[${text || '{}'}]`, rows: rows as Record<string, unknown>[], isArray }
}

/** `from` item that gives the body's rows with their columns typed, under the alias `x`. */
export function typedRows(
  body: string,
  columns: Pick<Column, 'name' | 'type'>[],
  statement: Statement,
): string {
  if (columns.length === 0) return `json_array_elements(${statement.bind(body)}) x`
  return `json_to_recordset(${statement.bind(body)}) as x(${typeList(columns)})`
}

export const typeList = (columns: Pick<Column, 'name' | 'type'>[]) =>
  columns.map(({ name, type }) => `${quote(name)} ${type}`).join(', ')
