/*
 * Reads the database's catalogue in one query and turns it into the maps that name lookups and
 * statement building rely on. Relations come first, then procedures, which need them to recognise
 * row types, and last the links, a step that also fills in the primary keys. Relation objects are
 * shared: links are keyed by the object itself and procedures point to it, so a lookup needs the
 * very object of this schema, not a copy. Relations outside `public` are read too, since a public
 * view may be built on them, but they stay out of the `relations` map.
 */
import type pg from 'pg'
import { columnOrigins } from './views'

/** What the protocol knows of the database: every identifier in a statement comes from here. */

export interface Column {
  name: string
  /**
   * A table's column keeps its modifier here, as in `numeric(10,2)`; the declared result columns
   * of a function come without one.
   */
  type: string
  /** The expression that fills the column when a row leaves it out. */
  fallback: string | null
}

export interface Relation {
  name: string
  isView: boolean
  columns: Map<string, Column>
  /**
   * Empty where no key is known, and an upsert that names no columns then has no conflict target.
   * A view that shows the whole key of a table gets it too, under the view's own column names.
   */
  primaryKey: string[]
  /** Functions of one row of this relation, read like columns. */
  computed: Set<string>
}

/** A foreign key, seen from one of its sides. */
export interface Link {
  constraint: string
  from: Relation
  /**
   * Pairs with `toColumns` by position: the first column here refers to the first one there, and
   * so on.
   */
  fromColumns: string[]
  to: Relation
  toColumns: string[]
  /**
   * True from the side that holds the key. From the other side it is true only when the key's
   * columns are unique, as with a profile that belongs to one person.
   */
  toOne: boolean
  /** The side that holds the foreign key's columns is `from`. */
  holdsKey: boolean
}

interface Argument {
  name: string
  type: string
  optional: boolean
  variadic: boolean
}

export interface Procedure {
  name: string
  args: Argument[]
  returnsSet: boolean
  /** Absent for a single value. */
  rows?: { relation?: Relation; columns: Map<string, Column>; declared: boolean }
  isVoid: boolean
}

export interface Schema {
  version: string
  relations: Map<string, Relation>
  /**
   * Holds an entry for each exposed relation, with an empty list where no foreign key touches it.
   */
  links: Map<Relation, Link[]>
  /**
   * Overloads share a name, so a name leads to a list.
   */
  procedures: Map<string, Procedure[]>
  /** Names of types that a cast may ask for. */
  types: Set<string>
  settings: Settings
}

/** What a project sets on its roles, with `alter role … set …`. */
interface Settings {
  /** A function that may refuse any request: `pgrst.db_pre_request` of the role `authenticator`. */
  preRequest?: string
  /** The `statement_timeout` of each role. */
  timeLimits: Partial<Record<string, string>>
}

/**
 * The JSON that the query below builds. Object ids travel as text because they serve as map keys
 * and as the first half of `<table oid>.<number>`.
 */
interface Catalogue {
  version: string
  types: string[]
  settings: { role: string; name: string; value: string }[]
  relations: {
    oid: string
    name: string
    kind: string
    exposed: boolean
    definition: string | null
    /**
     * `number` is the database's own column number, not a position in this array: dropped columns
     * leave gaps.
     */
    columns: { number: number; name: string; type: string; fallback: string | null }[]
  }[]
  keys: { table: string; columns: number[]; primary: boolean }[]
  foreignKeys: { name: string; table: string; columns: number[]; target: string; targetColumns: number[] }[]
  functions: {
    name: string
    names: string[] | null
    /**
     * Null when all arguments are plain inputs, which is why a missing mode is read as `i`.
     */
    modes: string[] | null
    types: string[]
    inputs: number
    defaults: number
    variadic: boolean
    returnsSet: boolean
    returnType: string
    /**
     * `0` when the type is not a row type, which matches no relation.
     */
    returnRelation: string
    argRelation: string | null
  }[]
}

/**
 * Aggregates over no rows give null, hence the empty arrays. Partial indexes and indexes on
 * expressions are left out of the keys because they do not make plain columns unique across the
 * whole table. An identity column has no stored default, so its fallback is a `nextval` call; a
 * generated column gets null. A setting is cut at its first `=`, so its value may contain others.
 * The doubled backslash reaches the database as a single one and makes the underscore in the `pg_`
 * pattern literal.
 */
const CATALOGUE = `
select json_build_object(
  'version', (select version::text from rest.schema_version),
  'types', (select json_agg(name) from (
    select typname as name from pg_type where typnamespace in ('pg_catalog'::regnamespace, 'public'::regnamespace)
    union select format_type(oid, null) from pg_type where typnamespace = 'pg_catalog'::regnamespace
  ) t),
  'settings', (select coalesce(json_agg(json_build_object(
      'role', rolname, 'name', split_part(setting, '=', 1), 'value', substr(setting, strpos(setting, '=') + 1))), '[]')
    from pg_db_role_setting join pg_roles r on r.oid = setrole, unnest(setconfig) setting where setdatabase = 0),
  'relations', (select coalesce(json_agg(json_build_object(
    'oid', c.oid::text, 'name', c.relname, 'kind', c.relkind, 'exposed', c.relnamespace = 'public'::regnamespace,
    'definition', (select ev_action::text from pg_rewrite where ev_class = c.oid and rulename = '_RETURN'),
    'columns', (select coalesce(json_agg(json_build_object(
        'number', attnum, 'name', attname, 'type', format_type(atttypid, atttypmod),
        'fallback', case
          when attidentity <> '' then format('nextval(%L::regclass)',
            pg_get_serial_sequence(format('%I.%I', n.nspname, c.relname), attname))
          when attgenerated = '' then pg_get_expr(adbin, adrelid) end) order by attnum), '[]')
      from pg_attribute left join pg_attrdef on adrelid = attrelid and adnum = attnum
      where attrelid = c.oid and attnum > 0 and not attisdropped)
    )), '[]')
    from pg_class c join pg_namespace n on n.oid = c.relnamespace
    where c.relkind in ('r', 'p', 'v', 'm', 'f')
      and n.nspname <> 'information_schema' and n.nspname not like 'pg\\_%'),
  'keys', (select coalesce(json_agg(json_build_object(
      'table', indrelid::text, 'columns', indkey::int2[], 'primary', indisprimary)), '[]')
    from pg_index where indisunique and indpred is null and indexprs is null and indrelid >= 16384),
  'foreignKeys', (select coalesce(json_agg(json_build_object(
      'name', conname, 'table', conrelid::text, 'columns', conkey,
      'target', confrelid::text, 'targetColumns', confkey) order by conname), '[]')
    from pg_constraint where contype = 'f' and conparentid = 0),
  'functions', (select coalesce(json_agg(json_build_object(
      'name', proname, 'names', proargnames, 'modes', proargmodes::text[],
      'types', (select coalesce(json_agg(format_type(type, null) order by place), '[]')
        from unnest(coalesce(proallargtypes, proargtypes::oid[])) with ordinality as a(type, place)),
      'inputs', pronargs, 'defaults', pronargdefaults, 'variadic', provariadic <> 0,
      'returnsSet', proretset, 'returnType', format_type(prorettype, null),
      'returnRelation', (select typrelid::text from pg_type where oid = prorettype),
      'argRelation', case when pronargs = 1 then (select typrelid::text from pg_type where oid = proargtypes[0]) end
    ) order by proname), '[]')
    from pg_proc where pronamespace = 'public'::regnamespace and prokind = 'f'
      and prorettype not in ('trigger'::regtype, 'event_trigger'::regtype))
)::text as catalogue`

export async function readSchema(pool: pg.Pool): Promise<Schema> {
  const { rows } = await pool.query<{ catalogue: string }>(CATALOGUE)
  const catalogue: Catalogue = JSON.parse(rows[0]?.catalogue ?? '')

  const relations = new Map<string, Relation>()
  const byOid = new Map<string, Relation>()
  for (const { oid, name, kind, exposed, columns } of catalogue.relations) {
    const relation: Relation = {
      name,
      isView: kind === 'v' || kind === 'm',
      columns: new Map(columns.map(column => [column.name, column])),
      primaryKey: [],
      computed: new Set(),
    }
    byOid.set(oid, relation)
    // Two schemas may use the same name, so only the exposed relation may claim it here; the
    // others are found by oid.
    if (exposed) relations.set(name, relation)
  }

  const procedures = new Map<string, Procedure[]>()
  for (const fn of catalogue.functions) {
    const source = byOid.get(fn.argRelation ?? '')
    // A function of one row that gives one result can be read like a column. It is still listed as
    // a procedure below.
    if (source && !fn.returnsSet) source.computed.add(fn.name)
    procedures.set(fn.name, [...(procedures.get(fn.name) ?? []), toProcedure(fn, byOid)])
  }

  const links = toLinks(catalogue, relations)
  const types = new Set(catalogue.types)
  return { version: catalogue.version, relations, links, procedures, types, settings: toSettings(catalogue) }
}

function toSettings({ settings }: Catalogue): Settings {
  const limits = settings.filter(({ name }) => name === 'statement_timeout')
  return {
    preRequest: settings.find(({ role, name }) => role === 'authenticator' && name === 'pgrst.db_pre_request')
      ?.value,
    timeLimits: Object.fromEntries(limits.map(({ role, value }) => [role, value])),
  }
}

function toProcedure(fn: Catalogue['functions'][number], byOid: Map<string, Relation>): Procedure {
  const all = fn.types.map((type, index) => ({
    type,
    name: fn.names?.[index] ?? '',
    mode: fn.modes?.[index] ?? 'i',
  }))
  // An INOUT argument, mode `b`, counts on both sides: it is an input here and an output below.
  const inputs = all.filter(({ mode }) => 'ibv'.includes(mode))
  const outputs = all.filter(({ mode }) => 'obt'.includes(mode))
  const relation = byOid.get(fn.returnRelation)
  // One OUT argument is a value, but a table of one column is still a table.
  const isTable = outputs.length > 1 || outputs.some(({ mode }) => mode === 't')
  // Defaults belong to the last inputs, so with 3 inputs and 1 default only index 2 is optional. A
  // known row type wins over output arguments, because its relation lets the rows be treated like
  // those of a table.
  return {
    name: fn.name,
    args: inputs.map(({ name, type, mode }, index) => ({
      name,
      type,
      optional: index >= fn.inputs - fn.defaults,
      variadic: mode === 'v',
    })),
    returnsSet: fn.returnsSet,
    isVoid: fn.returnType === 'void',
    rows: relation
      ? { relation, columns: relation.columns, declared: false }
      : isTable
        ? {
            columns: new Map(outputs.map(({ name, type }) => [name, { name, type, fallback: null }])),
            declared: true,
          }
        : undefined,
  }
}

/** Foreign keys from both sides, also of views that show the columns of a key. */
function toLinks(catalogue: Catalogue, relations: Map<string, Relation>): Map<Relation, Link[]> {
  const origins = columnOrigins(catalogue.relations)
  /** Every exposed relation that shows these columns of a table, with its own names for them. */
  const showing = (table: string, numbers: number[]) =>
    catalogue.relations.flatMap(({ oid, name, exposed }) => {
      const relation = relations.get(name)
      // The lookup goes by name, so without the `exposed` test a hidden table could pass for a
      // public one of the same name.
      if (!exposed || !relation) return []
      const shown = origins.get(oid)
      const columns = numbers.map(number => shown?.get(`${table}.${number}`))
      // A relation that lacks even one column of a composite key does not count as showing it.
      return columns.every(column => column !== undefined) ? [{ relation, columns: columns as string[] }] : []
    })
  // A unique key on some of the columns is enough: if `a` is unique, so is the pair `a, b`.
  const isUnique = (table: string, columns: number[]) =>
    catalogue.keys.some(key => key.table === table && key.columns.every(column => columns.includes(column)))

  for (const { table, columns } of catalogue.keys.filter(key => key.primary)) {
    for (const shown of showing(table, columns)) shown.relation.primaryKey = shown.columns
  }

  const links = new Map<Relation, Link[]>([...relations.values()].map(relation => [relation, []]))
  for (const key of catalogue.foreignKeys) {
    const toOne = isUnique(key.table, key.columns)
    for (const child of showing(key.table, key.columns)) {
      // Each child is paired with each parent. With one view over the child table and one over the
      // parent, a single foreign key gives 2 × 2 pairs, and each pair adds a link in both
      // directions.
      for (const parent of showing(key.target, key.targetColumns)) {
        const constraint = key.name
        links.get(child.relation)?.push({
          constraint,
          from: child.relation,
          fromColumns: child.columns,
          to: parent.relation,
          toColumns: parent.columns,
          toOne: true,
          holdsKey: true,
        })
        // For a table that refers to itself both links land in the same list, and `holdsKey` tells
        // them apart.
        links.get(parent.relation)?.push({
          constraint,
          from: parent.relation,
          fromColumns: parent.columns,
          to: child.relation,
          toColumns: child.columns,
          toOne,
          holdsKey: false,
        })
      }
    }
  }
  return links
}
