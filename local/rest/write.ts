import { type Body, typedRows, typeList } from './body'
import { RestError } from './errors'
import { parseNames, type Rows } from './query'
import { Reader, type Source, sourceOf } from './read'
import type { Column, Relation, Schema } from './schema'
import { quote, Statement, tableName } from './statement'

export interface Conflict {
  resolution: 'merge' | 'ignore'
  columns: string[]
}

interface InsertOptions {
  body: Body
  /** The columns to fill, where the client names them. */
  columns: string | null
  conflict?: Conflict
  /** Values that a row leaves out take the column's default instead of null. */
  missingAsDefault: boolean
}

/** Everything that a write statement is made of, but for the change itself. */
interface Write {
  schema: Schema
  relation: Relation
  rows: Rows
  returning: boolean
}

export function insert(write: Write, options: InsertOptions): Statement {
  const { relation } = write
  const { body, conflict } = options
  const names = options.columns === null ? sharedKeys(body) : parseNames(options.columns)
  const columns = names.map(name => writable(relation, name))
  const statement = new Statement()

  const list = columns.length > 0 ? `(${columns.map(({ name }) => quote(name)).join(', ')})` : ''
  const values =
    options.missingAsDefault && body.rows.some(row => names.some(name => !Object.hasOwn(row, name)))
      ? withDefaults(body.text, columns, statement)
      : `select ${columns.map(({ name }) => `x.${quote(name)}`).join(', ')} from ${typedRows(body.text, columns, statement)}`
  const change = `insert into ${tableName(relation.name)} as w ${list} ${values} ${onConflict(relation, columns, conflict)}`
  return finish(write, statement, change)
}

function onConflict(relation: Relation, columns: Column[], conflict?: Conflict): string {
  const keys = conflict?.columns.length ? conflict.columns : relation.primaryKey
  if (!conflict || keys.length === 0) return ''
  const target = keys.map(name => quote(writable(relation, name).name)).join(', ')
  if (conflict.resolution === 'ignore' || columns.length === 0) return `on conflict (${target}) do nothing`
  const changes = columns.map(({ name }) => `${quote(name)} = excluded.${quote(name)}`)
  return `on conflict (${target}) do update set ${changes.join(', ')}`
}

/** Without a column list, rows must agree on their columns: a typing error would otherwise write nulls. */
function sharedKeys({ rows }: Body): string[] {
  const keys = Object.keys(rows[0] ?? {})
  if (
    rows.some(row => Object.keys(row).length !== keys.length || keys.some(key => !Object.hasOwn(row, key)))
  ) {
    throw new RestError(400, 'PGRST102', 'All object keys must match')
  }
  return keys
}

function withDefaults(body: string, columns: Column[], statement: Statement): string {
  const values = columns.map(({ name, fallback }) =>
    fallback === null
      ? `x.${quote(name)}`
      : `case when e.value ? ${statement.bind(name)} then x.${quote(name)} else ${fallback} end`,
  )
  return `select ${values.join(', ')} from jsonb_array_elements(${statement.bind(body)}) e,
    lateral jsonb_to_record(e.value) as x(${typeList(columns)})`
}

/** Nothing when there is nothing to set. */
export function update(write: Write, body: Body): Statement | undefined {
  if (body.rows.length !== 1) throw new RestError(400, 'PGRST102', 'An update takes one JSON object')
  const columns = Object.keys(body.rows[0] ?? {}).map(name => writable(write.relation, name))
  if (columns.length === 0) return undefined
  const statement = new Statement()
  const changes = columns.map(({ name }) => `${quote(name)} = x.${quote(name)}`).join(', ')
  const from = typedRows(body.text, columns, statement)
  const where = chosen(write, statement, 'UPDATE')
  return finish(
    write,
    statement,
    `update ${tableName(write.relation.name)} as w set ${changes} from ${from} ${where}`,
  )
}

export function remove(write: Write): Statement {
  const statement = new Statement()
  const where = chosen(write, statement, 'DELETE')
  return finish(write, statement, `delete from ${tableName(write.relation.name)} as w ${where}`)
}

/** The rows to change. A forgotten filter must not reach the whole table. */
function chosen({ schema, relation, rows }: Write, statement: Statement, verb: string): string {
  const reader = new Reader(schema, statement, true)
  const conditions = reader.conditions(rows, sourceOf(relation, 'w'))
  if (conditions.length === 0) throw new RestError(400, '21000', `${verb} requires a WHERE clause`)
  return reader.where(conditions)
}

/** Adds the answer: the written rows as the client wants to see them. */
function finish(
  { schema, relation, rows, returning }: Write,
  statement: Statement,
  change: string,
): Statement {
  if (!returning) {
    statement.text = change
    return statement
  }
  const reader = new Reader(schema, statement, true)
  // Only what is asked for is returned: a caller may not be allowed to read the other columns.
  const used = new Set<string>()
  const written: Source = { ...sourceOf(relation, 'written'), used }
  const answer = reader.select({ ...rows, filters: [] }, written, 'written')
  const returned = [...used].map(name => `w.${quote(name)}`).join(', ') || '1'
  statement.text = `with written as (${change} returning ${returned})
    select coalesce(json_agg(r), '[]')::text, count(*)::text, (select count(*) from written)::text from (${answer}) r`
  return statement
}

function writable(relation: Relation, name: string): Column {
  const column = relation.columns.get(name)
  if (column) return column
  throw new RestError(
    400,
    'PGRST204',
    `Could not find the '${name}' column of '${relation.name}' in the schema cache`,
  )
}
