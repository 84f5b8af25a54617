import { jwtVerify } from 'jose'
import pg from 'pg'
import type { Caller, Keys, Platform, Role } from './platform'
import { inTransaction } from './transaction'

const ROLES: Role[] = ['anon', 'authenticated', 'service_role']

/** An unusable token. Protocols answer 401. */
export class InvalidToken extends Error {}

/** Tokens that proved good, by the keys they were checked with: a client sends the same one for an hour. */
const verified = new WeakMap<Keys, Map<string, Caller>>()
const KEPT_TOKENS = 2000

/** Who sends this request: the bearer token decides, without one the key. */
export async function callerOf(headers: Headers, keys: Keys): Promise<Caller> {
  const bearer = headers.get('authorization')?.match(/^Bearer\s+(.+)$/i)?.[1]
  return callerFromToken(bearer ?? headers.get('apikey') ?? '', keys)
}

export async function callerFromToken(token: string, keys: Keys): Promise<Caller> {
  if (!token) throw new InvalidToken('No API key found in request')
  const known = verified.get(keys) ?? new Map<string, Caller>()
  verified.set(keys, known)
  const caller = known.get(token)
  if (caller && Number(caller.claims.exp ?? Number.POSITIVE_INFINITY) > Date.now() / 1000) return caller
  try {
    const { payload } = await jwtVerify(token, keys.jwtSecret, { algorithms: ['HS256'] })
    const role = ROLES.find(name => name === payload.role)
    if (!role) throw new InvalidToken('Unknown role')
    if (known.size >= KEPT_TOKENS) known.clear()
    known.set(token, { role, claims: payload })
    return { role, claims: payload }
  } catch (error) {
    const expired = (error as { code?: string }).code === 'ERR_JWT_EXPIRED'
    throw new InvalidToken(expired ? 'JWT expired' : 'Invalid JWT')
  }
}

type Connections = Pick<Platform, 'pool' | 'visitorPool' | 'turns'>

/** The connections on which a caller's requests run. */
export const poolFor = ({ role }: Caller, { pool, visitorPool }: Pick<Platform, 'pool' | 'visitorPool'>) =>
  role === 'anon' ? visitorPool : pool

/** Runs work in one transaction as the caller, so that row-level security decides. */
export function asCaller<T>(
  platform: Connections,
  caller: Caller,
  work: (client: pg.PoolClient) => Promise<T>,
): Promise<T> {
  const claims = pg.escapeLiteral(JSON.stringify(caller.claims))
  const begin = `begin; set local role ${caller.role}; set local "request.jwt.claims" = ${claims}`
  return platform.turns.take(caller, () => inTransaction(poolFor(caller, platform), begin, work))
}
