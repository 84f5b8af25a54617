import type { Answer, Request } from './sendFile'
import { findTraces } from './videoTraces'

/**
 * Posts a file that the member chose. Only this older way of asking tells how much has left. Videos leave without what
 * they tell about their maker.
 */
export async function sendFile(
  uri: string,
  { address, headers, type, onProgress }: Request,
): Promise<Answer> {
  const file = await withoutTraces(await (await fetch(uri)).blob(), type.startsWith('video/'))
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open('POST', address)
    for (const [name, value] of Object.entries(headers)) request.setRequestHeader(name, value)
    request.setRequestHeader('Content-Type', type)
    request.upload.onprogress = ({ loaded, total }) => onProgress?.(total > 0 ? loaded / total : 0)
    request.onload = () => resolve({ status: request.status, body: request.responseText })
    request.onerror = () => reject(new TypeError('The file could not be sent.'))
    request.send(file)
  })
}

/** Put together from pieces of the old file, which the browser need not load for it. */
async function withoutTraces(file: Blob, isVideo: boolean) {
  const read = async (at: number, length: number) =>
    new Uint8Array(await file.slice(at, at + length).arrayBuffer())
  const changes = await findTraces({ size: file.size, read }, isVideo)
  const parts: BlobPart[] = []
  let end = 0
  for (const { at, bytes } of changes) {
    const piece = typeof bytes === 'number' ? new Uint8Array(bytes) : bytes
    parts.push(file.slice(end, at), piece)
    end = at + piece.length
  }
  return changes.length ? new Blob([...parts, file.slice(end)]) : file
}
