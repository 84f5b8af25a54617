import AsyncStorage from '@react-native-async-storage/async-storage'
import { createClient } from '@supabase/supabase-js'
import type { Database } from './database.types'
import { settings } from './settings'

const SHORTEST_KEY = 20

if (settings.supabaseKey.length < SHORTEST_KEY) {
  console.error(
    '[Supabase] Missing or invalid config. Set EXPO_PUBLIC_SUPABASE_URL and EXPO_PUBLIC_SUPABASE_KEY to the project URL and its publishable key.',
  )
}

/** The one client of the backend. */
export const supabase = createClient<Database>(
  settings.supabaseUrl || 'http://localhost',
  settings.supabaseKey || 'missing',
  {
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

export function getSupabaseAuthConfig() {
  return { url: settings.supabaseUrl, anonKey: settings.supabaseKey }
}
