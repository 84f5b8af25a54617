import { createHash, randomUUID } from 'node:crypto'
import { open, rm } from 'node:fs/promises'
import path from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import busboy from 'busboy'
import { StorageError } from './errors'

export interface Bucket {
  id: string
  public: boolean
  file_size_limit: string | null
  allowed_mime_types: string[] | null
}

export interface ReceivedFile {
  version: string
  /** Where it waits until its object is stored. */
  temporaryPath: string
  size: number
  etag: string
  type: string
  cacheControl: string
  userMetadata: unknown
}

const DEFAULT_SIZE_LIMIT = 50 * 1024 * 1024

/** Writes an upload to a temporary file, whether it comes as the whole body or in a form. */
export async function receiveFile(request: Request, bucket: Bucket, folder: string): Promise<ReceivedFile> {
  if (!request.body) throw new StorageError(400, 'InvalidRequest', 'There is no file in the request')
  const body = Readable.fromWeb(request.body as ReadableStream)
  const type = request.headers.get('content-type') ?? ''
  if (/^multipart\/form-data/i.test(type)) return receiveForm(body, type, bucket, folder)

  const metadata = request.headers.get('x-metadata')
  const received = await writeFile(body, type, bucket, folder)
  return {
    ...received,
    cacheControl: readCacheControl(request.headers.get('cache-control')),
    userMetadata: readMetadata(metadata && Buffer.from(metadata, 'base64').toString()),
  }
}

type WrittenFile = Omit<ReceivedFile, 'cacheControl' | 'userMetadata'>

async function receiveForm(body: Readable, contentType: string, bucket: Bucket, folder: string) {
  const fields = new Map<string, string>()
  let writing: Promise<WrittenFile> | undefined
  try {
    const form = busboy({
      headers: { 'content-type': contentType },
      limits: { files: 1, fields: 10, fieldSize: 64 * 1024 },
    })
    form.on('field', (name, value) => fields.set(name, value))
    form.on('file', (_name, file, { mimeType }) => {
      writing = writeFile(file, mimeType, bucket, folder)
      // Thrown below, once the form is read to its end.
      writing.catch(() => {})
    })
    await pipeline(body, form)
  } catch (error) {
    await writing?.then(file => rm(file.temporaryPath, { force: true }))
    throw new StorageError(400, 'InvalidRequest', `Malformed form: ${(error as Error).message}`)
  }
  if (!writing) throw new StorageError(400, 'InvalidRequest', 'There is no file in the form')
  return {
    ...(await writing),
    cacheControl: readCacheControl(fields.get('cacheControl')),
    userMetadata: readMetadata(fields.get('metadata')),
  }
}

async function writeFile(source: Readable, contentType: string, bucket: Bucket, folder: string) {
  const type = readType(contentType)
  const limit = Number(bucket.file_size_limit ?? DEFAULT_SIZE_LIMIT)
  const version = randomUUID()
  const temporaryPath = path.join(folder, `${version}.part`)
  const hash = createHash('md5')
  const typeAllowed = isAllowed(type, bucket.allowed_mime_types)
  let size = 0
  let failure: unknown
  const noteFailure = (error: unknown) => {
    failure = error
    return undefined
  }

  // A client that is gone before the file is open is noticed when its data is read. Unheard until then, the error
  // would end the process.
  source.on('error', () => {})
  const file = await open(temporaryPath, 'wx', 0o600).catch(noteFailure)
  try {
    for await (const chunk of source) {
      size += chunk.length
      // What is refused or can't be written is read to its end all the same: a client that still sends doesn't see the
      // answer, and its next request on this connection would fail.
      if (!typeAllowed || size > limit || !file || failure) continue
      hash.update(chunk)
      await file.writeFile(chunk).catch(noteFailure)
    }
    if (!typeAllowed) {
      throw new StorageError(415, 'invalid_mime_type', `mime type ${type} is not supported`)
    }
    if (size > limit) {
      throw new StorageError(413, 'Payload too large', 'The object exceeded the maximum allowed size')
    }
    if (failure) throw failure
    await file?.sync()
  } catch (error) {
    await rm(temporaryPath, { force: true })
    throw error
  } finally {
    await file?.close()
  }
  return { version, temporaryPath, size, etag: `"${hash.digest('hex')}"`, type }
}

/** Reads what a refused client still sends, or it would not see why. */
export async function readToEnd({ body }: Request) {
  if (!body || body.locked) return
  const reader = body.getReader()
  while (!(await reader.read()).done);
}

function readType(contentType: string): string {
  const type = contentType.trim().toLowerCase()
  return /^[\w.+-]+\/[\w.+-]+(;[ \w.=+"-]*)?$/.test(type) ? type : 'application/octet-stream'
}

function isAllowed(type: string, allowed: string[] | null): boolean {
  if (!allowed?.length) return true
  const [essence = ''] = type.split(';')
  return allowed.some(pattern =>
    pattern.endsWith('/*') ? essence.startsWith(pattern.slice(0, -1)) : essence === pattern.toLowerCase(),
  )
}

/** Seconds, alone or as `max-age`. */
function readCacheControl(value: string | null | undefined): string {
  const seconds = value?.match(/^(?:max-age=)?(\d{1,9})$/)?.[1]
  return seconds ? `max-age=${seconds}` : 'no-cache'
}

function readMetadata(text: string | null | undefined): unknown {
  if (!text) return null
  try {
    return JSON.parse(text)
  } catch {
    throw new StorageError(400, 'InvalidRequest', 'The metadata is no JSON')
  }
}
