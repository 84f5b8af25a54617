import { type Media, uploadMedia } from '#/lib/media'

/** The ending is what readers tell a video by, whatever the file was called on the device. */
const files = {
  photo: { extension: 'jpg', type: 'image/jpeg' },
  video: { extension: 'mp4', type: 'video/mp4' },
} as const

const randomTag = () => Math.random().toString(36).slice(7)

/** Addresses of what is stored already, so that another try sends only what is missing. */
const stored = new Map<string, string>()

/** Stores a photo or video of a post or reel and gives its public address. Throws when it can't. */
export async function uploadPublication(
  of: 'post' | 'reel',
  { uri, kind }: Pick<Media, 'uri' | 'kind'>,
  onProgress?: (share: number) => void,
) {
  const known = stored.get(uri)
  if (known) return known
  const { extension, type } = files[kind]
  const path = `${of}_${Date.now()}_${randomTag()}.${extension}`
  const address = await uploadMedia({ uri, type }, { bucket: 'media', path, onProgress })
  stored.set(uri, address)
  return address
}
