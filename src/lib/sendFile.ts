import { File, type FileHandle, FileMode, Paths } from 'expo-file-system'
import { newId } from './newId'
import { findTraces } from './videoTraces'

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

/**
 * Posts a file of this device. It is read piece by piece: a video can be larger than the app's memory. Videos leave
 * without what they tell about their maker.
 */
export async function sendFile(
  uri: string,
  { address, headers, type, onProgress }: Request,
): Promise<Answer> {
  const chosen = new File(uri)
  const file = await withoutTraces(chosen, type.startsWith('video/'))
  try {
    return await file.upload(address, {
      headers: { ...headers, 'Content-Type': type },
      mimeType: type,
      onProgress: ({ bytesSent, totalBytes }) => onProgress?.(totalBytes > 0 ? bytesSent / totalBytes : 0),
    })
  } finally {
    if (file !== chosen) file.delete()
  }
}

const MOST_ZEROS = 64 * 1024

async function withoutTraces(chosen: File, isVideo: boolean) {
  const changes = await using(chosen.open(FileMode.ReadOnly), handle =>
    findTraces(
      {
        size: handle.size ?? 0,
        read: (at, length) => {
          handle.offset = at
          return handle.readBytes(length)
        },
      },
      isVideo,
    ),
  )
  if (!changes.length) return chosen

  // The member's own video in their gallery stays as it is.
  const copy = new File(Paths.cache, `upload_${newId()}`)
  await chosen.copy(copy)
  await using(copy.open(FileMode.ReadWrite), async handle => {
    for (const { at, bytes } of changes) {
      handle.offset = at
      if (typeof bytes !== 'number') handle.writeBytes(bytes)
      else {
        for (let left = bytes; left > 0; left -= MOST_ZEROS) {
          handle.writeBytes(new Uint8Array(Math.min(left, MOST_ZEROS)))
        }
      }
    }
  })
  return copy
}

async function using<T>(handle: FileHandle, run: (handle: FileHandle) => Promise<T>) {
  try {
    return await run(handle)
  } finally {
    handle.close()
  }
}
