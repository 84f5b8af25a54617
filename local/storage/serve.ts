/*
 * Turns a stored object into an HTTP response. It finds the file by the row's version, builds the
 * headers from the row's metadata, and then settles in turn whether the client has the content
 * already, which range it wants and whether a body is due. Types that a browser might run as a
 * page get headers that keep scripts from running.
 */
import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import path from 'node:path'
import { Readable } from 'node:stream'
import { objectNotFound } from './errors'
import type { StoredObject } from './objects'

/** Types that no browser runs as a page. */
const INERT = /^(image\/(?!svg)|video\/|audio\/|application\/pdf\b)/

/** The answer with an object's content, or the part of it that was asked for. */
export async function serveObject(
  request: Request,
  object: StoredObject,
  options: { folder: string; shared: boolean },
): Promise<Response> {
  // `basename` keeps the path inside the folder, whatever the version holds.
  const file = path.join(options.folder, path.basename(object.version))
  const { size } = await stat(file).catch(() => {
    throw objectNotFound()
  })
  const { mimetype, cacheControl, eTag } = object.metadata
  const headers = new Headers({
    'content-type': mimetype,
    'cache-control': `${options.shared ? 'public' : 'private'}, ${cacheControl}`,
    etag: eTag,
    'last-modified': object.updated_at.toUTCString(),
    'accept-ranges': 'bytes',
    'x-content-type-options': 'nosniff',
  })
  if (!INERT.test(mimetype)) {
    // These files are strangers' and come from the app's own origin, where a script could act as the member.
    headers.set('content-security-policy', "sandbox; default-src 'none'; style-src 'unsafe-inline'")
    // HTML and XML are shown as text. SVG keeps its type, or it would no longer work as an image,
    // and relies on the sandbox.
    if (/html|xml/.test(mimetype) && !/^image\/svg/.test(mimetype)) headers.set('content-type', 'text/plain')
  }
  // `?download` without a value is not null but empty, and takes the object's own name.
  const download = new URL(request.url).searchParams.get('download')
  if (download !== null) headers.set('content-disposition', dispositionOf(download || object.name))

  // Comes before the range, so a client with the current content gets 304 even if it asked for a
  // part.
  if (request.headers.get('if-none-match')?.includes(eTag))
    return new Response(null, { status: 304, headers })

  const range = readRange(request.headers, size, eTag)
  if (range === 'unsatisfiable') {
    headers.set('content-range', `bytes */${size}`)
    return new Response(null, { status: 416, headers })
  }
  // `end` is inclusive: 10 bytes give 0 to 9 and a length of 10. An empty file gives 0 to -1 and a
  // length of 0, and must not reach `createReadStream`, which refuses a negative end.
  const { start, end } = range ?? { start: 0, end: size - 1 }
  headers.set('content-length', String(end - start + 1))
  if (range) headers.set('content-range', `bytes ${start}-${end}/${size}`)
  const empty = request.method === 'HEAD' || size === 0
  const body = empty ? null : (Readable.toWeb(createReadStream(file, { start, end })) as ReadableStream)
  return new Response(body, { status: range ? 206 : 200, headers })
}

function dispositionOf(name: string): string {
  // An apostrophe separates the parts of this header value, but `encodeURIComponent` leaves it as
  // it is.
  const encoded = encodeURIComponent(path.posix.basename(name)).replace(/['()*]/g, escape)
  return `attachment; filename*=UTF-8''${encoded}`
}

/** One range; a client that asks for several gets the whole. */
function readRange(headers: Headers, size: number, eTag: string) {
  const [, first, last] = headers.get('range')?.match(/^bytes=(\d*)-(\d*)$/) ?? []
  if (!first && !last) return undefined
  // The client holds part of another content, so it gets the whole file rather than a piece that
  // doesn't fit.
  const expected = headers.get('if-range')
  if (expected && expected !== eTag) return undefined
  // With 10 bytes, `-2` starts at 8, and `-20` at 0 instead of below it.
  const start = first ? Number(first) : Math.max(0, size - Number(last))
  // `7-99` of 10 bytes ends at 9. `10-` starts at 10, past that end, and is unsatisfiable.
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start > end ? 'unsatisfiable' : { start, end }
}
