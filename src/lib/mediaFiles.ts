import { File } from 'expo-file-system'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import type { Media } from './media'

export const readBase64 = (uri: string): Promise<string> => new File(uri).base64()

/** Draws a photo anew, at most so large: it loads faster, and no longer tells where it was taken. */
export async function reencode(photo: Media, longestSide: number, quality: number): Promise<Media> {
  const isPng = photo.type === 'image/png'
  const drawing = ImageManipulator.manipulate(photo.uri)
  if (Math.max(photo.width, photo.height) > longestSide) {
    drawing.resize(photo.width > photo.height ? { width: longestSide } : { height: longestSide })
  }
  const { uri, width, height } = await (await drawing.renderAsync()).saveAsync({
    compress: quality,
    format: isPng ? SaveFormat.PNG : SaveFormat.JPEG,
  })
  return {
    ...photo,
    uri,
    width,
    height,
    type: isPng ? 'image/png' : 'image/jpeg',
    extension: isPng ? 'png' : 'jpg',
  }
}

/** A picked video's length, which the device gives in milliseconds. */
export const secondsOf = async (_uri: string, duration: number | null | undefined) => (duration ?? 0) / 1000
