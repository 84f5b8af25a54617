/*
 * Reads and writes accounts in auth.users with plain SQL, and shapes a stored row into what a
 * client gets. Each query function runs on the connection it is handed, so its caller decides
 * about the transaction. Addresses are normalized by checkedEmail, which updateUser calls itself,
 * while insertUser stores the address just as it gets it.
 */
import type pg from 'pg'
import { z } from 'zod'
import { AuthError } from './errors'

/**
 * Rows arrive unmapped from `select *` and `returning *`, so the names here must match the
 * columns. The type is a cast that nothing checks at run time.
 */
export interface UserRow {
  id: string
  aud: string
  role: string
  email: string | null
  phone: string | null
  encrypted_password: string | null
  email_confirmed_at: Date | null
  last_sign_in_at: Date | null
  raw_app_meta_data: Record<string, unknown>
  raw_user_meta_data: Record<string, unknown>
  banned_until: Date | null
  created_at: Date
  updated_at: Date
}

interface NewUser {
  id?: string
  email: string
  passwordHash?: string
  /** Without it, a password doesn't open a session yet. */
  confirmed: boolean
  userMetadata?: Record<string, unknown>
  appMetadata?: Record<string, unknown>
}

const address = z.email()

export function checkedEmail(typed: string): string {
  // Trimmed before it is measured, so spaces around it don't count: 255 characters pass, 256 are
  // refused with a 400.
  const email = typed.trim().toLowerCase()
  if (address.safeParse(email).success && email.length <= 255) return email
  throw new AuthError(400, 'validation_failed', 'Unable to validate email address: invalid format')
}

/** What clients see of an account. */
export function publicUser(row: UserRow) {
  // The password hash is left out. A missing email becomes '' at the top level but stays null
  // inside the identity. A ban shows only while it lies ahead, as spreading null or false adds no
  // key.
  return {
    id: row.id,
    aud: row.aud,
    role: row.role,
    email: row.email ?? '',
    email_confirmed_at: row.email_confirmed_at,
    phone: row.phone ?? '',
    confirmed_at: row.email_confirmed_at,
    last_sign_in_at: row.last_sign_in_at,
    app_metadata: row.raw_app_meta_data,
    user_metadata: row.raw_user_meta_data,
    identities: [
      {
        identity_id: row.id,
        id: row.id,
        user_id: row.id,
        identity_data: { email: row.email, sub: row.id },
        provider: 'email',
        last_sign_in_at: row.last_sign_in_at,
        created_at: row.created_at,
        updated_at: row.updated_at,
        email: row.email,
      },
    ],
    created_at: row.created_at,
    updated_at: row.updated_at,
    ...(row.banned_until && row.banned_until > new Date() && { banned_until: row.banned_until }),
    is_anonymous: false,
  }
}

/**
 * A missing id reaches the database as null, and coalesce then generates one. Metadata given by
 * the caller is spread last, so its `provider` replaces 'email'.
 */
export async function insertUser(client: pg.ClientBase, user: NewUser): Promise<UserRow> {
  const { rows } = await client.query<UserRow>(
    `insert into auth.users
       (id, email, encrypted_password, email_confirmed_at, raw_user_meta_data, raw_app_meta_data)
     values (coalesce($1, gen_random_uuid()), $2, $3, case when $6 then now() end, $4, $5) returning *`,
    [
      user.id,
      user.email,
      user.passwordHash,
      user.userMetadata ?? {},
      { provider: 'email', providers: ['email'], ...user.appMetadata },
      user.confirmed,
    ],
  )
  return rows[0] as UserRow
}

export async function findUser(
  client: pg.ClientBase | pg.Pool,
  by: { id: string } | { email: string },
): Promise<UserRow | undefined> {
  // The condition is one of two fixed texts, so nothing typed by a user gets into the SQL; the
  // value travels as $1.
  const [condition, value] = 'id' in by ? ['id = $1', by.id] : ['lower(email) = lower($1)', by.email]
  const { rows } = await client.query<UserRow>(`select * from auth.users where ${condition}`, [value])
  return rows[0]
}

interface UserChange {
  email?: string
  passwordHash?: string
  /** Merged into what is stored; a null removes its key. */
  userMetadata?: Record<string, unknown>
  appMetadata?: Record<string, unknown>
  /**
   * Null lifts a ban, while undefined leaves it as it is.
   */
  bannedUntil?: Date | null
  /**
   * Only true has an effect; false doesn't take a confirmation back.
   */
  confirmed?: boolean
}

/** Changes what is given. A new password ends the account's sessions, except the one that set it. */
export async function updateUser(
  client: pg.ClientBase,
  id: string,
  change: UserChange,
  keepSession?: string,
): Promise<UserRow> {
  // Starting with updated_at keeps the list from being empty, and the id takes $1 for the where
  // clause.
  const set: string[] = ['updated_at = now()']
  const values: unknown[] = [id]
  // The value is pushed first, so the new length is its placeholder's number. A change of email
  // and ban gives `updated_at = now(), email = $2, banned_until = $3`.
  const assign = (expression: (placeholder: string) => string, value: unknown) => {
    values.push(value)
    set.push(expression(`$${values.length}`))
  }
  if (change.email !== undefined) assign(p => `email = ${p}`, checkedEmail(change.email))
  if (change.passwordHash !== undefined) assign(p => `encrypted_password = ${p}`, change.passwordHash)
  if (change.userMetadata) {
    // The merge is shallow: {a: 1, b: 2} with {b: null, c: 3} becomes {a: 1, c: 3}, but a nested
    // object replaces the stored one whole.
    assign(p => `raw_user_meta_data = jsonb_strip_nulls(raw_user_meta_data || ${p})`, change.userMetadata)
  }
  if (change.appMetadata) {
    assign(p => `raw_app_meta_data = jsonb_strip_nulls(raw_app_meta_data || ${p})`, change.appMetadata)
  }
  // Coalesce keeps the time of the first confirmation.
  if (change.confirmed) set.push('email_confirmed_at = coalesce(email_confirmed_at, now())')
  if (change.bannedUntil !== undefined) assign(p => `banned_until = ${p}`, change.bannedUntil)

  const { rows } = await client.query<UserRow>(
    `update auth.users set ${set.join(', ')} where id = $1 returning *`,
    values,
  )
  if (!rows[0]) throw new AuthError(404, 'user_not_found', 'User not found')
  // With no session to keep, $2 is null. `is distinct from` then holds for every id, where `<>`
  // would yield null and delete nothing.
  if (change.passwordHash !== undefined) {
    await client.query('delete from auth.sessions where user_id = $1 and id is distinct from $2', [
      id,
      keepSession ?? null,
    ])
  }
  return rows[0]
}
