import { type Media, uploadMedia } from '#/lib/media'

/** The ending is what readers tell a video by, whatever the file was called on the device. */
const files = {
  photo: { extension: 'jpg', type: 'image/jpeg' },
  video: { extension: 'mp4', type: 'video/mp4' },
} as const

const randomTag = () => Math.random().toString(36).slice(7)

/** Stores a photo or video of a post or reel and gives its public address. Throws when it can't. */
export function uploadPublication(of: 'post' | 'reel', { uri, kind }: Pick<Media, 'uri' | 'kind'>) {
  const { extension, type } = files[kind]
  const path = `${of}_${Date.now()}_${randomTag()}.${extension}`
  return uploadMedia({ uri, type }, { bucket: 'media', path })
}
