import { callBackend, callProcedure, type Env } from '../_shared/databaseOnly.ts'
import { memberOnly } from '../_shared/memberOnly.ts'
import { isAddress, readPicture, UnclearPicture } from './pictures.ts'
import { type ProviderRow, providerOf } from './providers.ts'
import { type KnownFace, likeness, scores } from './scores.ts'
import { seal, unseal } from './sealed.ts'

/**
 * Finds people by their face, through the provider that staff made active.
 *
 *     { action: 'search', image, threshold? } → { matches }
 *     { action: 'store', relationshipId }     → { stored, problem? }
 *     { action: 'detect', image }             → { faceId }
 *     { action: 'compare', faceId1, faceId2, targetImage } → { similarity }
 *
 * Matches are relationships whose partner is in the image, best first. To store is to describe a partner's photo, so that
 * searches find it. To compare takes two faces that the caller had detected, and the photo of the second. Pictures are
 * sent along or named by their address when the caller uploaded them: the faces of others are searched, and neither
 * handed out nor compared one by one.
 */

/** Stands for the face in a photo in which the provider found none. */
const NO_FACE = 'PENDING_APPROVAL'
/** How many photos that were never described, as after a change of provider, one search makes up for. */
const DESCRIBED_BY_SEARCH = 5

const UNAVAILABLE = "Photos of faces can't be looked at right now. Please try again later."

const NOT_YOURS = 'You can only compare faces of your own pictures.'

const failed = (error: string) => ({ success: false, error })

export default memberOnly(async (body, member, env) => {
  const { action, image, threshold, relationshipId } = body
  const row = await activeProvider(env)
  if (!row) return failed('No active face matching provider configured')
  if (!(await callProcedure(env, 'count_face_request', { member }))) {
    return failed('You have searched by photo very often. Please try again in an hour.')
  }
  if (action === 'store' && typeof relationshipId === 'string') {
    const photo = await callProcedure(env, 'get_face_photo', { relationship: relationshipId, member })
    if (!photo) return { success: true, stored: false }
    const { stored, problem } = await describe(row, relationshipId, photo, env)
    return { success: true, stored, problem }
  }
  if (action === 'compare') return compare(row, body, member, env)
  if (typeof image !== 'string' || !image) return failed('The request is not valid.')
  if (!(await isOwnPicture(image, member, env))) return failed('Please choose a picture of your own.')

  const { face, problem, isUnclear } = await detect(row, image, env)
  if (!face)
    return failed(problem && !isUnclear ? UNAVAILABLE : (problem ?? 'Could not detect face in image'))
  if (action === 'detect') return { success: true, faceId: seal(face, member, env) }
  if (action === 'search') {
    // Whoever asks for less likeness than staff allow would see everybody.
    const least = Math.max(row.similarity_threshold, Number(threshold) || 0)
    return { success: true, matches: await search(row, face, least, member, env) }
  }
  return failed('The request is not valid.')
})

async function activeProvider(env: Env): Promise<ProviderRow | undefined> {
  const rows = await callBackend(
    env,
    'GET',
    '/rest/v1/face_matching_providers?is_active=is.true&enabled=is.true',
  )
  return (await rows.json())[0]
}

/** Callers may name a picture by its address when they uploaded it. */
const isOwnPicture = async (image: string, member: string, env: Env): Promise<boolean> =>
  !isAddress(image) || callProcedure(env, 'is_own_picture', { member, address: image })

interface Detected {
  /** What the provider calls the face in the image; empty when there is none. */
  face: string
  problem?: string
  /** The problem is the image, not the provider. */
  isUnclear?: boolean
}

async function detect(row: ProviderRow, image: string, env: Env): Promise<Detected> {
  try {
    return { face: await providerOf(row).detect(isAddress(image) ? await readPicture(image, env) : image) }
  } catch (error) {
    const problem = (error as Error).message
    if (error instanceof UnclearPicture) return { face: '', problem, isUnclear: true }
    console.error('Face detection:', problem)
    return { face: '', problem }
  }
}

/** 0 also when the two can't be compared. */
async function compare(row: ProviderRow, asked: Record<string, unknown>, member: string, env: Env) {
  const { faceId1, faceId2, targetImage } = asked
  if (typeof targetImage !== 'string') return failed('The request is not valid.')
  const [one, other] = [unseal(faceId1, member, env), unseal(faceId2, member, env)]
  if (!one || !other || !(await isOwnPicture(targetImage, member, env))) return failed(NOT_YOURS)
  if (!(await callProcedure(env, 'may_compare_faces', { member, faces: [one, other] }))) {
    return failed(NOT_YOURS)
  }
  const photo = async () => (isAddress(targetImage) ? readPicture(targetImage, env) : targetImage)
  return { success: true, similarity: await likeness(providerOf(row), one, other, photo) }
}

/** Keeps what the provider calls the face of a relationship's partner. Not stored when the photo has changed. */
async function describe(row: ProviderRow, relationship: string, photo: string, env: Env) {
  const { face, problem } = await detect(row, photo, env)
  const description = { relationship, photo, face: face || NO_FACE, service_type: row.provider_type }
  const stored: boolean = await callProcedure(env, 'store_face', description)
  return { stored, face, problem }
}

async function search(row: ProviderRow, face: string, least: number, searcher: string, env: Env) {
  const known: KnownFace[] = await callProcedure(env, 'get_faces_for_search', { searcher })
  for (const one of known.filter(({ face_service_id }) => !face_service_id).slice(0, DESCRIBED_BY_SEARCH)) {
    one.face_service_id = (await describe(row, one.relationship_id, one.face_photo_url, env)).face
  }
  const found = (await scores(providerOf(row), face, known, photo => readPicture(photo, env)))
    .filter(({ similarity }) => similarity >= least)
    .sort((one, other) => other.similarity - one.similarity)
    .slice(0, row.max_results ?? undefined)

  const relationships: { relationship_id: string }[] = await callProcedure(
    env,
    'get_relationships_for_face_search',
    {
      searcher,
      found: found.map(({ relationship_id }) => relationship_id),
    },
  )
  return found.flatMap(({ relationship_id, similarity }) =>
    relationships
      .filter(relationship => relationship.relationship_id === relationship_id)
      .map(relationship => ({ ...relationship, similarity })),
  )
}
