/*
 * Reads a member's profile and the viewer's relationship to them as two queries, each cached under
 * its own key. The profile comes from a database function and is reshaped from its row, while the
 * relationship comes from a loader in the app's store. With staleTime 0, cached data shows at once
 * and a new mount still fetches again.
 */
import { useQuery } from '@tanstack/react-query'
import { isId } from '#/lib/newId'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

async function loadUserProfile(userId: string) {
  // A malformed id ends like an unknown member, without a request.
  if (!isId(userId)) return null
  const { data, error } = await supabase.rpc('get_profile', { member: userId })
  if (error) {
    console.error('Failed to load user profile:', error.message)
    // Rethrown so that the query reports an error; null would read as a missing member.
    throw error
  }
  const [row] = data
  if (!row) return null
  return {
    id: row.id,
    fullName: row.full_name ?? '',
    profilePicture: row.profile_picture ?? undefined,
    verifications: { phone: row.phone_verified, email: row.email_verified, id: row.id_verified },
    postCount: row.post_count,
    followerCount: row.follower_count,
    followingCount: row.following_count,
  }
}

export type MemberProfile = NonNullable<Awaited<ReturnType<typeof loadUserProfile>>>

/** Null when there is no such member, or none that the viewer may see. */
export const useMemberProfile = (userId: string) =>
  useQuery({ queryKey: ['member', userId], queryFn: () => loadUserProfile(userId), staleTime: 0 })

/** The relationship that search shows of this member too. */
export function useMemberRelationship(userId: string) {
  const load = useApp(state => state.loadMemberRelationship)
  return useQuery({ queryKey: ['member relationship', userId], queryFn: () => load(userId), staleTime: 0 })
}
