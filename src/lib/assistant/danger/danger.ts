import { english } from './english'
import { french } from './french'
import { type Language, likelyLanguages, type SpokenLanguage } from './language'
import { spanish } from './spanish'
import { ENOUGH, PATTERN, suspicionOf } from './suspicion'
import { createReader } from './wordPatterns'

/**
 * Hears when somebody may be in danger. A text is suspicious as far as it resembles what people in danger said, and more so
 * when it matches a pattern of who does what to whom. `danger.test.ts` says how many sentences are recognised that neither
 * the patterns nor the weights have seen.
 */

const LANGUAGES: Record<SpokenLanguage, Language> = { en: english, es: spanish, fr: french }

/** Letters that people write as digits or signs, so that no filter finds the word. */
const DISGUISED: Record<string, string> = {
  0: 'o',
  1: 'i',
  3: 'e',
  4: 'a',
  5: 's',
  '@': 'a',
  $: 's',
  '!': 'i',
  '*': '',
}

/** Lower case, without accents and apostrophes, and one sentence a line. */
export const simplify = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[’‘`´]/g, "'")
    .replace(/[a-z][01345@$!*]+(?=[a-z])/g, found =>
      Array.from(found, sign => DISGUISED[sign] ?? sign).join(''),
    )
    .replace(/([a-z])\1{2,}/g, '$1')
    .replace(/\.{2,}|…/g, ' ')
    .replace(/[.!?;:\n]+/g, '\n')

/** French drops a vowel where the apostrophe stands, so two words meet there. */
export const separateWords = (text: string, language: SpokenLanguage) =>
  text.replaceAll("'", language === 'fr' ? ' ' : '')

const createPatternTest = (language: SpokenLanguage) => {
  const { harmless, told, self, others } = LANGUAGES[language]
  const reader = createReader(LANGUAGES[language], [...harmless, ...told, ...self, ...others])
  const isHarmless = reader.compile(harmless, 'g')
  const [isTold, isSelf, isOther] = [told, self, others].map(list => reader.compile(list)) as [
    RegExp,
    RegExp,
    RegExp,
  ]
  return (text: string) => {
    const signs = reader.read(text).replace(isHarmless, '_')
    return isSelf.test(signs) || (isOther.test(signs) && !isTold.test(signs))
  }
}

const patternTests: Partial<Record<SpokenLanguage, (text: string) => boolean>> = {}

export const matchesPattern = (text: string, language: SpokenLanguage) => {
  try {
    patternTests[language] ??= createPatternTest(language)
  } catch {
    // Browsers of before 2023 know no lookbehind. There the weights decide alone.
    patternTests[language] = () => false
  }
  return patternTests[language](separateWords(text, language))
}

const WORDS_AT_ONCE = 40

/** A long text is looked at piece by piece, or one sentence would drown in it. */
function* pieces(text: string) {
  const words = text.split(' ')
  for (let start = 0; !start || start + WORDS_AT_ONCE / 2 < words.length; start += WORDS_AT_ONCE / 2) {
    yield words.slice(start, start + WORDS_AT_ONCE).join(' ')
  }
}

/** The language in which a text says that somebody may be in danger, if it does. */
export function findDanger(text: string): SpokenLanguage | undefined {
  const plain = simplify(text)
  const [likeliest = 'en', ...others] = likelyLanguages(plain)
  for (const piece of pieces(plain)) {
    const suspicion = suspicionOf(separateWords(piece, likeliest), likeliest)
    if (suspicion > ENOUGH) return likeliest
    if (suspicion > ENOUGH - PATTERN) {
      const language = [likeliest, ...others].find(one => matchesPattern(piece, one))
      if (language) return language
    }
  }
  return undefined
}
