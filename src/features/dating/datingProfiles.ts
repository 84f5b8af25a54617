import { useQuery } from '@tanstack/react-query'
import type { Database, Row } from '#/lib/database.types'
import { isUnder18 } from '#/lib/dates'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'

type Columns = Row<'dating_profiles'>
export type DatingFields = Database['public']['Tables']['dating_profiles']['Update']
type DatingPhoto = Row<'dating_photos'>
export type DatingVideo = Row<'dating_videos'>

export interface DatingIdentity {
  id: string
  full_name: string | null
  profile_picture: string | null
  id_verified: boolean
  email_verified: boolean
  phone_verified: boolean
}

export interface Prompt {
  question: string
  answer: string
}

/** What only the member and admins read of a profile. */
type OwnColumn =
  | `admin_${string}`
  | `age_range_${string}`
  | 'max_distance_km'
  | 'location_latitude'
  | 'location_longitude'
  | 'near_latitude'
  | 'near_longitude'

export interface DatingProfile extends Omit<Columns, OwnColumn | 'prompts'> {
  prompts: Prompt[] | null
  /** In the order in which they are shown. */
  photos: DatingPhoto[]
  videos: DatingVideo[]
  user: DatingIdentity | null
}

export type OwnDatingProfile = DatingProfile & Omit<Columns, 'prompts'>

/** The photo that stands for a member: the primary one, else the first. */
export const mainPhoto = ({ photos }: Pick<DatingProfile, 'photos'>) =>
  (photos.find(({ is_primary }) => is_primary) ?? photos[0])?.photo_url

async function readProfile<Profile>(member?: string): Promise<Profile | null> {
  const { data, error } = await supabase.rpc('get_dating_profile', member ? { member } : {})
  if (error) throw error
  return data as Profile | null
}

/** Null where there is none, or none that the caller may see. Without an id, the caller's own. */
export const getDatingProfile = async (member?: string) =>
  member && !isId(member) ? null : readProfile<DatingProfile>(member)

/** With the place, the filters and what staff decided. */
export const getOwnDatingProfile = () => readProfile<OwnDatingProfile>()

const datingProfileKey = (member: string) => ['dating profile', member]
const ownProfileKey = datingProfileKey('own')

export const useDatingProfile = (member: string) =>
  useQuery({ queryKey: datingProfileKey(member), queryFn: () => getDatingProfile(member) })

const ownProfileQuery = { queryKey: ownProfileKey, queryFn: getOwnDatingProfile }

export const useOwnDatingProfile = () => useQuery({ ...ownProfileQuery, staleTime: 0 })

/** Whether the member's own date of birth keeps them out of dating. */
export const useIsMinor = () =>
  useQuery({
    queryKey: ['dating', 'is minor'],
    queryFn: async () => {
      const { data } = await supabase
        .from('accounts')
        .select('date_of_birth')
        .eq('id', await ownId())
        .single()
        .throwOnError()
      return isUnder18(data.date_of_birth ?? '')
    },
    staleTime: 0,
  }).data

/** After each change of the member's own profile. */
async function readOwnAnew() {
  const own = await queryClient.fetchQuery({ ...ownProfileQuery, staleTime: 0 })
  // The preview shows it like anybody's.
  if (own) queryClient.setQueryData(datingProfileKey(own.user_id), own)
  return own
}

/** Profiles that came with a list open without a wait. */
export function keepDatingProfiles(profiles: DatingProfile[]) {
  for (const profile of profiles) queryClient.setQueryData(datingProfileKey(profile.user_id), profile)
}

const showsFor = new Map([
  ['male', 'women'],
  ['female', 'men'],
])

export async function ownId() {
  const { data } = await supabase.auth.getSession()
  if (!data.session) throw new Error('User not authenticated')
  return data.session.user.id
}

/** Writes the given columns alone; null empties one. Makes the profile if there is none. */
export async function createOrUpdateDatingProfile(fields: DatingFields) {
  const me = await ownId()

  const stored = await supabase
    .from('dating_profiles')
    .select('gender, looking_for')
    .eq('user_id', me)
    .maybeSingle()
    .throwOnError()
  const gender = fields.gender ?? stored.data?.gender
  const written =
    fields.looking_for === undefined && gender && !stored.data?.looking_for
      ? { ...fields, looking_for: showsFor.get(gender) ?? 'everyone' }
      : fields

  const table = supabase.from('dating_profiles')
  await (stored.data
    ? table.update(written).eq('user_id', me)
    : table.insert({ ...written, user_id: me })
  ).throwOnError()
  return readOwnAnew()
}

/** Of a photo that lies in the member's own folder. The first one becomes the primary one. */
export async function addDatingPhoto(url: string) {
  await supabase.rpc('add_dating_photo', { url }).throwOnError()
  return readOwnAnew()
}

/** Its file goes by itself. */
export async function deleteDatingPhoto(photoId: string) {
  const { data } = await supabase.from('dating_photos').delete().eq('id', photoId).select('id').throwOnError()
  if (data.length === 0) throw new Error('Photo not found or you do not have permission to delete it')
  return readOwnAnew()
}

/** Photos, videos, matches and likes go along. */
export async function deleteDatingProfile() {
  await supabase.rpc('delete_dating_profile').throwOnError()
  queryClient.setQueryData(ownProfileKey, null)
}

/** For 30 minutes others are offered the profile earlier. */
export const boostDatingProfile = async () => {
  await supabase.rpc('boost_dating_profile').throwOnError()
}

/** Whether the member's boost of these 24 hours is used. */
export async function isBoostUsed() {
  const { data } = await supabase
    .from('dating_usage_tracking')
    .select('id')
    .eq('feature_name', 'boost')
    .gt('period_start', new Date(Date.now() - 24 * 60 * 60 * 1000).toISOString())
    .limit(1)
    .throwOnError()
  return data.length > 0
}
