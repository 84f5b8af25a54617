import { File } from 'expo-file-system'

export interface Request {
  address: string
  headers: Record<string, string>
  /** The file's MIME type. */
  type: string
  /** Hears which share of the file has left, from 0 to 1. */
  onProgress?: ((share: number) => void) | undefined
}

export interface Answer {
  status: number
  body: string
}

/** Posts a file of this device. It is read piece by piece: a video can be larger than the app's memory. */
export const sendFile = (uri: string, { address, headers, type, onProgress }: Request): Promise<Answer> =>
  new File(uri).upload(address, {
    headers: { ...headers, 'Content-Type': type },
    mimeType: type,
    onProgress: ({ bytesSent, totalBytes }) => onProgress?.(totalBytes > 0 ? bytesSent / totalBytes : 0),
  })
