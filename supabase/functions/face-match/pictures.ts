import { Buffer } from 'node:buffer'
import type { Env } from '../_shared/databaseOnly.ts'

/** The picture shows no face that could be looked for; its message says why, to whoever chose it. */
export class UnclearPicture extends Error {}

const LARGEST_PICTURE = 10 * 1024 * 1024
const TIME_LIMIT_MS = 15_000

/**
 * A picture that callers name by its public address, as a data URL. It is read from the project's own storage by
 * bucket and path, whatever host the address names.
 */
export async function readPicture(address: string, env: Env): Promise<string> {
  const [, file] = new URL(address).pathname.split('/storage/v1/object/public/')
  if (!file) throw new UnclearPicture('Only pictures in our own storage can be read')
  const response = await fetch(`${env.SUPABASE_URL}/storage/v1/object/public/${file}`, {
    redirect: 'error',
    signal: AbortSignal.timeout(TIME_LIMIT_MS),
  })
  if (!response.ok) throw new UnclearPicture('The picture could not be read.')
  const parts: Uint8Array[] = []
  let size = 0
  for await (const part of response.body as unknown as AsyncIterable<Uint8Array>) {
    size += part.length
    if (size > LARGEST_PICTURE) throw new UnclearPicture('The picture is too large.')
    parts.push(part)
  }
  const type = response.headers.get('content-type') ?? 'image/jpeg'
  return `data:${type};base64,${Buffer.concat(parts).toString('base64')}`
}

export const isAddress = (image: string) => /^https?:\/\//i.test(image)

/** What follows the first comma of a data URL; any other text whole. */
export const base64Of = (image: string) => image.slice(image.indexOf(',') + 1)
