/*
 * Answers requests for tables and procedures: it reads parameters and headers, has a statement
 * built, passes it to `run` and shapes the result into a `Response`. Tables split into reads and
 * writes, while procedures take their arguments from the address or from the body. Refusals are
 * thrown as `RestError`, so the caller has to turn them into responses. The row count in an
 * `Answer` drives the content range, the status and the check for a single row.
 */
import { promisify } from 'node:util'
import { gzip, gzipSync } from 'node:zlib'
import type pg from 'pg'
import type { Caller } from '../platform'
import { parseBody } from './body'
import { type Call, call, chooseProcedure } from './call'
import { malformed, RestError } from './errors'
import { type Preferences, preferencesOf, wantsOne } from './preferences'
import { parseNames, parseRows, RESERVED, type Rows } from './query'
import { Reader, sourceOf } from './read'
import { type Answer, run } from './run'
import type { Procedure, Relation, Schema } from './schema'
import { Statement, tableName } from './statement'
import { insert, remove, update } from './write'

export interface Request {
  method: string
  /** Below the protocol's own address, such as `/rpc/greet`. */
  path: string
  /** Of the table or procedure. */
  name: string
  parameters: URLSearchParams
  headers: Headers
  text: string
  caller: Caller
  pool: pg.Pool
}

export interface Answered {
  response: Response
  isRead: boolean
  /** Of the schema that the database had while it answered. */
  schemaVersion?: string
}

/* Tables --------------------------------------------------------------------------------------------------- */

export async function answerTable(schema: Schema, request: Request): Promise<Answered> {
  const relation = schema.relations.get(request.name)
  if (!relation) {
    throw new RestError(
      404,
      'PGRST205',
      `Could not find the table 'public.${request.name}' in the schema cache`,
    )
  }
  const isRead = request.method === 'GET' || request.method === 'HEAD'
  return isRead ? readTable(schema, relation, request) : writeTable(schema, relation, request)
}

async function readTable(schema: Schema, relation: Relation, request: Request): Promise<Answered> {
  const { counted } = preferencesOf(request.headers)
  const rows = withRange(parseRows(request.parameters), request.headers)
  const statement = new Statement()
  const reader = new Reader(schema, statement)
  const source = sourceOf(relation, statement.alias())
  const from = `${tableName(relation.name)} ${source.alias}`
  const selected = reader.select(rows, source, from)
  // The count stands beside the page in one statement, so both see the same state of the data.
  // Without a wish for it the total is null and shows as `*`.
  const total = counted ? `(${reader.count(rows, source, from)})::text` : 'null'
  // HEAD needs no JSON, but the rows are still counted for its content range.
  const body = request.method === 'HEAD' ? 'null' : `coalesce(json_agg(r), '[]')::text`
  statement.text = `select ${body}, count(*)::text, ${total} from (${selected}) r`

  const answer = await run(schema, request, statement, { readOnly: true })
  return { response: await page(request, rows, answer), isRead: true, schemaVersion: answer.schemaVersion }
}

async function writeTable(schema: Schema, relation: Relation, request: Request): Promise<Answered> {
  const wishes = preferencesOf(request.headers)
  const one = wantsOne(request.headers)
  const write = { schema, relation, rows: parseRows(request.parameters), returning: wishes.returning }
  const statement = change(request, write, wishes)
  // No statement means nothing to change, so the database isn't asked. The answer is that of zero
  // rows, and a request for exactly one row is still refused in `bodyFor`.
  if (!statement) {
    return {
      response: await written(request, wishes, { body: '[]', rows: 0, total: 0, schemaVersion: '' }),
      isRead: false,
    }
  }
  const answer = await run(schema, request, statement, {
    readOnly: false,
    accept: one && wishes.returning ? checkOne : undefined,
  })
  return {
    response: await written(request, wishes, answer),
    isRead: false,
    schemaVersion: answer.schemaVersion,
  }
}

function change(request: Request, write: Parameters<typeof remove>[0], wishes: Preferences) {
  const { method, parameters, text } = request
  if (method === 'DELETE') return remove(write)
  if (method === 'PATCH') return update(write, parseBody(text))
  if (method !== 'POST') throw new RestError(405, 'PGRST117', `Unsupported HTTP method: ${method}`)
  // `on_conflict` matters only beside a wished resolution; without one, `conflict` is falsy and
  // the named columns are ignored.
  const keys = parameters.get('on_conflict')
  return insert(write, {
    body: parseBody(text),
    columns: parameters.get('columns'),
    missingAsDefault: wishes.missingAsDefault,
    conflict: wishes.resolution && { resolution: wishes.resolution, columns: keys ? parseNames(keys) : [] },
  })
}

async function written(request: Request, wishes: Preferences, answer: Answer): Promise<Response> {
  const created = request.method === 'POST'
  const headers = { 'content-range': `*/${wishes.counted ? (answer.total ?? answer.rows) : '*'}` }
  if (!wishes.returning) return new Response(null, { status: created ? 201 : 204, headers })
  return json(request, bodyFor(request, answer), created ? 201 : 200, headers)
}

/* Procedures ----------------------------------------------------------------------------------------------- */

export async function answerCall(schema: Schema, request: Request): Promise<Answered> {
  const { method, name, text } = request
  const isRead = method === 'GET' || method === 'HEAD'
  if (!isRead && method !== 'POST') {
    throw new RestError(405, 'PGRST101', 'Only GET, HEAD and POST reach a procedure')
  }
  const { wanted, rest } = isRead
    ? fromAddress(schema, request)
    : fromBody(schema, name, text, request.parameters)
  const { counted } = preferencesOf(request.headers)
  const rows = withRange(parseRows(rest), request.headers)
  const answer = await run(schema, request, call(schema, wanted, rows, counted), {
    readOnly: isRead,
    accept: !isRead && wanted.procedure.returnsSet && wantsOne(request.headers) ? checkOne : undefined,
  })
  return {
    response: await called(request, wanted.procedure, rows, answer),
    isRead,
    schemaVersion: answer.schemaVersion,
  }
}

async function called(request: Request, procedure: Procedure, rows: Rows, answer: Answer): Promise<Response> {
  if (procedure.isVoid) return new Response(null, { status: 204 })
  // A set is paged like a table. A single value goes out as it is, with no brackets to remove and
  // no content range.
  return procedure.returnsSet ? page(request, rows, answer) : json(request, answer.body, 200)
}

function fromBody(schema: Schema, name: string, text: string, rest: URLSearchParams) {
  const { rows, isArray } = parseBody(text)
  if (isArray) throw new RestError(400, 'PGRST102', 'Arguments must be one JSON object')
  const given = Object.keys(rows[0] ?? {})
  // The body is parsed only to learn the argument names. The original text is passed on, so a
  // number such as 12345678901234567890 keeps the digits that `JSON.parse` would round.
  const wanted: Call = { procedure: chooseProcedure(schema, name, given), args: text || '{}', given }
  return { wanted, rest }
}

/** In an address, arguments stand among filters; a name that the procedure knows is an argument. */
function fromAddress(schema: Schema, { name, parameters }: Request) {
  // Gathers the argument names of all procedures with this name, since the choice among them needs
  // the given names first.
  const known = new Set((schema.procedures.get(name) ?? []).flatMap(({ args }) => args.map(arg => arg.name)))
  const isFilter = /^(not\.)?[a-z]+(\(\w+\))?\./
  // Without a prototype, a parameter called `__proto__` is stored like any other, and `arg in
  // given` finds no inherited names.
  const given: Record<string, unknown> = Object.create(null)
  const rest = new URLSearchParams()
  for (const [key, value] of parameters) {
    // A known name is an argument even if its value looks like a filter, as `eq.5` does. An
    // unknown one with a plain value also counts as an argument, so that `chooseProcedure` can
    // refuse it instead of it being ignored.
    if (known.has(key)) given[key] = value
    else if (RESERVED.has(key) || key.includes('.') || /^(or|and)$/.test(key) || isFilter.test(value)) {
      rest.append(key, value)
    } else given[key] = value
  }
  const procedure = chooseProcedure(schema, name, Object.keys(given))
  for (const { name: arg, type } of procedure.args) {
    // Without parsing, `{"a":1}` would be encoded twice and arrive as a JSON string instead of an
    // object.
    if (/^jsonb?$/.test(type) && arg in given) given[arg] = parseArgument(String(given[arg]))
  }
  return { wanted: { procedure, args: JSON.stringify(given), given: Object.keys(given) }, rest }
}

function parseArgument(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw malformed('argument', text)
  }
}

/* Answers -------------------------------------------------------------------------------------------------- */

function withRange(rows: Rows, headers: Headers): Rows {
  // Fifteen digits stay exact as a JavaScript number. A header of another form is ignored, not
  // refused.
  const range = headers.get('range')?.match(/^(?:items=)?(\d{1,15})-(\d{1,15})?$/)
  if (!range || rows.limit !== undefined || rows.offset !== undefined) return rows
  const start = Number(range[1])
  // Both ends are included: `10-19` gives offset 10 and limit 10, and `10-` leaves the limit open.
  // `5-3` gives -1 and is refused.
  const limit = range[2] === undefined ? undefined : Number(range[2]) - start + 1
  if (limit !== undefined && limit < 0) throw unsatisfiable(`The range ends before it starts.`)
  return { ...rows, offset: start, limit }
}

const unsatisfiable = (details: string) =>
  new RestError(416, 'PGRST103', 'Requested range not satisfiable', details)

async function page(request: Request, { offset = 0 }: Rows, answer: Answer): Promise<Response> {
  const { rows, total } = answer
  // An offset equal to the total is allowed and gives an empty page. Without a total nothing can
  // be compared, so any offset passes.
  if (total !== null && offset > total) {
    throw unsatisfiable(`An offset of ${offset} was requested, but there are only ${total} rows.`)
  }
  // Offset 20 with 10 rows of 45 gives `20-29/45` and status 206, because the page holds fewer
  // rows than the total.
  const range = rows > 0 ? `${offset}-${offset + rows - 1}` : '*'
  const isPart = total !== null && rows < total
  return json(request, bodyFor(request, answer), isPart ? 206 : 200, {
    'content-range': `${range}/${total ?? '*'}`,
  })
}

function bodyFor(request: Request, answer: Answer): string | null {
  if (request.method === 'HEAD' || !wantsOne(request.headers)) return answer.body
  checkOne(answer)
  // The array's brackets are all that stands around its only row.
  return answer.body?.trim().slice(1, -1) ?? null
}

function checkOne({ rows }: Answer) {
  // For a table read, `rows` is counted after the page is cut, so `limit=1` lets a larger result
  // pass.
  if (rows === 1) return
  throw new RestError(
    406,
    'PGRST116',
    'Cannot coerce the result to a single JSON object',
    `The result contains ${rows} rows`,
  )
}

const compressBeside = promisify(gzip)
/** Up to here, handing it to another thread takes longer than the work. */
const QUICKLY_COMPRESSED = 100_000
/** Shorter answers travel in one packet anyway. */
const WORTH_COMPRESSING = 1400

async function json(
  request: Request,
  body: string | null,
  status: number,
  more: Record<string, string> = {},
): Promise<Response> {
  // `vary` is sent with uncompressed answers too, so a cache won't give a gzip body to a client
  // that didn't accept one.
  const headers = { ...more, 'content-type': 'application/json; charset=utf-8', vary: 'Accept-Encoding' }
  const isAccepted = request.headers.get('accept-encoding')?.includes('gzip')
  if (!body || body.length < WORTH_COMPRESSING || !isAccepted) return new Response(body, { status, headers })
  // From 1,400 up to 99,999 characters the work is done at once and blocks this thread; from
  // 100,000 on it runs beside it, so other requests go on meanwhile.
  const compressed =
    body.length < QUICKLY_COMPRESSED ? gzipSync(body, { level: 4 }) : await compressBeside(body, { level: 4 })
  return new Response(compressed, { status, headers: { ...headers, 'content-encoding': 'gzip' } })
}
