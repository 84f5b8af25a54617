import type { Answer, Request } from './sendFile'

/** Posts a file that the member chose. Only this older way of asking tells how much has left. */
export async function sendFile(
  uri: string,
  { address, headers, type, onProgress }: Request,
): Promise<Answer> {
  const file = await (await fetch(uri)).blob()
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
