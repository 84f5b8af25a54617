import { randomUUID } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import WebSocket from 'ws'
import { startBackend } from '../local/backend'
import { listen } from '../local/http'

globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket

interface Options {
  /** Defaults to the product's own; a test of the stand-in itself brings a small one. */
  projectDir?: string
  functionEnv?: Record<string, string>
  landingPlaces?: string[]
  proxyHeader?: string
}

/** A backend of a test's own, on a fresh database that is thrown away with it. */
export async function startTestBackend(options: Options = {}) {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'tethervow-test-'))
  let url = ''
  const backend = await startBackend({
    projectDir: path.resolve('supabase'),
    ...options,
    dataDir,
    durable: false,
    url: () => url,
  })
  const server = await listen(backend.app, backend, 0, '127.0.0.1')
  url = `http://127.0.0.1:${server.port}`

  // Where tests say that a file lies which nobody needs to open.
  if (!options.projectDir) {
    await backend.platform.pool.query(
      `insert into private.settings values ('served_at', 'https://example.com')`,
    )
  }

  const clientWith = (key: string) =>
    createClient(url, key, { auth: { persistSession: false, autoRefreshToken: false } })

  /** As if the member had opened the mailed link. Until then they reach nobody. */
  const confirmEmail = (id: string) =>
    backend.platform.pool.query('update public.profiles set is_verified = true where id = $1', [id])

  const withSession = async (account: { id: string; name: string; email: string }, sessionId: string) => {
    const token = await new SignJWT({ role: 'authenticated', email: account.email, session_id: sessionId })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .setIssuer(`${url}/auth/v1`)
      .setSubject(account.id)
      .setAudience('authenticated')
      .setIssuedAt()
      .setExpirationTime('1h')
      .sign(backend.platform.keys.jwtSecret)
    const client = createClient(url, backend.platform.keys.publishable, { accessToken: async () => token })
    return { ...account, token, client }
  }

  /** The same member with a new session, after signing out or on one more device. */
  const signInAgain = async ({ id, name, email }: { id: string; name: string; email: string }) => {
    const { rows } = await backend.platform.pool.query(
      'insert into auth.sessions (user_id) values ($1) returning id',
      [id],
    )
    return withSession({ id, name, email }, rows[0].id)
  }

  /** A signed-in member of that name, with a client of their own. */
  const member = async (name: string, { confirmed = !options.projectDir } = {}) => {
    const email = `${name.toLowerCase().replace(/\W+/g, '.')}.${randomUUID().slice(0, 8)}@example.com`
    const { rows } = await backend.platform.pool.query(
      `with account as (
         insert into auth.users (id, email, raw_user_meta_data) values (gen_random_uuid(), $1, $2) returning id
       )
       insert into auth.sessions (user_id) select id from account returning user_id as id, id as session_id`,
      [email, { full_name: name }],
    )
    const id: string = rows[0].id
    if (confirmed) await confirmEmail(id)
    return withSession({ id, name, email }, rows[0].session_id)
  }

  const staff = async (role: 'moderator' | 'admin' | 'super_admin', name: string = role) => {
    const one = await member(name)
    await backend.platform.pool.query('update public.users set role = $2 where id = $1', [one.id, role])
    return one
  }

  return {
    url,
    backend,
    member,
    signInAgain,
    staff,
    confirmEmail,
    pool: backend.platform.pool,
    keys: backend.platform.keys,
    /** A client without a session. */
    visitor: () => clientWith(backend.platform.keys.publishable),
    /** A client that passes row-level security. */
    service: () => clientWith(backend.platform.keys.service),
    stop: async () => {
      await server.stop()
      await backend.stop()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

export type Member = Awaited<ReturnType<TestBackend['member']>>
export type TestBackend = Awaited<ReturnType<typeof startTestBackend>>
