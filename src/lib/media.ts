import {
  type ImagePickerAsset,
  type ImagePickerOptions,
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  type PermissionResponse,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker'
import { alert } from './dialogs'
import { readBytes, reencode, secondsOf } from './mediaFiles'
import { supabase } from './supabase'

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
}

const QUALITY = 0.8
/** Enough for a phone's whole screen. */
const LONGEST_SIDE = 2048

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
  if (!(await ask()).granted) {
    alert(
      options.refusedTitle ?? 'Permission Required',
      options.refused ?? 'You need to allow access to your photos.',
    )
    return []
  }
  const { assets } = await open(pickerOptions(options))
  return Promise.all((assets ?? []).map(asset => prepare(asset, options.quality)))
}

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
}

/** Stores it and gives its public address. Throws when the backend refuses. */
export async function uploadMedia(
  media: Pick<Media, 'uri' | 'type'>,
  { bucket, path }: Destination,
): Promise<string> {
  const files = supabase.storage.from(bucket)
  const { error } = await files.upload(path, await readBytes(media.uri), { contentType: media.type })
  if (error) throw error.statusCode === '413' ? new Error('This file is too large.') : error
  return files.getPublicUrl(path).data.publicUrl
}

export { readBase64 } from './mediaFiles'
