/** Matches faces through the provider that staff made active. There is none yet. */

export interface FaceSearchMatch {
  relationshipId: string
  partnerName: string
  partnerPhone: string
  partnerUserId?: string
  relationshipType: string
  relationshipStatus: string
  userId: string
  userName: string
  userPhone: string
  facePhotoUrl: string
  similarityScore: number
}

export async function storeFaceEmbedding(_relationshipId: string, _photoUrl: string): Promise<boolean> {
  console.warn('[storeFaceEmbedding] No active face matching provider configured')
  return false
}

export async function searchByFace(_image: string, _threshold?: number): Promise<FaceSearchMatch[]> {
  console.warn('No active face matching provider configured')
  return []
}
