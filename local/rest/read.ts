/*
 * Turns the parsed parts of a request into the text of a `select`. `select` is the root: it
 * gathers outputs, conditions, order and page, and runs again through `embedded` for nested rows,
 * so each level follows the same rules. All levels share one `Statement`, which hands out aliases
 * and takes the bound values; the text returned here is of use only together with that statement.
 * Column names and casts from the request are checked before they enter the text, and a failed
 * check throws a `RestError`.
 */
import { malformed, RestError } from './errors'
import { findJoin, isToOne, type Join, targetOf } from './links'
import { type ColumnPath, type Embed, embedsOf, type Filter, type Order, parseList, type Rows } from './query'
import type { Column, Relation, Schema } from './schema'
import { arrayText, quote, type Statement, tableName } from './statement'

/** The hosted service cuts every answer here. */
export const MAX_ROWS = 1000

/** Rows that a part of the statement reads, under the name they have in it. */
export interface Source {
  alias: string
  /** As errors name it. */
  name: string
  columns: Map<string, Column>
  /**
   * Names that can be read like columns but are left out when all columns are asked for.
   */
  computed: Set<string>
  /** Where its foreign keys are; absent for rows that are no table's. */
  relation?: Relation
  /** Collects the columns that are read, for sources that must be told what to provide. */
  used?: Set<string>
}

/**
 * One item of a select list. The name stays unquoted until `select` writes it, because a spread
 * embed passes its names up to the parent's list.
 */
interface Output {
  name: string
  sql: string
}

export const sourceOf = (relation: Relation, alias: string): Source => ({
  alias,
  name: relation.name,
  columns: relation.columns,
  computed: relation.computed,
  relation,
})

/** Writes the reading parts of a statement. */
export class Reader {
  constructor(
    private readonly schema: Schema,
    private readonly statement: Statement,
    /** For writes: their rows stay locked until the answer is complete, so it may not multiply. */
    private readonly onlyOneEach = false,
  ) {}

  /** `select … from …` with everything that `rows` asks for. */
  select(rows: Rows, source: Source, from: string, joined: string[] = []): string {
    const outputs = this.outputs(rows, source)
    // `count(*)` without grouping gives a single row. Postgres would refuse to order it by a plain
    // column, and an offset of 1 would skip the count itself, so order and page are dropped.
    const isCounting = rows.select.some(item => item.kind === 'field' && this.isCount(item, source))
    return [
      `select ${outputs.map(({ name, sql }) => `${sql} as ${quote(name)}`).join(', ')}`,
      `from ${from}`,
      this.where([...joined, ...this.conditions(rows, source)]),
      isCounting ? '' : this.orderBy(rows, source),
      isCounting ? '' : this.page(rows),
    ].join(' ')
  }

  /** Counts what `select` would give without its page. */
  count(rows: Rows, source: Source, from: string): string {
    // Uses the same `conditions` as `select`, so a total follows the same filters and inner embeds
    // as the rows.
    return `select count(*) from ${from} ${this.where(this.conditions(rows, source))}`
  }

  where(conditions: string[]): string {
    return conditions.length > 0 ? `where ${conditions.join(' and ')}` : ''
  }

  /**
   * An inner embed becomes an `exists` condition and not a join, so a parent with three matching
   * children still comes out once.
   */
  conditions(rows: Rows, source: Source): string[] {
    const inner = embedsOf(rows).filter(embed => embed.inner)
    return [
      ...rows.filters.map(filter => this.filter(filter, rows, source)),
      ...inner.map(embed => this.exists(embed, source)),
    ]
  }

  private page({ limit, offset }: Rows): string {
    // Written out, not bound: the plan that the database keeps then knows how few rows are wanted.
    const size = Math.min(limit ?? MAX_ROWS, MAX_ROWS)
    return `limit ${size}${offset ? ` offset ${this.statement.bind(String(offset))}` : ''}`
  }

  /* Columns ------------------------------------------------------------------------------------------------ */

  column(name: string, source: Source): string {
    if (!source.columns.has(name) && !source.computed.has(name)) {
      throw new RestError(400, '42703', `column ${source.name}.${name} does not exist`)
    }
    // Outputs, filters, sort keys and join conditions reach their source's columns through this
    // method, so `used` misses none. The name is added only after the check above.
    source.used?.add(name)
    return `${source.alias}.${quote(name)}`
  }

  /**
   * With a jsonb column, `meta->items->>0` becomes `meta -> 'items'::text ->> 0::int`, with both
   * keys bound.
   */
  private path({ name, steps }: ColumnPath, source: Source): string {
    const column = this.column(name, source)
    if (steps.length === 0) return column
    const type = source.columns.get(name)?.type
    // Converting lets arrays and composite values be walked like JSON. Computed columns have no
    // entry in `columns`, so they are converted as well, which leaves a value that is already
    // jsonb as it was.
    const value = type === 'json' || type === 'jsonb' ? column : `to_jsonb(${column})`
    const walked = steps.map(({ key, asText }) => {
      // Nine digits always fit an `int`; a longer number is passed as a text key instead of
      // overflowing.
      const isIndex = /^-?\d{1,9}$/.test(key)
      return `${asText ? '->>' : '->'} ${this.statement.bind(key)}::${isIndex ? 'int' : 'text'}`
    })
    return `(${value} ${walked.join(' ')})`
  }

  private isCount(item: { column: ColumnPath; isCount: boolean }, source: Source): boolean {
    // `count` alone counts rows, unless the relation has such a column.
    return item.isCount || (item.column.name === 'count' && !source.columns.has('count'))
  }

  private outputs(rows: Rows, source: Source): Output[] {
    return rows.select.flatMap(item => {
      if (item.kind === 'all') return this.everyColumn(source)
      if (item.kind === 'embed') return this.embedded(item.embed, source)
      const { column, alias, cast } = item
      if (this.isCount(item, source)) return [{ name: alias ?? 'count', sql: 'count(*)' }]
      // The cast goes into the text as it came, neither quoted nor bound, so only types known to
      // the schema may pass. `Text[]` is looked up as `text`.
      if (cast && !this.schema.types.has(cast.toLowerCase().replace(/\[\]$/, ''))) {
        throw new RestError(400, '42704', `type "${cast}" does not exist`)
      }
      const sql = this.path(column, source)
      // An array index makes a poor name, so the last key that is no number is taken:
      // `meta->items->0` is answered as `items`, and `meta->0` as `meta`.
      const lastKey = column.steps.findLast(({ key }) => !/^-?\d+$/.test(key))?.key
      return [{ name: alias ?? lastKey ?? column.name, sql: cast ? `${sql}::${cast}` : sql }]
    })
  }

  private everyColumn(source: Source): Output[] {
    return [...source.columns.keys()].map(name => ({ name, sql: this.column(name, source) }))
  }

  /* Embedded rows ------------------------------------------------------------------------------------------ */

  private join(embed: Embed, source: Source) {
    if (!source.relation) {
      throw new RestError(
        400,
        'PGRST200',
        `Could not find a relationship between '${source.name}' and '${embed.target}' in the schema cache`,
      )
    }
    const join = findJoin(this.schema, source.relation, embed)
    if (this.onlyOneEach && !isToOne(join)) {
      throw malformed('select parameter: a change answers no lists of embedded rows', embed.target)
    }
    // Each call asks for another alias, so one embed can serve an output, a filter and a sort key
    // of the same statement.
    const target = sourceOf(targetOf(join), this.statement.alias())
    return {
      join,
      target,
      from: `${tableName(target.name)} ${target.alias}`,
      on: this.on(join, source, target),
    }
  }

  private on(join: Join, source: Source, target: Source): string[] {
    const pairs = (left: Source, lefts: string[], right: string, rights: string[]) =>
      lefts.map((column, index) => `${right}.${quote(rights[index] ?? '')} = ${this.column(column, left)}`)
    if (join.kind === 'direct') {
      return pairs(source, join.link.fromColumns, target.alias, join.link.toColumns)
    }
    const { near, far } = join
    const between = this.statement.alias()
    const conditions = [
      ...pairs(source, near.fromColumns, between, near.toColumns),
      ...pairs(target, far.toColumns, between, far.fromColumns),
    ]
    // The table between is only probed, never joined. Two of its rows that link the same pair
    // therefore don't repeat the target row.
    return [`exists (select from ${tableName(near.to.name)} ${between} where ${conditions.join(' and ')})`]
  }

  private embedded(embed: Embed, source: Source): Output[] {
    // Selecting nothing adds no output, yet an inner embed still restricts its parent through
    // `conditions`.
    if (embed.select.length === 0) return []
    const { join, target, from, on } = this.join(embed, source)
    const name = embed.alias ?? embed.target
    if (embed.spread) {
      if (!isToOne(join)) {
        throw new RestError(
          400,
          'PGRST119',
          'A spread operation on the embedded resource is not possible',
          `'${source.name}' and '${target.name}' do not form a many-to-one or one-to-one relationship`,
        )
      }
      const where = this.where([...on, ...this.conditions(embed, target)])
      // Each output becomes a subquery of its own. They can share the text of `from` and `where`
      // because the alias is visible only inside each one. Without a matching row the value is
      // null.
      return this.outputs(embed, target).map(output => ({
        name: output.name,
        sql: `(select ${output.sql} from ${from} ${where} limit 1)`,
      }))
    }
    const row = this.statement.alias()
    const rows = this.select(isToOne(join) ? { ...embed, limit: 1 } : embed, target, from, on)
    // Without a match, a to-one embed answers null because its subquery has no row. `json_agg`
    // over no rows is null as well, hence the `coalesce` to an empty list.
    const json = isToOne(join) ? `row_to_json(${row})` : `coalesce(json_agg(${row}), '[]')`
    return [{ name, sql: `(select ${json} from (${rows}) ${row})` }]
  }

  private exists(embed: Embed, source: Source): string {
    const { target, from, on } = this.join(embed, source)
    // The embed's own inner embeds are part of its conditions, so the demand for a match reaches
    // down through nested levels.
    return `exists (select from ${from} ${this.where([...on, ...this.conditions(embed, target)])})`
  }

  /* Filters ------------------------------------------------------------------------------------------------ */

  private filter(filter: Filter, rows: Rows, source: Source): string {
    const not = filter.negated ? 'not ' : ''
    if (filter.kind === 'group') {
      const parts = filter.parts.map(part => this.filter(part, rows, source))
      // Every part brings its own parentheses, and the group adds a pair, so `not` covers the
      // whole group and `or` can't mix with an `and` outside.
      return `${not}(${parts.join(filter.any ? ' or ' : ' and ')})`
    }
    const embed = embedsOf(rows).find(({ alias, target }) => (alias ?? target) === filter.column.name)
    // `is.null` on an embed's name asks for parents without such rows and becomes `not exists`;
    // the negated form becomes `exists`. This comes before the column lookup, so an embed wins
    // over a column of the same name.
    if (embed && filter.operator === 'is' && filter.value.toLowerCase() === 'null') {
      return `${filter.negated ? '' : 'not '}${this.exists(embed, source)}`
    }
    return `${not}(${this.compare(filter, this.path(filter.column, source))})`
  }

  private compare({ operator, list, value }: Filter & { kind: 'compare' }, column: string): string {
    const bind = (text: string) => this.statement.bind(text)
    if (operator === 'is') return `${column} is ${constant(value)}`
    // The whole list is bound as one array, so the statement's text doesn't depend on how many
    // values were given.
    if (operator === 'in') return `${column} = any (${bind(arrayText(parseList(value)))})`
    if (operator === 'isdistinct') return `${column} is distinct from ${bind(value)}`
    // `phfts(english)` yields `ph` and `english`, which gives `phraseto_tsquery` with the language
    // bound as its first argument.
    const search = operator.match(/^(pl|ph|w)?fts(?:\((\w+)\))?$/)
    if (search) {
      const language = search[2] ? `${bind(search[2])}::regconfig, ` : ''
      return `${column} @@ ${TEXT_QUERIES[search[1] ?? '']}(${language}${bind(value)})`
    }
    const sql = OPERATORS[operator]
    // `*` stands for `%` in patterns only: `ilike.*ann*` searches for `%ann%`, while `eq.a*` keeps
    // its star.
    const wanted = operator.endsWith('like') ? value.replaceAll('*', '%') : value
    return `${column} ${sql} ${list ? `${list} (${bind(wanted)})` : bind(wanted)}`
  }

  /* Order -------------------------------------------------------------------------------------------------- */

  private orderBy(rows: Rows, source: Source): string {
    if (rows.order.length === 0) return ''
    const terms = rows.order.map(order => {
      const direction = order.descending ? ' desc' : ''
      const nulls = order.nulls ? ` nulls ${order.nulls}` : ''
      return `${this.sortKey(order, rows, source)}${direction}${nulls}`
    })
    return `order by ${terms.join(', ')}`
  }

  private sortKey({ embed: name, column }: Order, rows: Rows, source: Source): string {
    if (!name) return this.path(column, source)
    const embed = embedsOf(rows).find(({ alias, target }) => (alias ?? target) === name)
    if (!embed) {
      throw new RestError(400, 'PGRST108', `'${name}' is not an embedded resource in this request`)
    }
    const { join, target, from, on } = this.join(embed, source)
    if (!isToOne(join)) {
      throw new RestError(400, 'PGRST118', `A related order on '${name}' is not possible`)
    }
    // The embed's own filters count here too, so a parent whose embedded row is filtered out sorts
    // as null.
    const where = this.where([...on, ...this.conditions(embed, target)])
    return `(select ${this.path(column, target)} from ${from} ${where} limit 1)`
  }
}

function constant(value: string): string {
  // `NOT_NULL` becomes `not null`. What is returned is one of the listed words, which matters
  // because `is` takes a keyword that can't be bound.
  const known = value.toLowerCase().replace('_', ' ')
  if (['null', 'not null', 'true', 'false', 'unknown'].includes(known)) return known
  throw new RestError(400, 'PGRST100', `"failed to parse filter (is.${value.slice(0, 200)})"`)
}

const TEXT_QUERIES: Record<string, string> = {
  '': 'to_tsquery',
  pl: 'plainto_tsquery',
  ph: 'phraseto_tsquery',
  w: 'websearch_to_tsquery',
}

const OPERATORS: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  like: 'like',
  ilike: 'ilike',
  cs: '@>',
  cd: '<@',
  ov: '&&',
  sl: '<<',
  sr: '>>',
  nxr: '&<',
  nxl: '&>',
  adj: '-|-',
}
