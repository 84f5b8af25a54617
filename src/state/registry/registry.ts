import type { PostgrestError } from '@supabase/supabase-js'
import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'

/**
 * The calls that change the registry. An action makes them at once, the offline queue when the connection is back.
 * Ids are made on the device: a call that is repeated because its answer got lost changes nothing twice.
 */

/** A new row of `relationships`, as its owner fills it in. */
export interface Registration {
  id: string
  partner_name: string
  partner_phone: string
  partner_user_id?: string
  type: string
  partner_face_photo?: string
  partner_date_of_birth_month?: number
  partner_date_of_birth_year?: number
  partner_city?: string
}

export interface EndRequest {
  id: string
  relationship_id: string
  description?: string
}

/** The answer, or what the backend says as an error that can be shown. */
export async function answerOf<Result>(
  called: PromiseLike<{ data: Result; error: null } | { data: null; error: PostgrestError }>,
): Promise<Result> {
  const { data, error } = await called
  if (error) throw Object.assign(new Error(error.message), { code: error.code })
  return data
}

export async function register(row: Registration) {
  const stored = await answerOf(
    supabase.rpc('register_relationship', {
      new_id: row.id,
      name: row.partner_name,
      phone: row.partner_phone,
      relationship_type: row.type,
      partner: row.partner_user_id,
      face_photo: row.partner_face_photo,
      birth_month: row.partner_date_of_birth_month,
      birth_year: row.partner_date_of_birth_year,
      city: row.partner_city,
    }),
  )
  if (!stored?.id) {
    const message = `Phone number mismatch: The selected user's phone number does not match the provided phone number (${row.partner_phone}). Please verify you selected the correct person.`
    throw Object.assign(new Error(message), { code: '22023' })
  }
  if (row.partner_face_photo) void storeFace(stored.id)
  return stored
}

/** Nobody waits for it: a registration stands without its face. */
const storeFace = (relationshipId: string) =>
  attempt('Failed to store face embedding:', undefined, async () => {
    const { storeFaceEmbedding } = await import('#/lib/faceSearch')
    await storeFaceEmbedding(relationshipId)
  })

export const requestEnd = (request: EndRequest) =>
  answerOf(
    supabase.rpc('request_relationship_end', {
      new_id: request.id,
      relationship: request.relationship_id,
      reason: request.description,
    }),
  )

export const acceptRequest = (request: string) =>
  answerOf(supabase.rpc('accept_relationship_request', { request }))

export const rejectRequest = (request: string) =>
  answerOf(supabase.rpc('reject_relationship_request', { request }))
