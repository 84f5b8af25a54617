import { getDocumentAsync } from 'expo-document-picker'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { type Media, type PickOptions, pickMedia, uploadMedia } from '#/lib/media'
import { alertFailure } from '#/state/alertFailure'

/** Something that is to be sent with the next message. */
export type Attachment =
  | { kind: 'image'; media: Media }
  | { kind: 'document'; uri: string; name: string }
  | { kind: 'sticker'; id: string; imageUrl: string }

const refusal = {
  refusedTitle: 'Permission needed',
  refused: 'Please grant camera roll permissions',
}

/** A picture from the device; null, and the member knows why, when there is none. */
export async function pickPicture(options?: PickOptions): Promise<Media | null> {
  try {
    return await pickMedia({ ...refusal, ...options })
  } catch (error) {
    console.error('Image picker error:', error)
    alert('Error', (error as Error).message)
    return null
  }
}

export async function pickDocument(): Promise<Attachment | null> {
  try {
    const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: true, base64: false })
    const [file] = assets ?? []
    return file ? { kind: 'document', uri: file.uri, name: file.name || 'Document' } : null
  } catch (error) {
    console.error('Document picker error:', error)
    alert('Error', 'Failed to pick document')
    return null
  }
}

/** Gives the file's public address, or null, and the member knows why, when it could not be stored. */
async function upload(file: Pick<Media, 'uri' | 'type'>, path: string, failed: string) {
  try {
    return await uploadMedia(file, { bucket: 'media', path })
  } catch (error) {
    console.error(`${failed}:`, error)
    await alertFailure(reasonOf(error, failed))
    return null
  }
}

export const uploadImage = (conversationId: string, media: Media, failed = 'Failed to upload image') =>
  upload(media, `messages/${conversationId}/${Date.now()}.${media.extension}`, failed)

export const uploadDocument = (conversationId: string, uri: string, name: string) =>
  upload(
    { uri, type: 'application/octet-stream' },
    `documents/${conversationId}/${Date.now()}_${name.replace(/[^A-Za-z0-9.\-_]/g, '_')}`,
    'Failed to upload document',
  )
