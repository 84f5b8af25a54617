import type { Role } from '../platform'

/** What a client reads in `error`. */
interface ErrorBody {
  code: string
  message: string
  details: string | null
  hint: string | null
}

/** A request that can't be answered, with the status and codes of the hosted service. */
export class RestError extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message: string,
    readonly details: string | null = null,
    readonly hint: string | null = null,
  ) {
    super(message)
  }

  get body(): ErrorBody {
    return { code: this.code, message: this.message, details: this.details, hint: this.hint }
  }
}

export const malformed = (what: string, text: string) =>
  new RestError(400, 'PGRST100', `"failed to parse ${what} (${text.slice(0, 200)})"`)

const STATUS_OF_CODE: Record<string, number> = {
  '23503': 409,
  '23505': 409,
  '25006': 405,
  '42883': 404,
  '42P01': 404,
  '42P17': 500,
  P0001: 400,
  '53400': 500,
}

const STATUS_OF_CLASS: Record<string, number> = {
  '08': 503,
  '09': 500,
  '0L': 403,
  '0P': 403,
  '25': 500,
  '28': 403,
  '2D': 500,
  '38': 500,
  '39': 500,
  '3B': 500,
  '40': 500,
  '53': 503,
  '54': 500,
  '55': 500,
  '57': 500,
  '58': 500,
  F0: 500,
  HV: 500,
  P0: 500,
  XX: 500,
}

/** The HTTP status for an error that the database raised. */
export function statusOf(code: string, role: Role): number {
  if (code === '42501') return role === 'anon' ? 401 : 403
  // Procedures choose a status themselves with `errcode = 'PT404'`.
  const chosen = code.match(/^PT([2-5]\d\d)$/)?.[1]
  if (chosen) return Number(chosen)
  return STATUS_OF_CODE[code] ?? STATUS_OF_CLASS[code.slice(0, 2)] ?? 400
}
