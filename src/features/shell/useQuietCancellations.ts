/*
 * Keeps uncaught errors that look like a cancellation from being reported: through the global
 * handler of ErrorUtils where the runtime has it, and through window events where those exist.
 * Both are set up on mount and taken back on unmount.
 */
import { useEffect } from 'react'
import { isAbortLikeError } from '#/lib/authSupport'

type Handler = (error: unknown, ...rest: unknown[]) => unknown

interface Runtime {
  ErrorUtils?: { getGlobalHandler?: () => Handler | undefined; setGlobalHandler: (handler: Handler) => void }
  addEventListener?: typeof addEventListener
  removeEventListener?: typeof removeEventListener
}

const runtime = globalThis as unknown as Runtime

function dropRejection(event: PromiseRejectionEvent) {
  // Browsers name it so, too, when a video is stopped before it began.
  if (!isAbortLikeError(event.reason) && event.reason?.name !== 'AbortError') return
  event.preventDefault()
  event.stopPropagation()
}

function dropError(event: ErrorEvent) {
  // The event's message is wrapped in an Error because the check is made on errors.
  if (event.message && isAbortLikeError(new Error(event.message))) event.preventDefault()
}

/** A cancelled request is no failure: nobody hears of one that nothing caught. */
function quietCancellations() {
  const { ErrorUtils } = runtime
  const previous = ErrorUtils?.getGlobalHandler?.()
  ErrorUtils?.setGlobalHandler((error, ...rest) => {
    // Everything else still reaches the handler that was there before.
    if (!isAbortLikeError(error)) previous?.(error, ...rest)
  })
  runtime.addEventListener?.('unhandledrejection', dropRejection, true)
  runtime.addEventListener?.('error', dropError, true)

  return () => {
    // Removal must name the same function and capture flag, or the listener stays.
    runtime.removeEventListener?.('unhandledrejection', dropRejection, true)
    runtime.removeEventListener?.('error', dropError, true)
    if (previous) ErrorUtils?.setGlobalHandler(previous)
  }
}

export const useQuietCancellations = () => useEffect(quietCancellations, [])
