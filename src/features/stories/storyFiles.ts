import { useQuery } from '@tanstack/react-query'
import { Image } from 'expo-image'
import { inBatches } from '#/lib/inBatches'
import { uploadMedia } from '#/lib/media'
import { queryClient } from '#/lib/queryClient'
import { reachable } from '#/lib/reachable'
import { supabase } from '#/lib/supabase'

/** Only the audience of a story reaches what lies here. */
const PRIVATE_BUCKET = 'status-media'
/** Everybody does here: it steps in for stories that are for everybody. */
const PUBLIC_BUCKET = 'media'

const VALID_SECONDS = 3600
/** An address is used again until shortly before its end, so that its file comes from the device's cache. */
const HELD_MS = 50 * 60_000

const types = { jpg: 'image/jpeg', mp4: 'video/mp4' }

interface StoryFile {
  uri: string
  /** In its owner's folder. */
  name: string
  ending: keyof typeof types
  onProgress?: ((share: number) => void) | undefined
}

/** Stores a file of a story and gives its place, "<bucket>/<owner>/<file>". Throws when it can't be stored. */
export async function uploadStoryFile(
  ownerId: string,
  { uri, name, ending, onProgress }: StoryFile,
  isForEverybody: boolean,
) {
  const path = `${ownerId}/${name}.${ending}`
  const media = { uri, type: types[ending] }
  try {
    await uploadMedia(media, { bucket: PRIVATE_BUCKET, path, onProgress })
    return `${PRIVATE_BUCKET}/${path}`
  } catch (error) {
    if (!isForEverybody) throw error
    await uploadMedia(media, { bucket: PUBLIC_BUCKET, path, onProgress })
    return `${PUBLIC_BUCKET}/${path}`
  }
}

interface Place {
  bucket: string
  name: string
}

/** Where a stored path can lead, the likeliest first: a path may begin with its bucket, with two of them, or with none. */
export function placesOf(path: string): Place[] {
  const whole = path.replace(/^\/+/, '')
  const [, first = '', rest = ''] = /^([^/]*)\/+(.*)$/.exec(whole) ?? []
  const nested = rest.startsWith(`${PRIVATE_BUCKET}/`) ? rest.slice(PRIVATE_BUCKET.length + 1) : ''
  const inBoth = (name: string) => [
    { bucket: PRIVATE_BUCKET, name },
    { bucket: PUBLIC_BUCKET, name },
  ]
  const publicFirst = (name: string) => inBoth(name).reverse()

  const places =
    first === PRIVATE_BUCKET
      ? inBoth(rest)
      : first === PUBLIC_BUCKET
        ? [...publicFirst(rest), ...publicFirst(nested)]
        : [
            { bucket: first, name: rest },
            ...inBoth(whole),
            ...inBoth(rest),
            { bucket: first, name: nested },
            ...publicFirst(nested),
          ]
  const named = places
    .map(({ bucket, name }) => ({ bucket, name: name.replace(/^\/+/, '') }))
    .filter(({ bucket, name }) => bucket && name)
  return [...new Map(named.map(place => [`${place.bucket}/${place.name}`, place])).values()]
}

/** Files asked for in the same moment take one request. */
const sign = inBatches(async (paths: string[]) => {
  const { data, error } = await supabase.storage.from(PRIVATE_BUCKET).createSignedUrls(paths, VALID_SECONDS)
  if (error) throw error
  const addresses = new Map(data.map(({ path, signedUrl }) => [path, signedUrl]))
  return path => addresses.get(path) || null
})

/** Needs no signature, which only its owner would get, but has to be asked whether the file is there. */
async function publicAddressOf(name: string) {
  const { publicUrl } = supabase.storage.from(PUBLIC_BUCKET).getPublicUrl(name).data
  const { ok } = await fetch(reachable(publicUrl), { method: 'HEAD' })
  return ok ? publicUrl : null
}

async function signElsewhere({ bucket, name }: Place) {
  const { data, error } = await supabase.storage.from(bucket).createSignedUrl(name, VALID_SECONDS)
  if (error && !/not found/i.test(error.message)) throw error
  return data?.signedUrl ?? null
}

function addressAt(place: Place) {
  if (place.bucket === PUBLIC_BUCKET) return publicAddressOf(place.name)
  return place.bucket === PRIVATE_BUCKET ? sign(place.name) : signElsewhere(place)
}

/** The address from which a stored file can be loaded for an hour; null where there is none for this member. */
export async function getSignedUrlForMedia(path: string | null | undefined): Promise<string | null> {
  if (!path) return null
  if (/^https?:\/\//.test(path)) return path
  for (const place of placesOf(path)) {
    try {
      const address = await addressAt(place)
      if (address) return address
    } catch (error) {
      console.warn('Story file not reached:', error)
    }
  }
  return null
}

const fileQuery = (path: string | null | undefined) => ({
  queryKey: ['stories', 'file', path],
  queryFn: () => getSignedUrlForMedia(path),
  staleTime: HELD_MS,
  gcTime: HELD_MS,
})

export const addressOfFile = (path: string) => queryClient.fetchQuery(fileQuery(path))

/** The file's address: undefined until it is known, null when there is none. */
export const useStoryFile = (path: string | null | undefined) =>
  useQuery({ ...fileQuery(path), enabled: Boolean(path) }).data

/** Puts a picture into the device's cache. */
export async function fetchPicture(path: string) {
  const address = await addressOfFile(path)
  if (address) await Image.prefetch(reachable(address))
}
