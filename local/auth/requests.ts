/*
 * Reads what a request brings: its body, the device it comes from and the caller behind its token.
 * Each helper hands back a checked value or throws an AuthError that the app's error handler can
 * answer. memberOf and requireServiceKey both build on callerWithToken, the first asking for a
 * live session, the second for a role.
 */
import type { Context } from 'hono'
import { z } from 'zod'
import { clientAddress } from '../../web/clientAddress'
import { callerOf, InvalidToken } from '../caller'
import type { Caller, Platform } from '../platform'
import { AuthError } from './errors'
import type { Device } from './sessions'

export async function readBody<T extends z.ZodType>(c: Context, schema: T): Promise<z.output<T>> {
  let body: unknown
  const text = await c.req.text()
  try {
    // The database can't store this character.
    if (text.includes('\\u0000')) throw new SyntaxError('Contains a null character')
    // An empty body counts as an empty object, so the schema decides which fields are missed.
    body = JSON.parse(text || '{}')
  } catch {
    throw new AuthError(400, 'bad_json', 'Could not parse request body as JSON')
  }
  const parsed = schema.safeParse(body)
  if (parsed.success) return parsed.data
  throw new AuthError(400, 'validation_failed', z.prettifyError(parsed.error))
}

export function deviceOf(c: Context, { proxyHeader }: Platform): Device {
  // The header is whatever the client sends, so its length is capped at 500 characters.
  return { ip: clientAddress(c, proxyHeader), userAgent: c.req.header('User-Agent')?.slice(0, 500) }
}

async function callerWithToken(c: Context, platform: Platform): Promise<Caller> {
  if (!c.req.header('Authorization')) {
    throw new AuthError(401, 'no_authorization', 'This endpoint requires a valid Bearer token')
  }
  try {
    return await callerOf(c.req.raw.headers, platform.keys)
  } catch (error) {
    // Only a bad token becomes a 403; other errors pass on and end as a 500.
    if (error instanceof InvalidToken) throw new AuthError(403, 'bad_jwt', `invalid JWT: ${error.message}`)
    throw error
  }
}

/** The member of a live session. */
export async function memberOf(c: Context, platform: Platform) {
  const { claims } = await callerWithToken(c, platform)
  if (!claims.sub) throw new AuthError(403, 'bad_jwt', 'invalid claim: missing sub claim')
  // Looked up on each call, so a token stops working here as soon as its session is deleted, even
  // if it hasn't expired. Without a session_id the comparison with null finds no row, which is why
  // the cast below holds.
  const { rows } = await platform.pool.query('select from auth.sessions where id = $1 and user_id = $2', [
    claims.session_id ?? null,
    claims.sub,
  ])
  if (rows.length === 0) {
    throw new AuthError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist')
  }
  return { userId: claims.sub, sessionId: claims.session_id as string }
}

export async function requireServiceKey(c: Context, platform: Platform) {
  const { role } = await callerWithToken(c, platform)
  if (role !== 'service_role') throw new AuthError(403, 'not_admin', 'User not allowed')
}
