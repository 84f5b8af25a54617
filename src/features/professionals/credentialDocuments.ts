import { getDocumentAsync } from 'expo-document-picker'
import { uploadMedia } from '#/lib/media'

export const CREDENTIALS_BUCKET = 'professional-credentials'

/** A proof that was uploaded, as applications and profiles hold it. */
export interface CredentialDocument {
  type: string
  /** The file's place in the private bucket. */
  url: string
  verified: boolean
}

/** Lets the member choose a file and stores it where only they and staff can open it. Null when none was chosen. */
export async function uploadCredential(userId: string): Promise<CredentialDocument | null> {
  const { assets } = await getDocumentAsync({
    type: ['application/pdf', 'image/*'],
    copyToCacheDirectory: true,
    base64: false,
  })
  const [file] = assets ?? []
  if (!file) return null
  const extension = file.name.split('.').at(-1) ?? ''
  const path = `${CREDENTIALS_BUCKET}/${userId}/${Date.now()}.${extension}`
  await uploadMedia(
    { uri: file.uri, type: file.mimeType || 'application/pdf' },
    { bucket: CREDENTIALS_BUCKET, path },
  )
  return { type: extension || 'pdf', url: path, verified: false }
}
