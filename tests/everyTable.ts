import { randomUUID } from 'node:crypto'
import type pg from 'pg'

export interface Column {
  name: string
  type: string
  /** The table whose rows it names. */
  refers: string | null
  /** Has to be given. */
  needed: boolean
  /** One of the words that it is limited to. */
  word: string | null
  inKey: boolean
  insertable: boolean
  updatable: boolean
}

export interface Table {
  name: string
  columns: Column[]
  /** The row of the first member in it, as JSON. */
  row: Record<string, unknown>
}

const TABLES = `
  select c.relname as name, json_agg(json_build_object(
    'name', attname, 'type', format_type(atttypid, null),
    'refers', (select confrelid::regclass from pg_constraint
      where conrelid = c.oid and contype = 'f' and conkey = array[attnum]),
    'needed', attnotnull and not atthasdef and attidentity = '',
    'word', (select (regexp_match(pg_get_constraintdef(oid), '''(\\w+)''::text'))[1] from pg_constraint
      where conrelid = c.oid and contype = 'c' and conkey = array[attnum]
        and pg_get_constraintdef(oid) ~ '''\\w+''::text' limit 1),
    'inKey', attnum = any (select unnest(indkey) from pg_index where indrelid = c.oid and indisprimary),
    'insertable', has_column_privilege('authenticated', c.oid, attnum, 'insert') and attidentity = '',
    'updatable', has_column_privilege('authenticated', c.oid, attnum, 'update') and attidentity = ''
  ) order by attnum) as columns
  from pg_class c join pg_attribute on attrelid = c.oid and attnum > 0 and not attisdropped and attgenerated = ''
  where relnamespace = 'public'::regnamespace and relkind = 'r' group by c.relname order by 1`

interface Person {
  id: string
  /** What stands in columns for names, numbers and addresses; without it, as little as possible is filled in. */
  traces?: { name: string; phone: string; email: string }
}

/**
 * Stores a row in every table whose owner is the first person, and its other side the second. Without triggers and
 * foreign keys, so that a row needs nothing but itself.
 */
export async function fillEveryTable(client: pg.PoolClient, owner: Person, other: Person): Promise<Table[]> {
  const tables: Table[] = (await client.query(TABLES)).rows

  /** What no rule below guesses right. */
  const SPECIAL: Record<string, () => unknown> = {
    'ad_system_settings.id': () => 'default',
    'conversations.participant_ids': () => [owner.id, other.id],
    'user_legal_acceptances.document_id': () => tables.find(({ name }) => name === 'legal_documents')?.row.id,
    'user_legal_acceptances.document_version': () => '1.0.0',
    'user_sessions.session_token': () => 'a'.repeat(64),
    'verification_documents.document_url': () => `id_${owner.id}_1.jpg`,
  }

  async function store(table: Table) {
    if (table.row) return
    // The first person that a row names owns it.
    const people = [owner.id]
    const given: Record<string, unknown> = {}
    for (const column of table.columns) {
      const special = SPECIAL[`${table.name}.${column.name}`]
      const named = tables.find(({ name }) => name === column.refers)
      if (special) given[column.name] = special()
      else if (/users$/.test(column.refers ?? '')) given[column.name] = people.pop() ?? other.id
      else if (named && named !== table) {
        await store(named)
        given[column.name] = named.row.id
      } else {
        const trace = traceFor(table, column)
        if (trace ?? column.needed) given[column.name] = trace ?? valueFor(column)
      }
    }
    if (table.name === 'users') given.id = owner.id
    // Rows about two equals name the lower id first.
    if (given.user2_id && table.name !== 'dating_compatibility_scores')
      [given.user1_id, given.user2_id] = [given.user1_id, given.user2_id].sort()
    const list = Object.keys(given)
    const key = table.columns.filter(({ inKey }) => inKey).map(({ name }) => name)
    const { rows } = await client.query(
      `with added as (
         insert into ${table.name} (${list}) select ${list} from jsonb_populate_record(null::${table.name}, $1)
         on conflict do nothing returning *
       )
       select to_jsonb(added) as row from added union all
       select to_jsonb(t) from ${table.name} t where to_jsonb(t) @> $2`,
      [given, Object.fromEntries(key.filter(name => name in given).map(name => [name, given[name]]))],
    )
    table.row = rows[0].row
  }

  function traceFor(table: Table, { name, type, word }: Column): unknown {
    const { traces } = owner
    // What staff made for everybody names nobody.
    const namesSomebody = table.columns.some(
      column => /users$/.test(column.refers ?? '') && !/^(created|last_updated)_by$/.test(column.name),
    )
    if (!traces || word || !namesSomebody) return undefined
    if (type === 'jsonb' && /data|details|metadata/.test(name)) return { userId: owner.id, name: traces.name }
    if (type !== 'text') return undefined
    if (/phone/.test(name)) return traces.phone
    if (/email/.test(name)) return traces.email
    return /name|message|content|description|notes|reason|title/.test(name) ? `Of ${traces.name}` : undefined
  }

  await client.query('set session_replication_role = replica')
  for (const table of tables) await store(table)
  await client.query('set session_replication_role = default')
  return tables
}

function valueFor({ type, word }: Column): unknown {
  if (type === 'uuid') return randomUUID()
  if (type === 'boolean') return false
  if (/^(int|big|small|num)/.test(type)) return 1
  if (/^(date|time)/.test(type)) return '2030-01-01'
  if (type === 'severity') return 'low'
  return word ?? 'x'
}
