import type { SpokenLanguage } from './danger'
import { MEANINGS } from './meanings'

/**
 * What is noticed about a text: its words, parts of words (which survive a typo), neighbouring words, and the meanings of
 * words, alone, in pairs and beside a word. Each of these has a place in the table of weights.
 */

/** How many places the table of weights has. Signs that share a place by chance share its weight. */
export const PLACES = 800_000

const SHORTEST_PART = 3
const LONGEST_PART = 5
/** How far apart two meanings may stand to be noticed as a pair in this order, and up to where they count as close. */
const FAR = 4
const CLOSE = 2

interface Word {
  key: number
  places: number[]
  meanings: number[]
}

const spread = (hash: number) => {
  const mixed = Math.imul(hash ^ (hash >>> 15), 0x2c1b3c6d)
  return (mixed ^ (mixed >>> 13)) >>> 0
}
const keyOf = (text: string) => {
  let hash = 2_166_136_261
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619)
  return spread(hash)
}
const placeOfPair = (kind: number, one: number, other: number) =>
  spread(Math.imul(Math.imul(one + kind * 7919, 0x9e3779b1) ^ other, 0x85ebca6b)) % PLACES

export const LANGUAGES: SpokenLanguage[] = ['en', 'es', 'fr']
const dictionaries = new Map(
  LANGUAGES.map(language => {
    const dictionary = new Map<string, number[]>()
    Object.values(MEANINGS).forEach((words, meaning) => {
      for (const word of words[language].split(' ')) {
        dictionary.set(word, [...(dictionary.get(word) ?? []), meaning])
      }
    })
    return [language, dictionary] as const
  }),
)

const meaningsOf = (word: string, language: SpokenLanguage) => {
  const dictionary = dictionaries.get(language)
  const found = new Set(dictionary?.get(word))
  for (let length = 2; length <= word.length; length += 1) {
    for (const meaning of dictionary?.get(`${word.slice(0, length)}*`) ?? []) found.add(meaning)
  }
  return [...found]
}

const REMEMBERED = 5000
const known = new Map<string, Word>()

const look = (word: string, language: SpokenLanguage): Word => {
  const name = language + word
  let found = known.get(name)
  if (!found) {
    const places = [keyOf(`${language}=${word}`) % PLACES]
    const whole = `<${word}>`
    for (let size = SHORTEST_PART; size <= LONGEST_PART; size += 1) {
      for (let at = 0; at + size <= whole.length; at += 1) {
        places.push(keyOf(language + whole.slice(at, at + size)) % PLACES)
      }
    }
    found = { key: keyOf(name), places, meanings: meaningsOf(word, language) }
    if (known.size > REMEMBERED) known.clear()
    known.set(name, found)
  }
  return found
}

/** The language whose words a text uses most; several if that is undecided. */
export const likelyLanguages = (words: string[]) => {
  const counts = LANGUAGES.map(language => words.filter(word => look(word, language).meanings.length).length)
  const most = Math.max(...counts)
  return LANGUAGES.filter((_, at) => counts[at] === most)
}

const lastSeen = new Uint32Array(PLACES)
let round = 0

/** The places of all signs in a text, each once: those of its words, and those of what they mean. */
export function findSigns(words: string[], language: SpokenLanguage) {
  round += 1
  const ofWords: number[] = []
  const ofMeanings: number[] = []
  const add = (list: number[], place: number) => {
    if (lastSeen[place] === round) return
    lastSeen[place] = round
    list.push(place)
  }
  const text = ['^', ...words, '$'].map(word => look(word, language))
  text.forEach(({ key, places, meanings }, at) => {
    for (const place of places) add(ofWords, place)
    const before = text[at - 1]
    if (before) add(ofWords, placeOfPair(1, before.key, key))
    for (const meaning of meanings) {
      add(ofMeanings, placeOfPair(2, meaning, 0))
      for (let distance = 1; distance <= FAR; distance += 1) {
        const isClose = distance <= CLOSE
        const next = text[at + distance]
        for (const other of next?.meanings ?? []) {
          add(ofMeanings, placeOfPair(isClose ? 3 : 4, meaning, other))
        }
        if (isClose && next) add(ofMeanings, placeOfPair(5, meaning, next.key))
        const previous = text[at - distance]
        if (isClose && previous) add(ofMeanings, placeOfPair(6, previous.key, meaning))
      }
    }
  })
  const all = [...new Set(text.flatMap(({ meanings }) => meanings))].sort((one, other) => one - other)
  all.forEach((one, at) => {
    for (let next = at + 1; next < all.length; next += 1) add(ofMeanings, placeOfPair(7, one, all[next] ?? 0))
  })
  return [ofWords, ofMeanings]
}
