import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import type { Relationship } from '#/state/records'

type Partner = Partial<Pick<Relationship, 'partnerUserId' | 'partnerFacePhoto'>>

/** The one that partners show of themselves, or else the photo they were registered with. */
export const usePartnerPicture = (relationship: Partner | null | undefined) =>
  useProfilePicture(relationship?.partnerUserId) ?? relationship?.partnerFacePhoto
