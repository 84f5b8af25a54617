import { Buffer } from 'node:buffer'
import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto'
import { type Env, secretKey } from '../_shared/keys.ts'

/**
 * What a provider calls a face can be the description of the face itself, by which anybody could recognise the person.
 * Members therefore get it sealed: it can be handed back here by the same member, and is of no other use.
 */

const IV_LENGTH = 12
const TAG_LENGTH = 16

const keyFor = (member: string, env: Env) =>
  createHmac('sha256', secretKey(env)).update(`faces that ${member} had detected`).digest()

export function seal(face: string, member: string, env: Env): string {
  const iv = randomBytes(IV_LENGTH)
  const cipher = createCipheriv('aes-256-gcm', keyFor(member, env), iv)
  const sealed = Buffer.concat([cipher.update(face, 'utf8'), cipher.final()])
  return Buffer.concat([iv, cipher.getAuthTag(), sealed]).toString('base64url')
}

/** Nothing when it wasn't sealed for this member. */
export function unseal(text: unknown, member: string, env: Env): string | undefined {
  if (typeof text !== 'string') return undefined
  const bytes = Buffer.from(text, 'base64url')
  const start = IV_LENGTH + TAG_LENGTH
  if (bytes.length < start) return undefined
  const decipher = createDecipheriv('aes-256-gcm', keyFor(member, env), bytes.subarray(0, IV_LENGTH), {
    authTagLength: TAG_LENGTH,
  })
  decipher.setAuthTag(bytes.subarray(IV_LENGTH, start))
  try {
    return Buffer.concat([decipher.update(bytes.subarray(start)), decipher.final()]).toString('utf8')
  } catch {
    return undefined
  }
}
