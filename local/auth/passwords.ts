import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto'
import { promisify } from 'node:util'
import { AuthError } from './errors'

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)
const COST = 2 ** 15

let lastHash: Promise<unknown> = Promise.resolve()

/**
 * Refuses a weak password. Slow on purpose, so it comes before a connection is taken, for which others wait; and one after
 * the other, or many new accounts would keep members from signing in. The cost is stored with each hash and can be raised.
 */
export async function hashPassword(password: string): Promise<string> {
  checkPasswordStrength(password)
  const salt = randomBytes(16)
  const hashing = lastHash.then(() => derive(password, salt, 32, options(COST)))
  lastHash = hashing.catch(() => {})
  return ['scrypt', COST, salt.toString('base64'), (await hashing).toString('base64')].join('$')
}

// Compared with when there is no account, so that the time taken doesn't tell.
const nobody = hashPassword(randomBytes(16).toString('hex'))

export async function passwordMatches(password: string, stored: string | null | undefined): Promise<boolean> {
  const [, cost, salt = '', hash = ''] = (stored || (await nobody)).split('$')
  const expected = Buffer.from(hash, 'base64')
  const actual = await derive(password, Buffer.from(salt, 'base64'), 32, options(Number(cost)))
  return expected.length === actual.length && timingSafeEqual(expected, actual) && Boolean(stored)
}

function checkPasswordStrength(password: string) {
  if (password.length < 6) {
    throw weak('length', 'Password should be at least 6 characters.')
  }
  if (Buffer.byteLength(password) > 72) {
    throw new AuthError(400, 'validation_failed', 'Password cannot be longer than 72 characters')
  }
}

function weak(reason: string, message: string) {
  return new AuthError(422, 'weak_password', message, { weak_password: { message, reasons: [reason] } })
}

function options(cost: number): ScryptOptions {
  return { N: cost, r: 8, p: 1, maxmem: 256 * cost * 8 }
}
