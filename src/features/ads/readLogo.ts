import { Asset } from 'expo-asset'
import { readBase64 } from '#/lib/media'

/** The app's icon as a data address; nothing when it can't be read, for documents that do without. */
export async function readLogo() {
  try {
    const { localUri, uri } = await Asset.fromModule(require('../../../assets/icon.png')).downloadAsync()
    return `data:image/png;base64,${await readBase64(localUri ?? uri)}`
  } catch (error) {
    console.warn('Failed to load logo for receipt PDF.', error)
    return ''
  }
}
