import type { Media } from './media'

const read = async (uri: string) => (await fetch(uri)).blob()

export async function readBase64(uri: string): Promise<string> {
  const blob = await read(uri)
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onerror = () => reject(reader.error)
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '')
    reader.readAsDataURL(blob)
  })
}

/** Draws a photo anew, at most so large: it loads faster, and no longer tells where it was taken. */
export async function reencode(photo: Media, longestSide: number, quality: number): Promise<Media> {
  // Throws for a picture that this browser can't draw, and so couldn't show either.
  const picture = await createImageBitmap(await read(photo.uri))
  const share = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const canvas = document.createElement('canvas')
  canvas.width = Math.round(picture.width * share)
  canvas.height = Math.round(picture.height * share)
  canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
  picture.close()

  const isPng = photo.type === 'image/png'
  const type = isPng ? 'image/png' : 'image/jpeg'
  const blob = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality))
  if (!blob) throw new Error("This picture can't be used. Please choose another.")
  URL.revokeObjectURL(photo.uri)
  return {
    ...photo,
    uri: URL.createObjectURL(blob),
    width: canvas.width,
    height: canvas.height,
    type,
    extension: isPng ? 'png' : 'jpg',
  }
}

/** A picked video's length, which a browser gives in seconds. It must look for the end of what was just recorded. */
export async function secondsOf(uri: string, duration: number | null | undefined): Promise<number> {
  if (duration !== Number.POSITIVE_INFINITY) return duration || 0
  const video = document.createElement('video')
  return new Promise(resolve => {
    video.onerror = () => resolve(0)
    video.ondurationchange = () => {
      if (Number.isFinite(video.duration)) resolve(video.duration)
    }
    video.onloadedmetadata = () => {
      video.currentTime = Number.MAX_SAFE_INTEGER
    }
    video.src = uri
  })
}
