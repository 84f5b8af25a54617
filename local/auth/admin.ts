/*
 * Serves the administration of accounts over HTTP. Middleware asks for the service key before a
 * route runs, and creating and changing share one schema for their bodies. Writes go through
 * `asAuthService`, while reads query the pool directly. Refusals are thrown as `AuthError`, and
 * users pass through `publicUser` before they are sent.
 */
import { Hono } from 'hono'
import { z } from 'zod'
import type { Platform } from '../platform'
import { asAuthService } from './database'
import { AuthError } from './errors'
import { hashPassword } from './passwords'
import { readBody, requireServiceKey } from './requests'
import { checkedEmail, findUser, insertUser, publicUser, type UserRow, updateUser } from './users'

const metadata = z.record(z.string(), z.unknown())
const attributes = z.object({
  id: z.uuid().optional(),
  email: z.string().optional(),
  password: z.string().optional(),
  user_metadata: metadata.optional(),
  app_metadata: metadata.optional(),
  email_confirm: z.boolean().optional(),
  ban_duration: z.string().optional(),
})

/** What only the holder of the service key may do: server functions and the web server. */
export function adminApi(platform: Platform): Hono {
  const app = new Hono()
  // Hono runs handlers in the order they were added: a route placed above this one would answer
  // without the key.
  app.use(async (c, next) => {
    await requireServiceKey(c, platform)
    await next()
  })

  app.post('/users', async c => {
    const { id, email, password, ...rest } = await readBody(c, attributes)
    if (!email) throw new AuthError(400, 'validation_failed', 'Cannot create a user without an email')
    // Hashed before `asAuthService` provides a client, so that no client waits for the hashing.
    const passwordHash = password === undefined ? undefined : await hashPassword(password)
    const user = await asAuthService(platform.pool, client =>
      insertUser(client, {
        id,
        email: checkedEmail(email),
        passwordHash,
        confirmed: rest.email_confirm === true,
        userMetadata: rest.user_metadata,
        appMetadata: rest.app_metadata,
      }),
    )
    return c.json(publicUser(user))
  })

  app.get('/users', async c => {
    const page = Math.max(1, Number(c.req.query('page')) || 1)
    // A missing, unreadable or zero `per_page` becomes 50, -5 becomes 1 and 5000 becomes 1000.
    const perPage = Math.min(1000, Math.max(1, Number(c.req.query('per_page')) || 50))
    // The id settles ties: without it, accounts created at the same moment could swap places
    // between two queries and show up on two pages or none.
    const { rows } = await platform.pool.query<UserRow>(
      'select * from auth.users order by created_at desc, id limit $1 offset $2',
      [perPage, (page - 1) * perPage],
    )
    const count = await platform.pool.query<{ total: number }>(
      'select count(*)::int as total from auth.users',
    )
    const total = count.rows[0]?.total ?? 0
    // 101 accounts at 50 a page make 3 pages; no accounts still make one, so that the "last" link
    // names a page that can be asked for.
    const last = Math.max(1, Math.ceil(total / perPage))
    const link = (target: number, rel: string) =>
      `<${platform.url()}/auth/v1/admin/users?page=${target}&per_page=${perPage}>; rel="${rel}"`
    const links = [...(page < last ? [link(page + 1, 'next')] : []), link(last, 'last')]
    return c.json({ users: rows.map(publicUser), aud: 'authenticated' }, 200, {
      'X-Total-Count': String(total),
      Link: links.join(', '),
    })
  })

  app.get('/users/:id', async c => {
    const user = await findUser(platform.pool, { id: idOf(c.req.param('id')) })
    if (!user) throw new AuthError(404, 'user_not_found', 'User not found')
    return c.json(publicUser(user))
  })

  app.put('/users/:id', async c => {
    const id = idOf(c.req.param('id'))
    const change = await readBody(c, attributes)
    const passwordHash = change.password === undefined ? undefined : await hashPassword(change.password)
    // For the ban, undefined means that the request doesn't mention it, and null that it is
    // lifted.
    const user = await asAuthService(platform.pool, client =>
      updateUser(client, id, {
        email: change.email,
        passwordHash,
        confirmed: change.email_confirm,
        userMetadata: change.user_metadata,
        appMetadata: change.app_metadata,
        bannedUntil: change.ban_duration === undefined ? undefined : endOfBan(change.ban_duration),
      }),
    )
    return c.json(publicUser(user))
  })

  app.delete('/users/:id', async c => {
    const id = idOf(c.req.param('id'))
    const deleted = await asAuthService(platform.pool, client =>
      client.query('delete from auth.users where id = $1', [id]),
    )
    if (deleted.rowCount === 0) throw new AuthError(404, 'user_not_found', 'User not found')
    return c.json({})
  })

  return app
}

/**
 * Checked here because Postgres raises an error when text that isn't a UUID is compared with a
 * uuid column; the caller gets a 404 instead.
 */
function idOf(text: string): string {
  if (z.uuid().safeParse(text).success) return text
  throw new AuthError(404, 'validation_failed', 'user_id must be an UUID')
}

const UNIT_MS: Record<string, number> = { h: 3_600_000, m: 60_000, s: 1000 }

/** "none" lifts a ban; else lengths of time as in "24h" or "1h30m". */
function endOfBan(duration: string): Date | null {
  if (duration === 'none') return null
  if (!/^(\d+[hms])+$/.test(duration)) {
    throw new AuthError(400, 'validation_failed', `invalid format for ban duration: ${duration}`)
  }
  const parts = [...duration.matchAll(/(\d+)([hms])/g)]
  // "1h30m" gives 3,600,000 + 30 × 60,000 = 5,400,000 ms. The test above has made sure that the
  // parts cover the whole text, and a repeated unit simply adds up.
  const ms = parts.reduce((sum, [, count, unit = 's']) => sum + Number(count) * (UNIT_MS[unit] ?? 0), 0)
  return new Date(Date.now() + ms)
}
