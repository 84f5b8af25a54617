import { randomBytes } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { SignJWT } from 'jose'
import type { Keys } from './platform'

/** A secret of this installation: made when it is first asked for, kept with the data. */
export function keptSecret(dataDir: string, name: string): string {
  const file = path.join(dataDir, name)
  if (!existsSync(file)) {
    mkdirSync(dataDir, { recursive: true, mode: 0o700 })
    writeFileSync(file, randomBytes(32).toString('hex'), { mode: 0o600 })
  }
  return readFileSync(file, 'utf8').trim()
}

/** Both keys follow from the secret that tokens are signed with. */
export async function loadKeys(dataDir: string): Promise<Keys> {
  const jwtSecret = new TextEncoder().encode(keptSecret(dataDir, 'jwt-secret'))
  const keyFor = (role: string) =>
    new SignJWT({ iss: 'supabase', ref: 'local', role, iat: 1_700_000_000, exp: 4_000_000_000 })
      .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
      .sign(jwtSecret)
  return { jwtSecret, publishable: await keyFor('anon'), service: await keyFor('service_role') }
}
