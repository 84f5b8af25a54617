import {
  getPendingResultAsync,
  type ImagePickerAsset,
  type ImagePickerOptions,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  type PermissionResponse,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker'
import { alert, confirm } from './dialogs'
import { reencode, secondsOf } from './mediaFiles'
import { sendFile } from './sendFile'
import { getSupabaseAuthConfig, leaveEndedSession, supabase } from './supabase'

/** A photo or video on this device, ready to be shown and uploaded. */
export interface Media {
  uri: string
  kind: 'photo' | 'video'
  /** Its MIME type. */
  type: string
  /** What its name should end in, without the dot. */
  extension: string
  width: number
  height: number
  /** Of a video. */
  seconds?: number
}

export interface PickOptions {
  /** Photos when not given. */
  of?: 'photos' | 'videos' | 'both'
  /** Lets the member crop the photo, to this shape or any. A browser has no such step and gives it whole. */
  crop?: [number, number] | 'freely'
  /** The longest video, in seconds. */
  longest?: number
  /** Whether the front camera opens first. */
  front?: boolean
  /** From 0 to 1, how much of a photo's detail is kept. */
  quality?: number
  /** What a member reads who doesn't let the app see their photos, or use the camera. */
  refused?: string
  refusedTitle?: string
  /** Hears of a video that is larger than the backend takes, in place of the member. */
  onTooLarge?: (uri: string) => void
}

const QUALITY = 0.8
/** Enough for a phone's whole screen. */
const LONGEST_SIDE = 2048

/** What the backend stores of one file. */
export const MOST_MEGABYTES = 100

const mediaTypes = { photos: ['images'], videos: ['videos'], both: ['images', 'videos'] } as const

const pickerOptions = ({
  of = 'photos',
  crop,
  longest,
  front,
  quality = QUALITY,
}: PickOptions): ImagePickerOptions => ({
  mediaTypes: [...mediaTypes[of]],
  quality,
  allowsEditing: Boolean(crop),
  aspect: crop === 'freely' ? undefined : crop,
  videoMaxDuration: longest,
  cameraType: front ? ('front' as ImagePickerOptions['cameraType']) : undefined,
})

/** One photo or video from the library; null when the member thinks better of it or refuses access. */
export const pickMedia = async (options: PickOptions = {}): Promise<Media | null> =>
  (await choose(options, requestMediaLibraryPermissionsAsync, launchImageLibraryAsync))[0] ?? null

/** Several at once, in the order in which they were chosen. */
export const pickSeveral = (options: PickOptions = {}): Promise<Media[]> =>
  choose(options, requestMediaLibraryPermissionsAsync, picker =>
    launchImageLibraryAsync({ ...picker, allowsEditing: false, allowsMultipleSelection: true }),
  )

/** A photo or video taken now. */
export const takeMedia = async (options: PickOptions = {}): Promise<Media | null> =>
  (
    await choose(
      { refused: 'Please allow the camera in your settings to take this.', ...options },
      requestCameraPermissionsAsync,
      launchCameraAsync,
    )
  )[0] ?? null

async function choose(
  options: PickOptions,
  ask: () => Promise<PermissionResponse>,
  open: (options: ImagePickerOptions) => Promise<ImagePickerResult>,
): Promise<Media[]> {
  const kept = await takeKept(options)
  if (!kept.length && !(await ask()).granted) {
    alert(
      options.refusedTitle ?? 'Permission Required',
      options.refused ?? 'You need to allow access to your photos.',
    )
    return []
  }
  const assets = kept.length ? kept : ((await open(pickerOptions(options))).assets ?? [])
  const isTooLarge = ({ type, fileSize = 0 }: ImagePickerAsset) => type === 'video' && !fitsUpload(fileSize)
  const tooLarge = assets.find(isTooLarge)
  if (tooLarge) (options.onTooLarge ?? sayTooLarge)(tooLarge.uri)

  const fitting = assets.filter(asset => !isTooLarge(asset))
  const prepared = await Promise.allSettled(fitting.map(asset => prepare(asset, options.quality)))
  const media = prepared.flatMap(result => (result.status === 'fulfilled' ? [result.value] : []))
  if (media.length < fitting.length) sayUnreadable()
  return media
}

/**
 * Android may end the app while its camera or photo picker is open. What was chosen then is offered when the member
 * chooses again.
 */
async function takeKept({ of = 'photos' }: PickOptions) {
  const pending = await getPendingResultAsync().catch(() => null)
  const assets = (pending && 'assets' in pending && pending.assets) || []
  const fitting = assets.filter(({ type }) => of === 'both' || (type === 'video') === (of === 'videos'))
  if (!fitting.length) return []
  const isWanted = await confirm({
    title: 'Use what you chose before?',
    message: 'Tethervow was closed while you were choosing. Nothing is lost.',
    yes: 'Use it',
    no: 'Choose another',
  })
  return isWanted ? fitting : []
}

export const sayUnreadable = () =>
  alert(
    "This Picture Can't Be Read",
    "It may be damaged, or of a kind that this device can't show. Please choose another.",
  )

/** Photos are drawn smaller before they leave; a video leaves as it is. */
export const fitsUpload = (bytes: number) => bytes <= MOST_MEGABYTES * 1024 * 1024

export const sayTooLarge = () =>
  alert(
    'Video Too Large',
    `Videos can have up to ${MOST_MEGABYTES} MB. Please choose a shorter one, or record it in a lower quality.`,
  )

/** As all photos are before they are uploaded: of a size and kind that everybody can load. */
export const preparePhoto = (photo: Media) => reencode(photo, LONGEST_SIDE, QUALITY)

const extensions: Record<string, string> = { jpeg: 'jpg', quicktime: 'mov', 'svg+xml': 'svg' }

async function prepare(
  { uri, type, mimeType, width, height, duration }: ImagePickerAsset,
  quality = QUALITY,
): Promise<Media> {
  const kind = type === 'video' || mimeType?.startsWith('video/') ? 'video' : 'photo'
  const mime = mimeType ?? (kind === 'video' ? 'video/mp4' : 'image/jpeg')
  const subtype = mime.split('/')[1] ?? ''
  const media: Media = { uri, kind, type: mime, extension: extensions[subtype] ?? subtype, width, height }
  if (kind === 'video') return { ...media, seconds: await secondsOf(uri, duration) }
  // A drawn-anew GIF would stand still.
  return mime === 'image/gif' ? media : reencode(media, LONGEST_SIDE, quality)
}

interface Destination {
  bucket: string
  /** The file's place in the bucket, with its extension. */
  path: string
  /** Hears which share of the file has left, from 0 to 1. */
  onProgress?: ((share: number) => void) | undefined
}

/** Stores it and gives its public address. Throws when the backend refuses. */
export async function uploadMedia(
  { uri, type }: Pick<Media, 'uri' | 'type'>,
  { bucket, path, onProgress }: Destination,
): Promise<string> {
  const { url, anonKey } = getSupabaseAuthConfig()
  const { data } = await supabase.auth.getSession()
  const { status, body } = await sendFile(uri, {
    address: `${url}/storage/v1/object/${[bucket, ...path.split('/')].map(encodeURIComponent).join('/')}`,
    headers: {
      apikey: anonKey,
      Authorization: `Bearer ${data.session?.access_token ?? anonKey}`,
      // Or every look at the file would load it anew.
      'Cache-Control': 'max-age=3600',
    },
    type,
    onProgress,
  })
  if (status >= 400) {
    // Refused files answer 400 also where the session has been ended.
    await leaveEndedSession()
    throw refusalOf(status, body)
  }
  return supabase.storage.from(bucket).getPublicUrl(path).data.publicUrl
}

function refusalOf(status: number, body: string) {
  if (status === 413) return new Error('This file is too large.')
  let refusal: { statusCode?: string; message?: string } = {}
  try {
    refusal = JSON.parse(body)
  } catch {
    // A proxy's page, not the backend's answer.
  }
  const { statusCode = String(status), message = `The file was refused (${status}).` } = refusal
  if (statusCode === '413') return new Error('This file is too large.')
  if (statusCode === '507')
    return new Error('There is no space for new files right now. Please try again later.')
  return Object.assign(new Error(message), { statusCode })
}

export { readBase64 } from './mediaFiles'
