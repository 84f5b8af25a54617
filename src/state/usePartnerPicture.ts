/*
 * Finds the picture to draw for a partner, read from their row and cached by their id, so that
 * every component asking for the same partner shares one answer.
 */
import { useQuery } from '@tanstack/react-query'
import { supabase } from '#/lib/supabase'
import type { Relationship } from './records'

type Partner = Partial<Pick<Relationship, 'partnerUserId' | 'partnerFacePhoto'>>

/** The one that partners show of themselves, or else the photo they were registered with. */
export function usePartnerPicture(relationship: Partner | null | undefined) {
  const partnerId = relationship?.partnerUserId
  const { data } = useQuery({
    queryKey: ['profile picture', partnerId],
    queryFn: async () => {
      const { data: partner } = await supabase
        .from('users')
        .select('profile_picture')
        .eq('id', partnerId ?? '')
        .maybeSingle()
        .throwOnError()
      // Null rather than undefined, which a query function may not return.
      return partner?.profile_picture ?? null
    },
    enabled: partnerId !== undefined,
  })
  // Null, loading and failure all fall through to the registered photo.
  return data ?? relationship?.partnerFacePhoto
}
