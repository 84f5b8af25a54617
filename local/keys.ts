import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { SignJWT } from 'jose'
import type { Keys } from './platform'

/** The signing secret is made at the first start and kept with the data; both keys follow from it. */
export async function loadKeys(dataDir: string): Promise<Keys> {
  const file = path.join(dataDir, 'jwt-secret')
  if (!existsSync(file)) {
    mkdirSync(dataDir, { recursive: true, mode: 0o700 })
    writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600 })
  }
  const jwtSecret = new TextEncoder().encode(readFileSync(file, 'utf8').trim())
  const keyFor = (role: string) =>
    new SignJWT({ iss: 'supabase', ref: 'local', role, iat: 1_700_000_000, exp: 4_000_000_000 })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .sign(jwtSecret)
  return { jwtSecret, publishable: await keyFor('anon'), service: await keyFor('service_role') }
}
