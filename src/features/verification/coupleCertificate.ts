import { useQuery } from '@tanstack/react-query'
import { type Media, uploadMedia } from '#/lib/media'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { settings } from '#/lib/settings'
import { supabase } from '#/lib/supabase'
import { firstReads } from '#/state/firstReads'
import { useApp } from '#/state/store'

const keyOf = (relationshipId: string) => ['couple certificate', relationshipId]

/** The newest one; null when the couple has none, or it can't be read. */
export const useCertificate = (relationshipId: string) =>
  useQuery({
    queryKey: keyOf(relationshipId),
    queryFn: async () => {
      if (!isId(relationshipId)) return null
      const { data, error } = await supabase
        .from('couple_certificates')
        .select('id, issued_at, verification_selfie_url')
        .eq('relationship_id', relationshipId)
        .order('issued_at', { ascending: false })
        .limit(1)
        .maybeSingle()
      if (error) console.error('Failed to load certificate:', error.message)
      return data
    },
  })

/** Stores the couple's photo and issues their certificate. Throws what the member should know. */
export async function certifyCouple(relationshipId: string, photo: Media) {
  // First of all, so that no photo is left behind for nothing.
  await firstReads.get('loadRelationships')
  const isVerified = useApp
    .getState()
    .userRelationships.some(({ id, status }) => id === relationshipId && status === 'verified')
  if (!isVerified) throw new Error('Verified relationship not found')

  const selfie = await uploadMedia(
    { uri: photo.uri, type: 'image/jpeg' },
    { bucket: 'media', path: `couple_selfie_${relationshipId}_${Date.now()}.jpg` },
  )
  await supabase
    .from('couple_certificates')
    .insert({
      relationship_id: relationshipId,
      certificate_url: `${settings.webUrl}/certificates/${relationshipId}`,
      verification_selfie_url: selfie,
    })
    .throwOnError()
  await queryClient.invalidateQueries({ queryKey: keyOf(relationshipId) })
}
