import type { User as AccountUser } from '@supabase/supabase-js'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { supabase } from '#/lib/supabase'
import { pause } from '#/lib/timing'
import { INVALID_PHONE } from '#/state/profiles/profile'

const ROW_CHECKS = 5
const FIRST_PAUSE_MS = 1000
const PAUSE_MS = 500

async function hasRow(userId: string) {
  const { data, error } = await supabase.from('users').select('id').eq('id', userId).maybeSingle()
  if (error) console.warn('User record check failed:', error.message)
  return Boolean(data)
}

/** The backend makes the row with the account; this waits for it, and makes it when it doesn't come. */
async function ensureRow(user: AccountUser, fullName: string, phoneNumber: string) {
  for (let check = 0; check < ROW_CHECKS; check += 1) {
    if (await hasRow(user.id)) return
    await pause(check ? PAUSE_MS : FIRST_PAUSE_MS)
  }
  const { error } = await supabase
    .from('users')
    .insert({ id: user.id, full_name: fullName, email: user.email, phone_number: phoneNumber })
  if (error) console.warn('User record not created:', error.code, error.message)
  if (!error || (await hasRow(user.id))) return
  console.warn('User record not found. It is created at the next sign-in.')
}

/** Creates the account. Only that can fail; what is missing afterwards is made up for at the next sign-in. */
export async function createAccount(fullName: string, email: string, phoneNumber: string, password: string) {
  const phone = normalizePhoneNumber(phoneNumber)
  if (!phone) throw new Error(INVALID_PHONE)

  const { data, error } = await supabase.auth.signUp({
    email,
    password,
    options: { data: { full_name: fullName, phone_number: phone } },
  })
  if (error) {
    console.error('Auth signup error:', error.message)
    throw error
  }
  if (!data.user) throw new Error('No user returned')

  await ensureRow(data.user, fullName, phone)
  // Others may have registered a relationship with this number before its owner came.
  const linking = await supabase.rpc('link_relationships_by_phone')
  if (linking.error) console.error('Error linking relationships after signup:', linking.error.message)
  return data.user
}
