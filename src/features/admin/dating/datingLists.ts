/*
 * Reads dating profiles, matches, likes and totals for staff and hands them out as React Query
 * hooks. A list hook puts its search text into the query key and then reads in one of two ways:
 * without a search it takes the newest rows up to a limit, with one it first asks a backend
 * function for ids and narrows the same row query to them. Profiles take a further step, in which
 * addresses and badges are joined on in memory. Row queries, counts and backend functions use
 * throwOnError, so a failure rejects the read and shows up as the query's error.
 */
import { useQuery } from '@tanstack/react-query'
import { readMembers } from '#/features/admin/readMembers'
import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

/** The newest so many are listed, of those that are searched too. */
const PROFILES = 100
const MATCHES = 100
const LIKES = 200
/** Found ones are read by their ids, which stand in the address. */
const FOUND = 100

/**
 * Builds a fresh query at each call, so an id filter added for one read does not leak into
 * another. The embed names its foreign key to tell the backend which relation to users is meant.
 */
const profileRows = () =>
  supabase
    .from('dating_profiles')
    .select(
      `id, user_id, is_active, admin_suspended, admin_suspended_at, admin_limited, admin_limited_at,
       user:users!dating_profiles_user_id_fkey(full_name, profile_picture, phone_verified, id_verified)`,
    )
    .order('created_at', { ascending: false })
    .limit(PROFILES)

/**
 * Derived from the query itself, so a column added to the select string reaches StaffProfile too.
 * NonNullable drops the null that data can hold.
 */
type ProfileRow = NonNullable<Awaited<ReturnType<typeof profileRows>>['data']>[number]
export interface StaffProfile extends ProfileRow {
  /**
   * Undefined when readMembers gave no entry for the user.
   */
  email: string | undefined
  badges: string[]
}

/** Profiles are useful without them too. */
const readBadges = (members: string[]) =>
  attempt('Error loading badges:', [], async () => {
    // Supabase reports errors in its result unless told to throw; throwOnError turns a failed read
    // into a rejection inside attempt.
    const { data } = await supabase
      .from('user_dating_badges')
      .select('user_id, badge_type')
      .in('user_id', members)
      .throwOnError()
    return data
  })

/** Searched by the backend among all profiles, by name or address. */
async function readProfiles(search: string): Promise<StaffProfile[]> {
  // Null means that nothing was searched. A search without hits gives an empty array, which is
  // truthy, so the id filter still applies and the list comes out empty instead of showing the
  // newest profiles.
  const found = search
    ? (await supabase.rpc('find_dating_profiles', { search, at_most: PROFILES }).throwOnError()).data
    : null
  const { data: rows } = await (found ? profileRows().in('id', found) : profileRows()).throwOnError()
  const ids = rows.map(({ user_id }) => user_id)
  // With no rows there is nothing to join, so both reads below are spared an empty id list.
  if (!ids.length) return []
  // Neither read needs the other's result, so they run side by side.
  const [members, badges] = await Promise.all([readMembers(ids), readBadges(ids)])
  // The join goes by user_id, not by the profile's own id. A user with two badge rows gets both
  // types, one without any gets an empty array.
  return rows.map(row => ({
    ...row,
    email: members.find(({ id }) => id === row.user_id)?.email,
    badges: badges.filter(({ user_id }) => user_id === row.user_id).map(({ badge_type }) => badge_type),
  }))
}

/**
 * Both sides come from users, so each embed needs its own alias and foreign key. Ended matches
 * stay out of searches as well, since the id filter is added on top of this query.
 */
const matchRows = () =>
  supabase
    .from('dating_matches')
    .select(
      `id, matched_at, user1:users!dating_matches_user1_id_fkey(full_name, profile_picture),
       user2:users!dating_matches_user2_id_fkey(full_name, profile_picture)`,
    )
    .eq('is_unmatched', false)
    .order('matched_at', { ascending: false })
    .limit(MATCHES)

const likeRows = () =>
  supabase
    .from('dating_likes')
    .select(
      `id, is_super_like, liker:users!dating_likes_liker_id_fkey(full_name, profile_picture),
       liked:users!dating_likes_liked_id_fkey(full_name, profile_picture)`,
    )
    .order('created_at', { ascending: false })
    .limit(LIKES)

/**
 * The name ends up in the key, so each search text has its own cache entry. With staleTime 0
 * cached rows count as outdated at once.
 */
const useStaffRows = <Row>(name: string[], enabled: boolean, read: () => Promise<Row[]>) =>
  useQuery({ queryKey: ['staff', 'dating', ...name], queryFn: read, enabled, staleTime: 0 })

export const useStaffProfiles = (enabled: boolean, search: string) =>
  useStaffRows(['profiles', search], enabled, () => readProfiles(search))

/** Searched by the backend among all, by the name of either side. Null where nothing is searched. */
const findPairs = async (kind: 'matches' | 'likes', search: string) =>
  search
    ? (await supabase.rpc('find_dating_pairs', { kind, search, at_most: FOUND }).throwOnError()).data
    : null

export const useStaffMatches = (enabled: boolean, search: string) =>
  useStaffRows(['matches', search], enabled, async () => {
    // As with profiles, null reads the newest rows and an empty array lists none.
    const found = await findPairs('matches', search)
    return (await (found ? matchRows().in('id', found) : matchRows()).throwOnError()).data
  })
export const useStaffLikes = (enabled: boolean, search: string) =>
  useStaffRows(['likes', search], enabled, async () => {
    const found = await findPairs('likes', search)
    return (await (found ? likeRows().in('id', found) : likeRows()).throwOnError()).data
  })

/** Counted by the backend. */
export const useDatingTotals = () =>
  useQuery({
    queryKey: ['staff', 'dating', 'totals'],
    queryFn: async () => {
      // With head set, the backend answers with the count alone and sends no rows.
      const count = { count: 'exact', head: true } as const
      const counts = await Promise.all([
        supabase.from('dating_profiles').select('id', count).throwOnError(),
        supabase.from('dating_profiles').select('id', count).eq('is_active', true).throwOnError(),
        supabase.from('dating_matches').select('id', count).eq('is_unmatched', false).throwOnError(),
        supabase.from('dating_likes').select('id', count).throwOnError(),
      ])
      // Taken by position, so this order has to match the order of the four queries above. A
      // missing count is shown as 0.
      const [profiles, active, matches, likes] = counts.map(({ count: total }) => total ?? 0)
      return { profiles, active, matches, likes }
    },
    staleTime: 0,
  })
