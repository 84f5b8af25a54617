import { AuthError } from './errors'

const WINDOW_MS = 5 * 60_000
const MOST_KEYS = 10_000

/** Counts attempts by key and refuses once there were too many lately. */
export function attemptLimit(most: number) {
  const attempts = new Map<string, { count: number; since: number }>()

  const current = (key: string) => {
    const entry = attempts.get(key)
    if (entry && Date.now() - entry.since < WINDOW_MS) return entry
    attempts.delete(key)
    return undefined
  }

  return {
    check(key: string) {
      if ((current(key)?.count ?? 0) >= most) {
        throw new AuthError(429, 'over_request_rate_limit', 'Request rate limit reached')
      }
    },
    count(key: string) {
      const entry = current(key)
      if (entry) {
        entry.count++
        return
      }
      // The oldest go first; made-up names must not fill the memory.
      if (attempts.size >= MOST_KEYS) attempts.delete(attempts.keys().next().value as string)
      attempts.set(key, { count: 1, since: Date.now() })
    },
    /** Takes one attempt back. */
    forgive(key: string) {
      const entry = current(key)
      if (entry) entry.count--
    },
    forget: (key: string) => attempts.delete(key),
  }
}
