/*
 * Turns HTTP requests for rows and procedures into database answers. A request is first tied to
 * its caller, then gathered into one plain object with the caller's own pool, and answered within
 * a turn from `platform.turns`. `withSchema` supplies a cached schema, shared by the requests of
 * one app, and replaces it when the database has moved on. Errors thrown on the way end in
 * `failure`, which gives them a JSON body and a status.
 */
import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import type pg from 'pg'
import { callerOf, InvalidToken, poolFor } from '../caller'
import type { Platform } from '../platform'
import { TooManyRequests } from '../turns'
import { SchemaCache } from './cache'
import { RestError, statusOf } from './errors'
import { checkSchema } from './preferences'
import { answerCall, answerTable, type Request } from './requests'

const MAX_BODY = 10 * 1024 * 1024

/** The table protocol: rows, and procedures under /rpc. */
export function restApi(platform: Platform): Hono {
  const api = new Hono()
  const schemas = new SchemaCache(platform.pool)

  const respond = (answer: typeof answerTable) => async (c: Context) => {
    const headers = c.req.raw.headers
    // Stands before the `try` because the `catch` needs `caller.role`. A token that is refused
    // here goes to `api.onError` instead.
    const caller = await callerOf(headers, platform.keys)
    try {
      checkSchema(headers)
      const request: Request = {
        method: c.req.method,
        path: c.req.path.replace(/^.*\/rest\/v1/, ''),
        name: c.req.param('name') ?? '',
        parameters: new URL(c.req.url).searchParams,
        headers,
        text: hasBody(c.req.method) ? await c.req.text() : '',
        caller,
        pool: poolFor(caller, platform),
      }
      // Both attempts of `withSchema` run inside the same turn, so a repeated read doesn't queue
      // again.
      return await platform.turns.take(caller, () => withSchema(schemas, schema => answer(schema, request)))
    } catch (error) {
      // The role matters for code 42501: `anon` gets 401, any other role 403.
      return failure(error, status => statusOf(status, caller.role))
    }
  }

  const limited = bodyLimit({
    maxSize: MAX_BODY,
    onError: () => failure(new RestError(413, 'PGRST102', 'The request body is too large')),
  })
  api.use((c, next) => (hasBody(c.req.method) ? limited(c, next) : next()))
  api.all('/rpc/:name', respond(answerCall))
  api.all('/:name', respond(answerTable))
  api.onError(error => failure(error))
  return api
}

const hasBody = (method: string) => method !== 'GET' && method !== 'HEAD'

/** Answers by the known schema; when that turns out to be old, once more by the new one. */
async function withSchema(
  schemas: SchemaCache,
  answer: (schema: Awaited<ReturnType<SchemaCache['current']>>) => ReturnType<typeof answerTable>,
): Promise<Response> {
  const schema = await schemas.current()
  try {
    const { response, schemaVersion, isRead } = await answer(schema)
    // An answer without a `schemaVersion` counts as current and costs no further check.
    const isOld = schemaVersion !== undefined && (await schemas.isOutdated(schema, schemaVersion))
    // What was written stays written; only reading may be repeated.
    if (!isOld || !isRead) return response
  } catch (error) {
    const code = (error as { code?: string }).code ?? ''
    // Codes of class 42, such as 42P01 for a missing table, and the PGRST codes may only mean that
    // the cached schema is old. `isOutdated` asks the database here, since a failed answer brought
    // no version along.
    if (!/^(PGRST|42)/.test(code) || !(await schemas.isOutdated(schema))) throw error
  }
  // `isOutdated` has dropped the old schema, so `current` reads a new one. This second answer is
  // returned unchecked, which keeps it at two attempts.
  return (await answer(await schemas.current())).response
}

function failure(error: unknown, statusOfCode = (code: string) => statusOf(code, 'anon')): Response {
  if (error instanceof RestError) return Response.json(error.body, { status: error.status })
  if (error instanceof InvalidToken) {
    const code = error.message === 'JWT expired' ? 'PGRST303' : 'PGRST301'
    return Response.json({ code, message: error.message, details: null, hint: null }, { status: 401 })
  }
  if (error instanceof TooManyRequests) {
    return Response.json(new RestError(429, 'PGRST003', error.message).body, { status: 429 })
  }
  const { code, severity, message, detail, hint } = error as Partial<pg.DatabaseError>
  // A system error such as ECONNREFUSED has a `code` too, but no `severity`. Both are needed to
  // tell that the database itself raised the error; the others become 503 below.
  if (code && severity) {
    const body = { code, message, details: detail ?? null, hint: hint ?? null }
    return Response.json(body, { status: statusOfCode(code) })
  }
  // While the database is gone, every request fails for that reason: where it was in the program tells nothing.
  const isGone = 'syscall' in (error as object) || /^Connection terminated/.test(message ?? '')
  console.error('Table request failed:', isGone ? message : error)
  const body = { code: 'PGRST001', message: 'The database did not answer', details: null, hint: null }
  return Response.json(body, { status: 503 })
}
