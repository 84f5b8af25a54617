import { CLUES } from './clues'
import type { SpokenLanguage } from './language'
import learned from './weights.json'
import { createReader } from './wordPatterns'

/**
 * How much a text resembles those in which somebody was in danger. What it speaks of counts, alone and in pairs, and so do
 * its words and parts of words. What each is worth was learned from sentences: `scripts/weighDanger.ts`.
 */

const CLUE_NAMES = Object.keys(CLUES) as (keyof typeof CLUES)[]
/** Beside each clue alone, each pair of them, and one that every text has. */
export const CLUE_WEIGHTS = (CLUE_NAMES.length * (CLUE_NAMES.length + 1)) / 2 + 1
/** Parts of words share this many places. */
export const PART_WEIGHTS = 16_384
const PAIR = 0.7
const PARTS = Math.SQRT2
const LONGEST_PART = 5

const readers: Partial<Record<SpokenLanguage, ReturnType<typeof createClueReader>>> = {}

const createClueReader = (language: SpokenLanguage) => {
  const patterns = CLUE_NAMES.map(name => CLUES[name][language])
  const reader = createReader({ words: {}, phrases: {}, slips: '', distinct: '' }, patterns)
  return { reader, tests: patterns.map(pattern => reader.compile([pattern])) }
}

/** FNV-1a, which spreads short texts evenly. */
const placeOf = (text: string) => {
  let hash = 2_166_136_261
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619)
  return ((hash ^ (hash >>> 15)) >>> 0) % PART_WEIGHTS
}

/** What is noticed about a simplified text: [place among the weights, how strongly]. */
export function notice(text: string, language: SpokenLanguage): [place: number, strength: number][] {
  readers[language] ??= createClueReader(language)
  const { reader, tests } = readers[language]
  const signs = reader.read(text)
  const present = tests.flatMap((test, at) => (test.test(signs) ? [at] : []))
  const found: [number, number][] = [[CLUE_WEIGHTS - 1, 1]]
  present.forEach((one, at) => {
    found.push([one, 1])
    for (const other of present.slice(at + 1)) {
      found.push([CLUE_NAMES.length + (other * (other - 1)) / 2 + one, PAIR])
    }
  })
  const length = Math.hypot(...found.map(([, strength]) => strength))
  for (const one of found) one[1] /= length

  const words = text.match(/[a-z0-9]+/g) ?? []
  const line = ` ${words.join(' ')} `
  const places = new Set<number>()
  words.forEach((word, at) => {
    places.add(placeOf(`${language}=${word}`))
    if (at) places.add(placeOf(`${language}=${words[at - 1]} ${word}`))
  })
  for (let size = 3; size <= LONGEST_PART; size += 1) {
    for (let at = 0; at + size <= line.length; at += 1)
      places.add(placeOf(language + line.slice(at, at + size)))
  }
  const strength = PARTS / Math.sqrt(places.size || 1)
  for (const place of places) found.push([CLUE_WEIGHTS + place, strength])
  return found
}

/** How suspicious a text has to be, and what a pattern adds to it. */
export const ENOUGH = 0.12
export const PATTERN = 1

let weights: Int8Array | undefined

export const suspicionOf = (text: string, language: SpokenLanguage) => {
  weights ??= Int8Array.from(atob(learned.values), sign => sign.charCodeAt(0))
  let sum = 0
  for (const [place, strength] of notice(text, language)) sum += (weights[place] ?? 0) * strength
  return sum * learned.scale
}
