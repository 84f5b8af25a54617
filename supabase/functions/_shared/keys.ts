export type Env = Record<string, string | undefined>

/**
 * The hosted service gives functions its keys by name, as JSON. Older projects, and the local backend, have one of each
 * kind in a setting of its own.
 */
const keyOf = (byName: string | undefined, single: string | undefined): string =>
  (byName && JSON.parse(byName).default) || single || ''

export const publishableKey = (env: Env) => keyOf(env.SUPABASE_PUBLISHABLE_KEYS, env.SUPABASE_ANON_KEY)
export const secretKey = (env: Env) => keyOf(env.SUPABASE_SECRET_KEYS, env.SUPABASE_SERVICE_ROLE_KEY)

/** Headers of a call that passes row-level security. Only the older keys are tokens, which the service can verify. */
export function asBackend(env: Env): Record<string, string> {
  const key = secretKey(env)
  const headers = { 'content-type': 'application/json', apikey: key }
  return key.startsWith('sb_') ? headers : { ...headers, authorization: `Bearer ${key}` }
}

export const isBackend = (request: Request, env: Env) =>
  secretKey(env) !== '' && request.headers.get('apikey') === secretKey(env)
