import { AuthError } from './errors'

const WINDOW_MS = 5 * 60_000
const MOST_KEYS = 10_000

/** Counts failures by key and refuses once there were too many lately. Successes cost nothing. */
export function failureLimit(most: number) {
  const failures = new Map<string, { count: number; since: number }>()

  const current = (key: string) => {
    const entry = failures.get(key)
    if (entry && Date.now() - entry.since < WINDOW_MS) return entry
    failures.delete(key)
    return undefined
  }

  return {
    check(key: string) {
      if ((current(key)?.count ?? 0) >= most) {
        throw new AuthError(429, 'over_request_rate_limit', 'Request rate limit reached')
      }
    },
    failed(key: string) {
      const entry = current(key)
      if (entry) {
        entry.count++
        return
      }
      // The oldest go first; made-up names must not fill the memory.
      if (failures.size >= MOST_KEYS) failures.delete(failures.keys().next().value as string)
      failures.set(key, { count: 1, since: Date.now() })
    },
    forget: (key: string) => failures.delete(key),
  }
}
