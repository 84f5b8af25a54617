/*
 * Downloads a picture into the app's cache and hands it to the device's media library, into one
 * album. Refusal, success and failure each end in a dialog, so a caller needs no error handling of
 * its own.
 */
import { File, Paths } from 'expo-file-system'
import { Album, Asset, requestPermissionsAsync } from 'expo-media-library'
import { alert } from './dialogs'

const ALBUM = 'Tethervow'

export const saveTitle = 'Save to Gallery'

const ownTexts = {
  refused: 'Please grant access to save photos to your gallery.',
  saved: 'Image saved to gallery!',
  failed: 'Failed to save image to gallery. Please try again.',
}

/** Puts a picture among the device's own, and tells how it went. */
export async function savePicture(url: string, texts: Partial<typeof ownTexts> = {}) {
  const { refused, saved, failed } = { ...ownTexts, ...texts }
  try {
    // To add pictures, not to see those that are there.
    const { granted } = await requestPermissionsAsync(true)
    if (!granted) {
      alert('Permission Required', refused)
      return
    }
    // Only the path is searched, so /a/cat.png?w=2 gives .png and /a/cat falls back to .jpg.
    const ending = /\.\w+$/.exec(new URL(url).pathname)?.[0] ?? '.jpg'
    const { uri } = await File.downloadFileAsync(url, new File(Paths.cache, `image_${Date.now()}${ending}`))
    const album = await Album.get(ALBUM)
    // The first save creates the album with the picture in it; later ones add to it.
    if (album) await Asset.create(uri, album)
    else await Album.create(ALBUM, [uri])
    alert('Success', saved)
  } catch (error) {
    console.error('Download image error:', error)
    alert('Error', failed)
  }
}
