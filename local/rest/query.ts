/*
 * Parses the query parameters of a request into a tree of `Rows`, in which embedded relations are
 * `Rows` of their own. `parseRows` reads `select` first and so builds the tree; the other
 * parameters are then hung on the node that their key leads to. The small grammars share one
 * pattern: a `Scanner` moves over the text, and functions take from it what they recognise. Names
 * are not checked against tables here.
 */
import { malformed } from './errors'
import { Scanner } from './scanner'

/** What a request asks for, read from its address. Knows nothing of the database yet. */

export interface ColumnPath {
  name: string
  /** Steps into a JSON value; the last one may ask for text. */
  steps: { key: string; asText: boolean }[]
}

export type Selected =
  | { kind: 'all' }
  | { kind: 'field'; column: ColumnPath; alias?: string; cast?: string; isCount: boolean }
  | { kind: 'embed'; embed: Embed }

/**
 * Being `Rows` itself, an embed carries its own filters, order and limit, and can hold further
 * embeds to a bounded depth.
 */
export interface Embed extends Rows {
  target: string
  hint?: string
  alias?: string
  inner: boolean
  spread: boolean
}

export interface Rows {
  select: Selected[]
  filters: Filter[]
  order: Order[]
  limit?: number
  offset?: number
}

export type Filter =
  | { kind: 'group'; any: boolean; negated: boolean; parts: Filter[] }
  | {
      kind: 'compare'
      column: ColumnPath
      operator: string
      list?: 'any' | 'all'
      negated: boolean
      value: string
    }

export interface Order {
  column: ColumnPath
  /** Sorts by a column of this embedded row. */
  embed?: string
  descending: boolean
  nulls?: 'first' | 'last'
}

/** Regular expressions are missing on purpose: anybody can write one that keeps a processor busy for ever. */
const OPERATOR =
  /(?:eq|neq|gte|gt|lte|lt|like|ilike|in|isdistinct|is|cs|cd|ov|sl|sr|nxr|nxl|adj|fts|plfts|phfts|wfts)(?=[.(])/y

export const embedsOf = (rows: Rows): Embed[] =>
  rows.select.flatMap(item => (item.kind === 'embed' ? [item.embed] : []))

/** Parameters that are not filters. */
export const RESERVED = new Set(['select', 'order', 'limit', 'offset', 'columns', 'on_conflict'])

/**
 * `select` is parsed before the loop because keys like `comments.limit` need the embed to exist
 * already. The order of the parameters in the address therefore doesn't matter.
 */
export function parseRows(parameters: URLSearchParams): Rows {
  const rows: Rows = { select: parseSelect(parameters.get('select') ?? '*'), filters: [], order: [] }
  for (const [key, value] of parameters) {
    if (key === 'select' || key === 'columns' || key === 'on_conflict') continue
    apply(rows, key, value)
  }
  return rows
}

/**
 * The key is a path whose last part says what is meant. `comments.limit` sets the limit of the
 * embed `comments`, `id` filters the outer rows, and `comments.not.or` is a negated group on
 * `comments`.
 */
function apply(root: Rows, key: string, value: string) {
  const scanner = new Scanner(key, 'filter')
  const path = [parseColumn(scanner)]
  while (scanner.take('.')) path.push(parseColumn(scanner))
  scanner.end()

  const last = path.pop() as ColumnPath
  const isGroup = last.name === 'or' || last.name === 'and'
  const negated = isGroup && path.at(-1)?.name === 'not'
  // `not` belongs to the group and is no embed, so it must leave the path before the walk below.
  if (negated) path.pop()

  const rows = path.reduce<Rows>((at, { name }) => {
    // An embed with an alias is found by that alias only, not by its target.
    const embed = embedsOf(at).find(candidate => (candidate.alias ?? candidate.target) === name)
    if (!embed) throw notEmbedded(name)
    return embed
  }, root)

  // A repeated order, limit or offset replaces the one before it, whereas filters add up.
  if (last.name === 'order') rows.order = parseOrder(value)
  else if (last.name === 'limit') rows.limit = parseCount(value)
  else if (last.name === 'offset') rows.offset = parseCount(value)
  else if (isGroup) rows.filters.push(parseGroup(value, last.name === 'or', negated))
  else rows.filters.push(parseCompare(last, value))
}

const notEmbedded = (name: string) => {
  const error = malformed('filter', name)
  // Keeps the status 400 of `malformed` and replaces what the client reads.
  return Object.assign(error, {
    code: 'PGRST108',
    message: `'${name}' is not an embedded resource in this request`,
    hint: `Verify that '${name}' is included in the 'select' query parameter.`,
  })
}

function parseCount(text: string): number {
  // Fifteen digits stay below 2^53, so `Number` is exact. An empty text and a sign are refused.
  if (!/^\d{1,15}$/.test(text)) throw malformed('limit or offset', text)
  return Number(text)
}

function parseColumn(scanner: Scanner): ColumnPath {
  const column: ColumnPath = { name: scanner.name(), steps: [] }
  while (scanner.comesNext('->')) {
    // `->>` has to be tried first, since `->` is the beginning of it.
    const asText = scanner.take('->>')
    if (!asText) scanner.expect('->')
    // An unquoted key may contain hyphens, but not one that starts the next arrow.
    // `meta->deep->>1` gives the steps `deep` and `1`, the last as text. A key with other
    // punctuation needs quotes.
    const key = scanner.comesNext('"') ? scanner.quoted() : scanner.match(/-?(?:[^\s,.:(){}"<>-]|-(?!>))+/y)
    column.steps.push({ key: key ?? scanner.fail(), asText })
  }
  return column
}

/* What to return ------------------------------------------------------------------------------------------- */

function parseSelect(text: string): Selected[] {
  const scanner = new Scanner(text, 'select parameter')
  const items = selectList(scanner, 0)
  scanner.end()
  return items
}

function selectList(scanner: Scanner, depth: number): Selected[] {
  // Bounds the recursion, so that a long row of opening brackets can't exhaust the stack.
  if (depth > 12) scanner.fail()
  const items: Selected[] = []
  // An empty list is allowed: `likes()` embeds a relation without returning columns of it.
  if (scanner.done || scanner.comesNext(')')) return items
  do items.push(selectItem(scanner, depth))
  while (scanner.take(','))
  return items
}

function selectItem(scanner: Scanner, depth: number): Selected {
  scanner.match(/\s+/y)
  if (scanner.take('*')) return { kind: 'all' }
  const spread = scanner.take('...')
  let column = parseColumn(scanner)
  let alias: string | undefined
  // One colon marks an alias, two a cast. In `number:id::text` the first name is the alias, `id`
  // the column and `text` the cast; without the look ahead, `id::text` would be read as an alias.
  if (!scanner.comesNext('::') && scanner.take(':')) {
    alias = column.name
    column = parseColumn(scanner)
  }

  const hints: string[] = []
  // Hints may come in any order. `people!posts_author_id_fkey!inner(name)` sets `inner` and keeps
  // the key as the hint; `left` says nothing new and is dropped.
  while (scanner.take('!')) hints.push(scanner.name())
  // Hints and the spread dots make sense only for an embed, so after them the bracket is required.
  if (hints.length > 0 || spread || scanner.comesNext('(')) {
    scanner.expect('(')
    const select = selectList(scanner, depth + 1)
    scanner.expect(')')
    const embed: Embed = {
      target: column.name,
      hint: hints.find(hint => hint !== 'inner' && hint !== 'left'),
      alias,
      inner: hints.includes('inner'),
      spread,
      ...{ select, filters: [], order: [] },
    }
    return { kind: 'embed', embed }
  }

  const isCount = scanner.take('.count()')
  // A cast is limited to word characters and spaces with `[]` at the end, which covers names such
  // as `double precision` but no quotes or round brackets.
  const cast = scanner.take('::') ? scanner.match(/[a-z_][\w ]*(?:\[\])?/iy)?.trim() : undefined
  return { kind: 'field', column, alias, cast, isCount }
}

/** Column names as in `"a",b`. */
export function parseNames(text: string): string[] {
  const scanner = new Scanner(text, 'columns')
  const names = [scanner.name()]
  while (scanner.take(',')) names.push(scanner.name())
  scanner.end()
  return names
}

/* Which rows ----------------------------------------------------------------------------------------------- */

function parseCompare(column: ColumnPath, text: string): Filter {
  const scanner = new Scanner(text, 'filter')
  // Outside a group the rest of the text is the value, commas, brackets and line breaks included.
  // An empty value is allowed.
  return compare(scanner, column, () => scanner.match(/.+/sy) ?? '')
}

/**
 * Shared by single filters and groups, which differ in where a value ends; `readValue` decides
 * that. It is called last, when the scanner stands right behind the operator's dot.
 */
function compare(scanner: Scanner, column: ColumnPath, readValue: (operator: string) => string): Filter {
  const negated = scanner.take('not.')
  // The pattern demands a dot or bracket behind the operator, so `gte` can't be read as `gt`, nor
  // `isdistinct` as `is`.
  let operator = scanner.match(OPERATOR) ?? scanner.fail()
  let list: 'any' | 'all' | undefined
  if (operator.endsWith('fts')) {
    // The language stays with the operator: `fts(english)`.
    operator += scanner.match(/\(\w+\)/y) ?? ''
  } else if (scanner.take('(any)')) list = 'any'
  else if (scanner.take('(all)')) list = 'all'
  scanner.expect('.')
  return { kind: 'compare', column, operator, list, negated, value: readValue(operator) }
}

function parseGroup(text: string, any: boolean, negated: boolean): Filter {
  const scanner = new Scanner(text, 'logic tree')
  const parts = groupParts(scanner, 0)
  scanner.end()
  return { kind: 'group', any, negated, parts }
}

/**
 * Reads a bracketed list and calls itself for groups within it. `(id.eq.1,not.and(id.gt.1))` gives
 * a comparison and a negated group with one part.
 */
function groupParts(scanner: Scanner, depth: number): Filter[] {
  if (depth > 12) scanner.fail()
  const parts: Filter[] = []
  scanner.expect('(')
  do {
    scanner.match(/\s+/y)
    // The bracket must follow directly, so a column whose name begins with `or` or `and` is still
    // read as a column.
    const group = scanner.match(/(?:not\.)?(?:or|and)(?=\()/y)
    if (group) {
      const parsed = groupParts(scanner, depth + 1)
      parts.push({
        kind: 'group',
        any: group.endsWith('or'),
        negated: group.startsWith('not'),
        parts: parsed,
      })
    } else {
      const column = parseColumn(scanner)
      scanner.expect('.')
      parts.push(compare(scanner, column, () => groupValue(scanner)))
    }
    scanner.match(/\s+/y)
  } while (scanner.take(','))
  scanner.expect(')')
  return parts
}

/** Inside a group a value ends at a comma or bracket, unless quotes or brackets of its own hold it together. */
function groupValue(scanner: Scanner): string {
  // Quotes count only when they enclose the whole value: `"a,b"` becomes `a,b`. Lists and arrays
  // are matched next and keep their brackets, as `(2,9)` and `{"b, c"}` are taken apart later.
  // What remains ends at the next comma or bracket.
  const quoted = scanner.match(/"(?:\\.|[^"\\])*"(?=\s*[,)])/sy)
  if (quoted) return quoted.slice(1, -1).replace(/\\(.)/gs, '$1')
  return (
    scanner.match(/\((?:"(?:\\.|[^"\\])*"|[^")])*\)/sy) ??
    scanner.match(/\{(?:"(?:\\.|[^"\\])*"|[^"}])*\}/sy) ??
    scanner.match(/[^,)]+/y) ??
    ''
  )
}

/** The members of `(a,"b,c")`. */
export function parseList(text: string): string[] {
  const scanner = new Scanner(text, 'list')
  scanner.expect('(')
  const members: string[] = []
  if (scanner.take(')')) return members
  do {
    // Quotes stay on until all members are read, so that a comma inside them doesn't split. An
    // empty place gives an empty text: `(a,,b)` has three members, while `()` has none.
    members.push(scanner.match(/"(?:\\.|[^"\\])*"(?=[,)])/sy) ?? scanner.match(/[^,)]+/y) ?? '')
  } while (scanner.take(','))
  scanner.expect(')')
  scanner.end()
  return members.map(member =>
    /^".*"$/s.test(member) ? member.slice(1, -1).replace(/\\(.)/gs, '$1') : member,
  )
}

/* In which order ------------------------------------------------------------------------------------------- */

function parseOrder(text: string): Order[] {
  const scanner = new Scanner(text, 'order')
  const order: Order[] = []
  do {
    let column = parseColumn(scanner)
    let embed: string | undefined
    // `author(name)` sorts by the column `name` of the embed `author`, so the first name read
    // turns out to be the embed.
    if (scanner.take('(')) {
      embed = column.name
      column = parseColumn(scanner)
      scanner.expect(')')
    }
    // The direction must stand before the place of nulls, as in `id.desc.nullslast`. Without a
    // direction the order is ascending.
    const direction = scanner.match(/\.(?:asc|desc)(?![\w])/y)
    const nulls = scanner.match(/\.nulls(?:first|last)/y)
    order.push({
      column,
      embed,
      descending: direction === '.desc',
      nulls: nulls ? (nulls.endsWith('first') ? 'first' : 'last') : undefined,
    })
  } while (scanner.take(','))
  scanner.end()
  return order
}
