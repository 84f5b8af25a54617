/*
 * Computes the six-digit time-based code (TOTP) of a base32 secret, with HMAC-SHA-1 and steps of
 * 30 seconds.
 */
import { createHmac } from 'node:crypto'

const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'

/** What an authenticator app shows for a secret, `later` seconds from now. */
export function authenticatorCode(secret: string, later = 0, now = Date.now() / 1000) {
  const bits = [...secret].map(letter => ALPHABET.indexOf(letter).toString(2).padStart(5, '0')).join('')
  const key = Buffer.from((bits.match(/.{8}/g) ?? []).map(byte => Number.parseInt(byte, 2)))
  const counter = Buffer.alloc(8)
  counter.writeBigUInt64BE(BigInt(Math.floor((now + later) / 30)))
  const hash = createHmac('sha1', key).update(counter).digest()
  // The last byte's low four bits say where to read four bytes: at most from 15, so bytes 15 to 18
  // of 20.
  const place = (hash[19] ?? 0) & 15
  return String((hash.readUInt32BE(place) & 0x7fffffff) % 1_000_000).padStart(6, '0')
}
