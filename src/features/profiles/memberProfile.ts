import { useQuery } from '@tanstack/react-query'
import { useEffect } from 'react'
import { openChannel } from '#/lib/liveChannel'
import { isId, newId } from '#/lib/newId'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

async function loadUserProfile(userId: string) {
  if (!isId(userId)) return null
  const { data, error } = await supabase.rpc('get_profile', { member: userId })
  if (error) {
    console.error('Failed to load user profile:', error.message)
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

const PRESENCE_MS = 30_000

/** Whether the member is here, for as long as somebody looks. Changes arrive at once, fading away by asking again. */
export function usePresence(userId: string) {
  const getUserStatus = useApp(state => state.getUserStatus)
  const { data, refetch } = useQuery({
    queryKey: ['presence', userId],
    queryFn: () => getUserStatus(userId),
    refetchInterval: PRESENCE_MS,
    staleTime: 0,
  })

  useEffect(() => {
    const read = () => void refetch()
    // The same profile can be open twice, and a channel's name belongs to one listener.
    const close = openChannel(
      `user_status:${userId}:${newId()}`,
      [{ table: 'user_status', event: '*', filter: `user_id=eq.${userId}`, hear: read }],
      { ready: read },
    )
    return () => void close()
  }, [userId, refetch])

  return data?.statusType
}
