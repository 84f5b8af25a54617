import { getSupabaseAuthConfig, supabase } from '#/lib/supabase'

/** Calls a server function whose answer counts whatever its status is; null when nobody is signed in. */
export async function postToFunction(name: string, body: object): Promise<Response | null> {
  const { data } = await supabase.auth.getSession()
  if (!data.session) return null
  const { url, anonKey } = getSupabaseAuthConfig()
  return fetch(`${url.replace(/\/$/, '')}/functions/v1/${name}`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      Authorization: `Bearer ${data.session.access_token}`,
      apikey: anonKey,
    },
    body: JSON.stringify(body),
  })
}
