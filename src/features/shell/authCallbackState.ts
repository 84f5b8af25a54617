/** What the link intake, the gate and the auth-callback screen know of a mailed account link. */

const REMEMBERED_URLS = 20
const PROCESSING_TIMEOUT_MS = 12_000

// While a link is being turned into a session, nobody is sent anywhere.

let processing = false

export function setCallbackProcessing(isProcessing: boolean) {
  processing = isProcessing
}

export const isCallbackProcessing = () => processing

export const getProcessingTimeoutMs = () => PROCESSING_TIMEOUT_MS

// Links that have done their work. They carry tokens, so only their hashes are kept.

let processedUrls: string[] = []

export function simpleHash(text: string) {
  let hash = 0
  for (let index = 0; index < text.length; index += 1) {
    hash = (Math.imul(hash, 31) + text.charCodeAt(index)) | 0
  }
  return String(Math.abs(hash))
}

export function markUrlProcessed(url: string) {
  processedUrls = [simpleHash(url), ...processedUrls].slice(0, REMEMBERED_URLS)
}

export const wasUrlProcessed = (url: string) => processedUrls.includes(simpleHash(url))

// The link that the auth-callback screen is to take up

let pendingAuthUrl: string | null = null

export function setPendingAuthUrl(url: string) {
  pendingAuthUrl = url
}

export const getPendingAuthUrl = () => pendingAuthUrl

export function clearPendingAuthUrl() {
  pendingAuthUrl = null
}

export function getAndClearPendingAuthUrl() {
  const url = pendingAuthUrl
  pendingAuthUrl = null
  return url
}
