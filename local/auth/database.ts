import type pg from 'pg'
import { inTransaction } from '../transaction'
import { AuthError } from './errors'

/** Work on accounts, in one transaction and as the role that the hosted service uses for it. */
export async function asAuthService<T>(
  pool: pg.Pool,
  work: (client: pg.PoolClient) => Promise<T>,
): Promise<T> {
  const begin = 'begin; set local role supabase_auth_admin; set local search_path = auth'
  return inTransaction(pool, begin, work).catch(error => {
    throw explain(error)
  })
}

/** What a project's own triggers refuse is hidden from clients, and told to whoever runs the backend. */
function explain(error: unknown): unknown {
  const failure = error as pg.DatabaseError
  if (error instanceof AuthError || typeof failure.severity !== 'string') return error
  if (failure.constraint === 'users_email_key' && failure.schema === 'auth') {
    return new AuthError(422, 'email_exists', 'A user with this email address has already been registered')
  }
  console.error(
    'Account change failed in the database:',
    failure.message,
    failure.detail ?? '',
    failure.where ?? '',
  )
  return new AuthError(500, 'unexpected_failure', 'Database error saving user')
}
