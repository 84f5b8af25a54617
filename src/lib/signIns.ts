import { CryptoDigestAlgorithm, digestStringAsync } from 'expo-crypto'
import { attempt } from './attempt'
import { changedRow } from './changedRow'
import { deviceName } from './deviceName'
import { oneAtATime } from './oneAtATime'
import { supabase } from './supabase'

/** One device on which the member is signed in. */
export interface SignIn {
  id: string
  device: string
  lastActive: string
  isCurrent: boolean
}

/** Notes that the member is signed in on this device and uses it. Answers the record's id, or null without a session. */
export const recordSignIn = () =>
  oneAtATime('sign-in', async () => {
    const { data } = await supabase.auth.getSession()
    if (!data.session) return null
    // The backend knows by the token whose sign-in this is, and writes the same row each time.
    const fingerprint = await digestStringAsync(CryptoDigestAlgorithm.SHA256, data.session.access_token)
    const row = {
      session_token: fingerprint,
      device_info: deviceName(),
    }
    const stored = await supabase
      .from('user_sessions')
      .upsert(row, { onConflict: 'auth_session_id' })
      .select('id')
      .single()
      .throwOnError()
    return stored.data.id
  })

/** This device first, then the others, the last used before the rest. */
export async function readSignIns(userId: string): Promise<SignIn[]> {
  const recorded = await attempt('Failed to record this sign-in:', null, recordSignIn)
  const { data } = await supabase
    .from('user_sessions')
    .select('id, device_info, last_active')
    .match({ user_id: userId, is_active: true })
    .order('last_active', { ascending: false })
    .limit(100)
    .throwOnError()
  const others = data.filter(({ id }) => id !== recorded)
  const now = new Date().toISOString()
  return [
    { id: 'this device', device: deviceName(), lastActive: now, isCurrent: true },
    ...others.map(({ id, device_info, last_active }) => ({
      id,
      device: device_info || 'Unknown Device',
      lastActive: last_active,
      isCurrent: false,
    })),
  ]
}

/** Signs the member out on that device. */
export const endSignIn = (id: string) =>
  changedRow(supabase.from('user_sessions').update({ is_active: false }).eq('id', id).select('id'))
