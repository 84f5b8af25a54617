import { changedRow } from '#/lib/changedRow'
import type { Database } from '#/lib/database.types'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { supabase } from '#/lib/supabase'
import type { User } from '#/state/records'

export const INVALID_PHONE = 'Invalid phone number format. Please enter a valid phone number.'

/** Writes the given fields and returns what the member's record now says of them. */
export async function saveProfile(member: User, changes: Partial<User>): Promise<Partial<User>> {
  const { fullName, phoneNumber, profilePicture, verifications } = changes
  const canonicalPhone = phoneNumber && normalizePhoneNumber(phoneNumber)
  if (canonicalPhone === null) throw new Error(INVALID_PHONE)

  const columns: Database['public']['Tables']['users']['Update'] = {
    full_name: fullName,
    phone_number: canonicalPhone,
    profile_picture: profilePicture,
    phone_verified: verifications?.phone,
    email_verified: verifications?.email,
    id_verified: verifications?.id,
  }
  // Fields that are undefined are not sent.
  const row = await changedRow(
    supabase
      .from('users')
      .update(columns)
      .eq('id', member.id)
      .select('phone_verified, email_verified, id_verified'),
  )
  // A changed number has to be proven anew: the backend says what still holds.
  return {
    ...changes,
    verifications: { phone: row.phone_verified, email: row.email_verified, id: row.id_verified },
  }
}
