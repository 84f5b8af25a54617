import AsyncStorage from '@react-native-async-storage/async-storage'
import { createClient, isAuthSessionMissingError } from '@supabase/supabase-js'
import type { Database } from './database.types'
import { endDialogs } from './dialogs'
import { expectCode } from './secondFactor'
import { settings } from './settings'
import { withTimeout } from './timing'

const SHORTEST_KEY = 20
/** With this status the backend refuses a session that owes its two-factor code. */
const CODE_NEEDED = 428

if (settings.supabaseKey.length < SHORTEST_KEY) {
  console.error(
    '[Supabase] Missing or invalid config. Set EXPO_PUBLIC_SUPABASE_URL and EXPO_PUBLIC_SUPABASE_KEY to the project URL and its publishable key.',
  )
}

/**
 * A refusal can mean that the session was ended from another device. The client asks, and then tells everybody that
 * nobody is signed in, before whoever sent the request hears of its failure.
 */
const fetchInSession: typeof fetch = async (input, init) => {
  const requestedAt = Date.now()
  const response = await fetch(input, init)
  if (response.status === CODE_NEEDED) expectCode(requestedAt)
  const { pathname } = new URL(input instanceof Request ? input.url : input)
  // Files answer 400 for every refusal.
  const mayHaveEnded =
    response.status === 401 || (response.status === 400 && pathname.startsWith('/storage/'))
  if (mayHaveEnded && !pathname.startsWith('/auth/')) await leaveEndedSession()
  return response
}

let asking: Promise<void> | undefined
/** Tells everybody that nobody is signed in, if the backend no longer knows the session. */
export const leaveEndedSession = () => {
  asking ??= askForSession().finally(() => {
    asking = undefined
  })
  return asking
}

async function askForSession() {
  const { data } = await supabase.auth.getSession()
  if (!data.session) return
  const { error } = await supabase.auth.getUser()
  if (isAuthSessionMissingError(error)) endDialogs()
  else if (error?.status === 403) await replaceRefusedToken()
}

/** The backend no longer knows the key that signed it, or the token is older than this device thinks. */
async function replaceRefusedToken() {
  const { error } = await supabase.auth.refreshSession()
  if (error?.status !== 400) return
  endDialogs()
  await supabase.auth.signOut({ scope: 'local' })
}

/** The one client of the backend. */
export const supabase = createClient<Database>(
  settings.supabaseUrl || 'http://localhost',
  settings.supabaseKey || 'missing',
  {
    global: { fetch: fetchInSession },
    auth: {
      storage: AsyncStorage,
      persistSession: true,
      autoRefreshToken: true,
      // Only the auth-callback screen does, since it asks before a link signs in somebody else.
      detectSessionInUrl: false,
      // A mailed code is worthless to whoever reads it without this device.
      flowType: 'pkce',
    },
  },
)

const TOKEN_PATIENCE_MS = 3000

/**
 * Waits until requests go out in the member's name; with a token that ran out they would be a visitor's, who finds
 * nothing. Throws while there is no connection to renew it.
 */
export async function expectToken() {
  // After a failure the client would ask again only a minute later, though the connection may be back.
  Object.assign(supabase.auth, { lastRefreshFailure: null })
  const { data, error } = await withTimeout(supabase.auth.getSession(), TOKEN_PATIENCE_MS, 'token_refresh')
  if (!data.session) throw error ?? new Error('There is no session.')
}

export function getSupabaseAuthConfig() {
  return { url: settings.supabaseUrl, anonKey: settings.supabaseKey }
}
