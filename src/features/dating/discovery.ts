import { supabase } from '#/lib/supabase'
import { type DatingProfile, keepDatingProfiles, ownId } from './datingProfiles'

/** Each filter that isn't given is the one that the member stored. */
interface Wishes {
  minAge?: number
  maxAge?: number
  /** In kilometres. */
  maxDistance?: number
  locationCity?: string
  locationCountry?: string
  latitude?: number
  longitude?: number
  lookingFor?: string
  /** Also those whom the member passed over. */
  includePassed?: boolean
  /** Members whose cards the device has already. */
  held?: string[]
}

/** The next profiles for the member. */
export async function getDatingDiscovery({ includePassed = false, held = [], ...filters }: Wishes = {}) {
  const { data } = await supabase
    .rpc('discover_dating_profiles', {
      min_age: filters.minAge,
      max_age: filters.maxAge,
      max_distance: filters.maxDistance,
      city: filters.locationCity,
      country: filters.locationCountry,
      latitude: filters.latitude,
      longitude: filters.longitude,
      wanted: filters.lookingFor,
      include_passed: includePassed,
      held,
    })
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
