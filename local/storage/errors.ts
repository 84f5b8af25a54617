import type { Context } from 'hono'
import { InvalidToken } from '../caller'
import { TooManyRequests } from '../turns'

/** A refusal with the words that clients of the hosted service know. */
export class StorageError extends Error {
  constructor(
    readonly status: 400 | 403 | 404 | 409 | 413 | 415 | 429 | 507,
    readonly title: string,
    message: string,
  ) {
    super(message)
  }
}

export const objectNotFound = () => new StorageError(404, 'not_found', 'Object not found')
export const bucketNotFound = () => new StorageError(404, 'Bucket not found', 'Bucket not found')

/** Answers 400 with the real status inside, as the hosted service does; only a too large file is a plain 413. */
export function answerError(c: Context, error: unknown) {
  const refusal = asRefusal(error)
  if (!refusal) {
    console.error('Storage request failed:', error)
    return c.json({ statusCode: '500', error: 'Internal', message: 'Internal Server Error' }, 500)
  }
  const { status, title, message } = refusal
  return c.json({ statusCode: String(status), error: title, message }, status === 413 ? 413 : 400)
}

function asRefusal(error: unknown): StorageError | undefined {
  if (error instanceof StorageError) return error
  if (error instanceof InvalidToken) return new StorageError(403, 'Unauthorized', error.message)
  if (error instanceof TooManyRequests) return new StorageError(429, 'Too many requests', error.message)
  const { code, message = '' } = error as { code?: string; message?: string }
  switch (code) {
    case '42501':
      return new StorageError(403, 'Unauthorized', message.replace(/ for table "objects"$/, ''))
    case '23505':
      return new StorageError(409, 'Duplicate', 'The resource already exists')
    case 'ENOSPC':
    case 'EDQUOT':
    case '53100':
      console.error('A file could not be stored:', message)
      return new StorageError(507, 'InsufficientStorage', 'There is no space left for files')
    // Raised by a trigger of the project.
    case 'P0001':
      return new StorageError(400, 'Refused', message)
  }
}
