/*
 * Reads what a client asks for in its headers: how to treat a write, whether to count, whether to
 * answer with one object, and which schema. Unknown wishes in `prefer` are ignored, while an
 * unsuitable `accept` or profile header is refused with 406.
 */
import { RestError } from './errors'

export interface Preferences {
  returning: boolean
  counted: boolean
  resolution?: 'merge' | 'ignore'
  missingAsDefault: boolean
}

export function preferencesOf(headers: Headers): Preferences {
  const wishes = new Set((headers.get('prefer') ?? '').split(',').map(wish => wish.trim()))
  // Merging wins when both resolutions are sent.
  const isMerge = wishes.has('resolution=merge-duplicates')
  return {
    returning: wishes.has('return=representation'),
    counted: ['exact', 'planned', 'estimated'].some(way => wishes.has(`count=${way}`)),
    resolution: isMerge ? 'merge' : wishes.has('resolution=ignore-duplicates') ? 'ignore' : undefined,
    missingAsDefault: wishes.has('missing=default'),
  }
}

/** Whether the client wants exactly one row, as an object. */
export function wantsOne(headers: Headers): boolean {
  const accepted = headers.get('accept') ?? '*/*'
  if (accepted.startsWith('application/vnd.pgrst.object+json') && !accepted.includes('nulls=')) return true
  // The test for a single object must come first, or an `accept` that also lists
  // `application/json` would get a list.
  if (accepted.includes('*/*') || accepted.includes('application/json')) return false
  throw new RestError(406, 'PGRST107', `None of these media types are available: ${accepted.slice(0, 200)}`)
}

export function checkSchema(headers: Headers) {
  const names = [headers.get('accept-profile'), headers.get('content-profile')]
  // A missing or empty profile header passes and means `public`.
  if (names.some(name => name && name !== 'public')) {
    throw new RestError(406, 'PGRST106', 'The schema must be one of the following: public')
  }
}
