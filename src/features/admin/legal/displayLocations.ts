import { asSentence } from '#/lib/text'

const marks: Record<string, string> = {
  signup: '\u{1F464}',
  settings: '\u2699\uFE0F',
  search: '\u{1F50D}',
  relationship: '\u2764\uFE0F',
}

/** Where the app can show a legal document. */
export const displayLocations = Object.keys(marks)

/** As staff see it: a mark and the place's name. */
export const locationLabel = (location: string) => `${marks[location] ?? '\u{1F4CC}'} ${asSentence(location)}`
