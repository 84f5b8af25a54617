/*
 * Reads a database's catalog and turns it into TypeScript declarations. Two queries return
 * relations and functions as rows already shaped like the interfaces here; relationType and
 * procedureType turn each row into text, with scriptType mapping the PostgreSQL type names for
 * both. Run directly, it starts a test backend and overwrites the stored file; imported, it only
 * offers to generate and to read the text.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type pg from 'pg'
import { startTestBackend } from '../tests/backend'

/**
 * Resolved against the working directory, so both writing and reading have to be started from the
 * project root.
 */
const FILE = path.resolve('src/lib/database.types.ts')

interface Column {
  name: string
  type: string
  /**
   * True for not null columns without default or identity: name text not null must be given on
   * insert, while created_at timestamptz not null default now() may be left out.
   */
  required: boolean
  /**
   * PostgreSQL doesn't mark view columns as not null, so a view's column takes the mark from a
   * column of the same name that the view reads; without one it counts as nullable.
   */
  nullable: boolean
  generated: boolean
}

interface Relation {
  name: string
  isView: boolean
  columns: Column[]
  keys: {
    foreignKeyName: string
    columns: string[]
    isOneToOne: boolean
    referencedRelation: string
    referencedColumns: string[]
  }[]
}

interface Procedure {
  name: string
  args: { name: string; type: string; optional: boolean }[]
  returns: string
  row: string | null
  columns: { name: string; type: string }[]
  many: boolean
}

/** The text of src/lib/database.types.ts as the migrations say it now. */
export async function schemaTypes(pool: pg.Pool): Promise<string> {
  const relations = (await pool.query<Relation>(RELATIONS)).rows
  const procedures = (await pool.query<Procedure>(PROCEDURES)).rows
  const section = (found: Relation[]) =>
    found.map(relation => `      ${relation.name}: ${relationType(relation)}`).join('\n')

  // Both queries sort their rows and the lists inside them, so an unchanged schema gives the same
  // text each time, which a comparison character by character needs.
  return `// Written by \`npm run types\` from the migrations. Don't edit.

export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[]

export type Database = {
  __InternalSupabase: { PostgrestVersion: '12' }
  public: {
    Tables: {
${section(relations.filter(relation => !relation.isView))}
    }
    Views: {
${section(relations.filter(relation => relation.isView))}
    }
    Functions: {
${procedures.map(procedure => `      ${procedure.name}: ${procedureType(procedure)}`).join('\n')}
    }
    Enums: { [_ in never]: never }
    CompositeTypes: { [_ in never]: never }
  }
}

export type Row<Name extends keyof Database['public']['Tables']> = Database['public']['Tables'][Name]['Row']
`
}

/**
 * An id that is always generated as identity appears in Row and in neither Insert nor Update. A
 * nullable note of type text gives note: string | null in Row and note?: string | null in the
 * other two. Views get no Insert or Update.
 */
function relationType(relation: Relation): string {
  const row = relation.columns.map(column => `${column.name}: ${valueType(column)}`)
  const insert = relation.columns
    .filter(column => !column.generated)
    .map(column => `${column.name}${column.required ? '' : '?'}: ${valueType(column)}`)
  const update = relation.columns
    .filter(column => !column.generated)
    .map(column => `${column.name}?: ${valueType(column)}`)
  const fields = (lines: string[]) => `{\n${lines.map(line => `          ${line}`).join('\n')}\n        }`
  const writes = relation.isView
    ? ''
    : `\n        Insert: ${fields(insert)}\n        Update: ${fields(update)}`
  const keys = relation.keys.map(key => `\n          ${JSON.stringify(key)},`).join('')
  return `{\n        Row: ${fields(row)}${writes}\n        Relationships: [${keys}${keys ? '\n        ' : ''}]\n      }`
}

function procedureType(procedure: Procedure): string {
  const args = procedure.args.map(
    arg => `${arg.name}${arg.optional ? '?' : ''}: ${scriptType(arg.type)}${arg.optional ? ' | null' : ''}`,
  )
  const columns = procedure.columns.map(column => `${column.name}: ${scriptType(column.type)}`)
  // The order matters: RETURNS TABLE with a single column has that column's own type as return
  // type, so testing columns first gives { total: number } rather than number. SETOF posts, with
  // posts a table, refers to that table's Row and gets its [] below.
  const one = procedure.row
    ? `Database['public']['Tables']['${procedure.row}']['Row']`
    : columns.length > 0
      ? `{ ${columns.join('; ')} }`
      : scriptType(procedure.returns)
  const returns = procedure.many ? `${one}[]` : one
  return `{ Args: ${args.length ? `{ ${args.join('; ')} }` : 'never'}; Returns: ${returns} }`
}

const valueType = (column: Column) => `${scriptType(column.type)}${column.nullable ? ' | null' : ''}`

/**
 * The array test comes first because the number pattern looks only at the start: integer[] would
 * match it and become number. Stripped of its brackets it gives number, and so number[]. Whatever
 * isn't listed, such as uuid, text, dates and enums, becomes string.
 */
function scriptType(type: string): string {
  if (type.endsWith('[]')) return `${scriptType(type.slice(0, -2))}[]`
  if (/^(smallint|integer|bigint|real|double precision|numeric)/.test(type)) return 'number'
  if (type === 'boolean') return 'boolean'
  if (/^jsonb?$/.test(type)) return 'Json'
  if (type === 'void') return 'undefined'
  return 'string'
}

// A foreign key leads to its table and to the views on it alone that show the key under its name.
const RELATIONS = `
  with referenced as (
    select c.oid, c.relname as name, array_agg(a.attnum) as keys
    from pg_class c join pg_attribute a on a.attrelid = c.oid
    where c.relkind = 'r' and c.relnamespace = 'public'::regnamespace group by c.oid
    union all
    select min(t.oid::int8)::oid, v.relname, array_agg(a.attnum)
    from pg_class v join pg_rewrite r on r.ev_class = v.oid
    join pg_depend d on d.objid = r.oid and d.refclassid = 'pg_class'::regclass and d.refobjid <> v.oid
    join pg_class t on t.oid = d.refobjid and t.relkind = 'r'
    join pg_attribute a on a.attrelid = t.oid and a.attnum = d.refobjsubid
    join pg_attribute shown on shown.attrelid = v.oid and shown.attname = a.attname
    where v.relkind = 'v' and v.relnamespace = 'public'::regnamespace
    group by v.relname having count(distinct t.oid) = 1
  )
  select c.relname as name, c.relkind = 'v' as "isView",
    (select json_agg(json_build_object(
        'name', a.attname,
        'type', format_type(a.atttypid, null),
        'nullable', not a.attnotnull and c.relkind <> 'v' or c.relkind = 'v' and not coalesce(
          (select b.attnotnull from pg_attribute b join pg_depend d on d.refobjid = b.attrelid and d.refobjsubid = b.attnum
           join pg_rewrite r on r.oid = d.objid where r.ev_class = c.oid and b.attname = a.attname limit 1), false),
        'required', a.attnotnull and not a.atthasdef and a.attidentity = '',
        'generated', a.attidentity = 'a' or a.attgenerated <> ''
      ) order by a.attname)
     from pg_attribute a where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped) as columns,
    coalesce((select json_agg(json_build_object(
        'foreignKeyName', k.conname,
        'columns', (select json_agg(attname order by n) from unnest(k.conkey) with ordinality u(num, n)
                    join pg_attribute on attrelid = k.conrelid and attnum = num),
        'isOneToOne', exists (select from pg_index i where i.indrelid = k.conrelid and i.indisunique
                              and i.indpred is null and i.indkey::int2[] = k.conkey::int2[]),
        'referencedRelation', f.name,
        'referencedColumns', (select json_agg(attname order by n) from unnest(k.confkey) with ordinality u(num, n)
                              join pg_attribute on attrelid = k.confrelid and attnum = num)
      ) order by k.conname, f.name)
     from pg_constraint k join referenced f on f.oid = k.confrelid and f.keys @> k.confkey
     where k.contype = 'f' and k.conrelid = case when c.relkind = 'r' then c.oid else (
       select d.refobjid from pg_depend d join pg_rewrite r on r.oid = d.objid
       where r.ev_class = c.oid and d.refobjid <> c.oid and d.refclassid = 'pg_class'::regclass limit 1) end
    ), '[]') as keys
  from pg_class c where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v') order by c.relname`

/**
 * Defaults belong to the last parameters, so with three parameters and one default only the third
 * is optional (3 > 3 - 1). Trigger functions, aggregates, procedures and functions that neither
 * authenticated nor service_role may execute are left out. With input parameters alone
 * proallargtypes is null, which unnests to no rows, and coalesce makes that an empty list.
 */
const PROCEDURES = `
  select p.proname as name,
    coalesce((select json_agg(json_build_object(
        'name', p.proargnames[n], 'type', format_type(t, null), 'optional', n > p.pronargs - p.pronargdefaults) order by n)
      from unnest(p.proargtypes::oid[]) with ordinality u(t, n)), '[]') as args,
    format_type(p.prorettype, null) as returns,
    (select relname from pg_class where oid = (select typrelid from pg_type where oid = p.prorettype) and relkind = 'r') as row,
    coalesce((select json_agg(json_build_object('name', p.proargnames[n], 'type', format_type(t, null)) order by n)
      from unnest(p.proallargtypes) with ordinality u(t, n) where p.proargmodes[n] = 't'), '[]') as columns,
    p.proretset as many
  from pg_proc p
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and p.prorettype <> 'trigger'::regtype
    and (has_function_privilege('authenticated', p.oid, 'execute') or has_function_privilege('service_role', p.oid, 'execute'))
  order by p.proname`

async function write() {
  const backend = await startTestBackend()
  try {
    // The text is complete before the file is opened, so a failing query leaves the old file as it
    // was.
    writeFileSync(FILE, await schemaTypes(backend.pool))
  } finally {
    await backend.stop()
  }
}

export const storedTypes = () => readFileSync(FILE, 'utf8')

// The test imports this module; without the condition that import would rewrite the file it is
// about to compare.
if (require.main === module) void write()
