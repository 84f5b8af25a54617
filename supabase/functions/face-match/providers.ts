import { Buffer } from 'node:buffer'
import { base64Of, UnclearPicture } from './pictures.ts'

/** A row of `face_matching_providers`, with its credentials. */
export interface ProviderRow {
  provider_type: string
  similarity_threshold: number
  max_results: number | null
  azure_endpoint: string | null
  azure_subscription_key: string | null
  google_project_id: string | null
  google_credentials_json: string | null
  custom_api_endpoint: string | null
  custom_api_key: string | null
  custom_config: Record<string, unknown> | null
}

export interface Provider {
  /** What the provider calls the face in the image. Empty when it finds none. */
  detect(image: string): Promise<string>
  /** From 0 to 1. `photo` gives the known face's picture to providers that look at it again. */
  compare?(face: string, known: string, photo: () => Promise<string>): Promise<number>
  /** The same for many known faces at once, in their order. Nothing when the provider can't do that. */
  compareAll?(face: string, known: string[]): Promise<number[] | undefined>
}

const TIME_LIMIT_MS = 30_000

export function providerOf(row: ProviderRow): Provider {
  switch (row.provider_type) {
    case 'azure_face':
      return azure(row)
    case 'custom':
      return custom(row)
    case 'local':
      return { detect: async image => `local_${hash(image)}` }
    case 'aws_rekognition':
      return { detect: placeholder('aws', 'AWS Rekognition') }
    case 'google_vision':
      if (!row.google_project_id || !row.google_credentials_json) {
        throw new Error('Google project ID and credentials required')
      }
      return { detect: placeholder('google', 'Google Vision') }
    default:
      throw new Error(`Unknown provider type: ${row.provider_type}`)
  }
}

/** A service of one's own. Ours compares many faces at once; others may know only single ones. */
function custom({
  custom_api_endpoint: endpoint,
  custom_api_key: key,
  custom_config: extra,
}: ProviderRow): Provider {
  if (!endpoint || !key) throw new Error('Custom API endpoint and key required')
  const ask = async (body: object) => {
    const answer = await post(
      endpoint,
      { authorization: `Bearer ${key}` },
      JSON.stringify({ ...body, ...extra }),
    )
    const unclear = UNCLEAR[String(answer.json?.reason)]
    if (unclear) throw new UnclearPicture(unclear)
    if (!answer.isOk) throw new Error(`Custom API error: ${answer.status}`)
    return answer.json
  }
  return {
    detect: async image => {
      const answer = await ask({ image: base64Of(image), action: 'detect' })
      return answer.faceId || answer.face_id || `custom_${Date.now()}`
    },
    compare: async (face, known, photo) => {
      const targetImage = base64Of(await photo())
      const answer = await ask({ action: 'compare', faceId1: face, faceId2: known, targetImage })
      return answer.similarity || answer.confidence || 0
    },
    compareAll: async (face, known) => {
      const answer = await ask({ action: 'compare', faceId1: face, faceIds: known }).catch(() => undefined)
      return answer?.similarities?.length === known.length ? answer.similarities : undefined
    },
  }
}

/** Its names for faces expire within a day, so a known face is looked for again in its photo. */
function azure({ azure_endpoint: address, azure_subscription_key: key }: ProviderRow): Provider {
  if (!address || !key) throw new Error('Azure endpoint and subscription key required')
  const ask = async (path: string, body: string | Uint8Array<ArrayBuffer>) => {
    const endpoint = `${address.replace(/\/$/, '')}/face/v1.0/${path}`
    const answer = await post(endpoint, { 'ocp-apim-subscription-key': key }, body)
    if (answer.isOk) return answer.json
    throw new Error(
      answer.json?.error?.innererror?.code === 'UnsupportedFeature'
        ? 'Azure Face API feature approval required'
        : `Azure Face API error: ${answer.status}`,
    )
  }
  const detect = async (image: string) => {
    const faces = await ask('detect?returnFaceId=true', Buffer.from(base64Of(image), 'base64'))
    return faces[0]?.faceId ?? ''
  }
  return {
    detect,
    compare: async (face, _known, photo) => {
      const found = await detect(await photo())
      if (!found) return 0
      const { isIdentical, confidence } = await ask(
        'verify',
        JSON.stringify({ faceId1: face, faceId2: found }),
      )
      if (isIdentical === undefined) return 0
      return confidence || (isIdentical ? 0.8 : 0.2)
    },
  }
}

/** Why a service of our kind finds no face to describe, and what whoever chose the picture reads. */
const UNCLEAR: Record<string, string> = {
  no_face: 'No face was found in the picture.',
  unclear_face: 'The face in the picture is not clear enough.',
  several_faces: 'The picture shows more than one face. Please choose one with a single person.',
  no_picture: 'This file is not a picture.',
}

/**
 * Errors are made of our own words, because members and staff read them: an address that staff chose could answer with
 * anything. And a redirect would take the key elsewhere.
 */
async function post(url: string, headers: Record<string, string>, body: string | Uint8Array<ArrayBuffer>) {
  const response = await fetch(url, {
    method: 'POST',
    headers: {
      ...headers,
      'content-type': typeof body === 'string' ? 'application/json' : 'application/octet-stream',
    },
    body,
    redirect: 'error',
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  }).catch(() => {
    throw new Error('The provider could not be reached')
  })
  const json = await response.json().catch(() => undefined)
  return { isOk: response.ok && json !== undefined, status: response.status, json }
}

const placeholder = (prefix: string, name: string) => async () => {
  console.warn(`${name} integration is not available`)
  return `${prefix}_${Date.now()}`
}

/** Tells texts apart, not faces. */
function hash(text: string) {
  let value = 0
  for (let i = 0; i < Math.min(text.length, 1000); i++) value = (31 * value + text.charCodeAt(i)) | 0
  return Math.abs(value).toString(36)
}
