/** Small services that sign-in and the app's shell lean on. */

// Telemetry

type Payload = Record<string, unknown>
type TelemetrySink = (event: string, payload: Record<string, string | number | boolean | null>) => void

const LONGEST_TEXT = 120
const SIGNED_TOKEN = /^[\w-]+\.[\w-]+\./

let sink: TelemetrySink | null = null

export function setAuthTelemetrySink(newSink: TelemetrySink | null) {
  sink = newSink
}

/** Addresses and signed tokens never reach the sink. */
function sanitise(value: unknown) {
  if (value === null || value === undefined) return null
  if (typeof value === 'boolean' || typeof value === 'number') return value
  const text = String(value).slice(0, LONGEST_TEXT)
  return text.includes('@') || SIGNED_TOKEN.test(text) ? '[redacted]' : text
}

export function logAuthEvent(event: string, payload: Payload = {}) {
  if (!sink) return
  try {
    const fields = Object.entries({ ...payload, ts: Date.now() })
    sink(event, Object.fromEntries(fields.map(([name, value]) => [name, sanitise(value)])))
  } catch {
    // Telemetry never disturbs signing in.
  }
}

// Errors

export function errorToAuthCode(error: unknown) {
  const message = (error as { message?: unknown } | null | undefined)?.message
  if (typeof error !== 'object' || typeof message !== 'string') return 'unknown'
  const text = message.toLowerCase()
  if (text.includes('network') || text.includes('fetch')) return 'network'
  if (text.includes('aborted') || text.includes('signal')) return 'aborted'
  if (text.includes('invalid refresh')) return 'invalid_refresh'
  if (text.includes('jwt')) return 'jwt'
  return 'unknown'
}

/** Tells a cancelled request from a real failure; nobody needs to hear of the former. */
export function isAbortLikeError(error: unknown) {
  const hasMessage = typeof error === 'object' && error !== null && 'message' in error
  const text = hasMessage ? (error.message ?? '') : String(error)
  return typeof text === 'string' && (text.includes('aborted') || text.includes('without reason'))
}

// Password recovery

let pendingRecovery = false

/** Set when somebody arrives through a recovery link, until the new password is set or the attempt is given up. */
export function setPendingPasswordRecovery(pending: boolean) {
  pendingRecovery = pending
}

export const hasPendingPasswordRecovery = () => pendingRecovery

export function getAndClearPendingPasswordRecovery() {
  const pending = pendingRecovery
  pendingRecovery = false
  return pending
}
