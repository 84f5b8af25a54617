import { supabase } from '#/lib/supabase'
import { type DatingProfile, keepDatingProfiles, ownId } from './datingProfiles'

interface Wishes {
  /** Also those whom the member passed over. */
  includePassed?: boolean
  /** Members whose cards the device has already. */
  held?: string[]
}

/** The next profiles for the member, by their stored filters. */
export async function getDatingDiscovery({ includePassed = false, held = [] }: Wishes = {}) {
  const { data } = await supabase
    .rpc('discover_dating_profiles', { include_passed: includePassed, held })
    .throwOnError()
  const found = data as unknown as { profiles: DatingProfile[]; hasMore: boolean }
  keepDatingProfiles(found.profiles)
  return found
}

export async function passUser(member: string) {
  const me = await ownId()
  // One stands already where the member went a step back.
  await supabase
    .from('dating_passes')
    .upsert(
      { passer_id: me, passed_id: member },
      { onConflict: 'passer_id,passed_id', ignoreDuplicates: true },
    )
    .throwOnError()
}

/** Lets everybody come back whom the member passed over. */
export async function clearPassedProfiles() {
  const me = await ownId()
  await supabase.from('dating_passes').delete().eq('passer_id', me).throwOnError()
}
