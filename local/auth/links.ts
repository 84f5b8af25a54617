/*
 * Keeps the single-use tokens behind links and codes in one table, told apart by purpose. The
 * exported functions wrap store, which writes a token, and spend, which deletes it and returns its
 * row. The database holds only a hash, so the plain token exists just in what store returns. All
 * of them work on the caller's client and so take part in its transaction.
 */
import { createHash, randomBytes } from 'node:crypto'
import type pg from 'pg'
import { AuthError } from './errors'

const MINUTES = { link: 60, code: 5 }

/** What a device that asked for a link can prove later, so that only it can use the link. */
export interface Proof {
  /**
   * Saved with the link's token and copied to the code, where spendCode finally compares it.
   */
  challenge?: string | null
  method?: string | null
}

export type LinkType = 'recovery' | 'magiclink'

export async function makeLinkToken(
  client: pg.ClientBase,
  userId: string,
  type: LinkType,
  proof: Proof = {},
) {
  return store(client, userId, type, MINUTES.link, proof)
}

/** Spends a link's token; null when it is unknown, spent or too old. */
export async function spendLinkToken(client: pg.ClientBase, token: string, type: LinkType) {
  const spent = await spend(client, token, type)
  return spent && { userId: spent.user_id, proof: proofOf(spent) }
}

/** The code that a followed link hands to the app in place of a session. */
export async function makeCode(client: pg.ClientBase, userId: string, proof: Proof) {
  return store(client, userId, 'code', MINUTES.code, proof)
}

export async function spendCode(client: pg.ClientBase, code: string, verifier: string): Promise<string> {
  const spent = await spend(client, code, 'code')
  if (!spent) {
    throw new AuthError(404, 'flow_state_not_found', 'invalid flow state, no valid flow state found')
  }
  const { challenge, method } = proofOf(spent)
  // With s256 the verifier is hashed and compared with the saved challenge; with another method or
  // none it is compared as it is. A row without a challenge matches no verifier.
  const answer =
    method?.toLowerCase() === 's256' ? createHash('sha256').update(verifier).digest('base64url') : verifier
  if (answer !== challenge) {
    throw new AuthError(
      400,
      'bad_code_verifier',
      'code challenge does not match previously saved code verifier',
    )
  }
  return spent.user_id
}

interface Spent {
  user_id: string
  code_challenge: string | null
  code_challenge_method: string | null
}

const proofOf = (spent: Spent): Proof => ({
  challenge: spent.code_challenge,
  method: spent.code_challenge_method,
})

/**
 * Clears this user's expired tokens first, as spend leaves those in place.
 */
async function store(client: pg.ClientBase, userId: string, purpose: string, minutes: number, proof: Proof) {
  // 32 random bytes give 43 characters that need no escaping in an address.
  const token = randomBytes(32).toString('base64url')
  await client.query('delete from auth.one_time_tokens where user_id = $1 and expires_at < now()', [userId])
  await client.query(
    `insert into auth.one_time_tokens
       (token_hash, user_id, purpose, code_challenge, code_challenge_method, expires_at)
     values ($1, $2, $3, $4, $5, now() + make_interval(mins => $6))`,
    [hashed(token), userId, purpose, proof.challenge, proof.method, minutes],
  )
  return token
}

/**
 * Finding and deleting are one statement, so of two requests with the same token only one gets the
 * row. Unknown, expired and wrong-purpose tokens all come back as undefined.
 */
async function spend(client: pg.ClientBase, token: string, purpose: string): Promise<Spent | undefined> {
  const { rows } = await client.query<Spent>(
    `delete from auth.one_time_tokens where token_hash = $1 and purpose = $2 and expires_at > now() returning *`,
    [hashed(token), purpose],
  )
  return rows[0]
}

const hashed = (token: string) => createHash('sha256').update(token).digest('hex')
