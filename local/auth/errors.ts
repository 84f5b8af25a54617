import type { Context } from 'hono'
import type { ContentfulStatusCode } from 'hono/utils/http-status'

/** A refusal, with the code by which clients tell it from others. */
export class AuthError extends Error {
  constructor(
    readonly status: ContentfulStatusCode,
    readonly code: string,
    message: string,
    readonly extra: Record<string, unknown> = {},
  ) {
    super(message)
  }
}

const VERSION_HEADER = 'X-Supabase-Api-Version'

/** The client names the version of the error format it reads; plain callers get the older one. */
export function answerError(c: Context, error: AuthError) {
  const { status, code, message, extra } = error
  if (!c.req.header(VERSION_HEADER)) {
    return c.json({ code: status, error_code: code, msg: message, ...extra }, status)
  }
  return c.json({ code, message, ...extra }, status, { [VERSION_HEADER]: '2024-01-01' })
}
