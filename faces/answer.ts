/*
 * Turns the raw bytes of one request into a status and a JSON body. The bytes are parsed and
 * checked first; detecting then hands the picture to the recognizer and returns its descriptor as
 * text, while comparing needs those texts alone. Nothing is kept between calls.
 */
import { z } from 'zod'
import { fromIdentifier, similarity, toIdentifier } from './identifier'
import { describeFace, NoFace } from './recognizer'

export interface Answer {
  status: 200 | 400 | 422 | 500
  json: object
}

/** What callers may ask for. Other fields are allowed, and ignored. */
const question = z.discriminatedUnion('action', [
  z.object({ action: z.literal('detect'), image: z.string().min(1) }),
  z.object({
    action: z.literal('compare'),
    faceId1: z.string(),
    faceId2: z.string().optional(),
    /** Many faces at once, in place of `faceId2`. Answered in their order. */
    faceIds: z.array(z.string()).optional(),
  }),
])

export async function answer(body: Uint8Array): Promise<Answer> {
  const asked = question.safeParse(parse(body))
  if (!asked.success) return { status: 400, json: { error: 'The request is not valid.' } }
  const { data } = asked
  if (data.action === 'detect') return detect(Buffer.from(data.image, 'base64'))

  const face = fromIdentifier(data.faceId1)
  // An identifier that is missing or unreadable scores 0 instead of failing the request, so a bad
  // entry in `faceIds` keeps its place in the list.
  const compare = (identifier?: string) => {
    const other = fromIdentifier(identifier)
    return face && other ? similarity(face, other) : 0
  }
  return {
    status: 200,
    json: data.faceIds ? { similarities: data.faceIds.map(compare) } : { similarity: compare(data.faceId2) },
  }
}

async function detect(picture: Buffer): Promise<Answer> {
  try {
    return { status: 200, json: { faceId: toIdentifier(await describeFace(picture)) } }
  } catch (error) {
    if (error instanceof NoFace) return { status: 422, json: { error: error.message, reason: error.reason } }
    throw error
  }
}

function parse(body: Uint8Array): unknown {
  try {
    return JSON.parse(Buffer.from(body).toString())
  } catch {
    // No action matches undefined, so broken JSON ends in the same 400 as a wrong field.
    return undefined
  }
}
