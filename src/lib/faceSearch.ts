import { allPages } from './allPages'
import { askFunction } from './askFunction'
import { attempt } from './attempt'
import { readBase64 } from './media'
import { supabase } from './supabase'
import { pause } from './timing'

/** Finds people in the registry by a photo of their face, through the provider that staff made active. */

/** A relationship whose partner is in the photo. */
export interface FaceSearchMatch {
  relationshipId: string
  partnerName: string
  partnerPhone: string
  partnerUserId?: string
  relationshipType: string
  relationshipStatus: string
  /** The member who registered it. */
  userId: string
  userName: string
  userPhone: string
  facePhotoUrl: string
  /** From 0 to 1. */
  similarityScore: number
}

interface Match {
  relationship_id: string
  partner_name: string | null
  partner_phone: string | null
  partner_user_id: string | null
  relationship_type: string
  relationship_status: string
  user_id: string
  user_name: string | null
  user_phone: string | null
  face_photo_url: string
  similarity: number
}

type Question =
  | { action: 'detect'; image: string }
  | { action: 'compare'; faceId1: string; faceId2: string; targetImage: string }
  | { action: 'search'; image: string; threshold?: number }
  | { action: 'store'; relationshipId: string }

interface Answer {
  faceId?: string
  similarity?: number
  matches?: Match[]
  stored?: boolean
  /** Why the provider found no face in a photo. */
  problem?: string
}

const NO_PROVIDER = 'No active face matching provider configured'
const PROVIDER_KNOWN_FOR_MS = 300_000

let providerKnownUntil = 0

/** Asked before a photo is sent. That there is one is remembered for five minutes; that there is none isn't. */
async function hasProvider(): Promise<boolean> {
  if (Date.now() < providerKnownUntil) return true
  const { data, error } = await supabase
    .from('face_matching_providers')
    .select('name')
    .eq('is_active', true)
    .eq('enabled', true)
    .maybeSingle()
    // Somebody waits: that there is no connection is said at once.
    .retry(false)
  if (error) throw error
  if (!data) return false
  providerKnownUntil = Date.now() + PROVIDER_KNOWN_FOR_MS
  return true
}

const ask = (body: Question) => askFunction<Answer>('face-match', body, 'Face matching gave no answer')

/** A picture on this device is sent along; an address in our storage, a data URL or base64 text goes as it is. */
const toImage = async (image: string) =>
  /^(file|content|blob|ph|assets-library):/i.test(image)
    ? `data:image/jpeg;base64,${await readBase64(image)}`
    : image

/** The face in an image, for `compareFaces` alone. Nothing when there is no clear one. */
export const extractFaceFeatures = (image: string): Promise<string | undefined> =>
  attempt('Error extracting face features:', undefined, async () => {
    if (await hasProvider()) return (await ask({ action: 'detect', image: await toImage(image) })).faceId
    console.warn(NO_PROVIDER)
  })

/**
 * How alike two faces of `extractFaceFeatures` are, from 0 to 1; takes the photo of the second as well. 0 when they
 * can't be compared. Only the couple can compare a photo that is in the registry.
 */
export const compareFaces = (faceId1: string, faceId2: string, photo: string): Promise<number> =>
  attempt('Error comparing faces:', 0, async () => {
    if (!(await hasProvider())) return 0
    const targetImage = await toImage(photo)
    return (await ask({ action: 'compare', faceId1, faceId2, targetImage })).similarity ?? 0
  })

/** Lets a relationship's partner be found by the photo that it was registered with. */
export const storeFaceEmbedding = async (relationshipId: string): Promise<boolean> =>
  (await store(relationshipId)).stored

const store = (relationshipId: string): Promise<{ stored: boolean; problem?: string | undefined }> =>
  attempt('[storeFaceEmbedding] Error storing face embedding:', { stored: false }, async () => {
    if (await hasProvider()) {
      const { stored = false, problem } = await ask({ action: 'store', relationshipId })
      return { stored, problem }
    }
    console.warn(`[storeFaceEmbedding] ${NO_PROVIDER}`)
    return { stored: false }
  })

/** Best match first. `threshold` can ask for more likeness than the provider's setting, not for less. */
export const searchByFace = (image: string, threshold?: number): Promise<FaceSearchMatch[]> =>
  attempt('Error searching by face:', [], () => findByFace(image, threshold))

/** The same for those who must tell a failed search from one that found nobody. */
export async function findByFace(image: string, threshold?: number): Promise<FaceSearchMatch[]> {
  if (!(await hasProvider())) throw new Error(NO_PROVIDER)
  const { matches = [] } = await ask({ action: 'search', image: await toImage(image), threshold })
  return matches.map(toMatch)
}

const toMatch = (match: Match): FaceSearchMatch => ({
  relationshipId: match.relationship_id,
  partnerName: match.partner_name ?? '',
  partnerPhone: match.partner_phone ?? '',
  partnerUserId: match.partner_user_id ?? undefined,
  relationshipType: match.relationship_type,
  relationshipStatus: match.relationship_status,
  userId: match.user_id,
  userName: match.user_name ?? '',
  userPhone: match.user_phone ?? '',
  facePhotoUrl: match.face_photo_url,
  similarityScore: match.similarity,
})

const AT_ONCE = 5
const PAUSE_MS = 1000

export interface Regeneration {
  success: number
  failed: number
  errors: string[]
}

/** Describes every partner's photo anew, as after a change of provider. For staff; takes minutes. */
export async function regenerateAllFaceEmbeddings(): Promise<Regeneration> {
  try {
    if (!(await hasProvider())) throw new Error(NO_PROVIDER)
    const rows = await allPages((from, to) =>
      supabase.from('relationships').select('id').neq('partner_face_photo', '').order('id').range(from, to),
    )
    console.log(`Regenerating face embeddings for ${rows.length} relationships...`)
    const result: Regeneration = { success: 0, failed: 0, errors: [] }
    for (let start = 0; start < rows.length; start += AT_ONCE) {
      if (start > 0) await pause(PAUSE_MS)
      await Promise.all(
        rows.slice(start, start + AT_ONCE).map(async ({ id }) => {
          const { stored, problem } = await store(id)
          result[stored ? 'success' : 'failed']++
          if (!stored) result.errors.push(`Failed to store embedding for relationship ${id}`)
          // The photo stays, and is tried again with the next regeneration.
          else if (problem) result.errors.push(`No face for relationship ${id}: ${problem}`)
        }),
      )
    }
    console.log(`Regeneration complete: ${result.success} succeeded, ${result.failed} failed`)
    return result
  } catch (error) {
    console.error('Error regenerating face embeddings:', error)
    throw error
  }
}
