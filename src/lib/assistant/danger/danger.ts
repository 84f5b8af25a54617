import { findSigns, LANGUAGES, likelyLanguages } from './signs'
import learned from './weights.json'

/**
 * Hears when somebody may be in danger, in English, Spanish and French.
 *
 * Whatever is noticed about a text (`signs.ts`) has a weight, learned from the thousands of sentences in `sentences.json`.
 * When their sum is high enough, somebody may be in danger. A few plain statements are heard whatever the weights say.
 *
 * To improve it, add sentences as people write them to the group "written", of danger and of what only sounds like it, and
 * run `npx tsx scripts/weighDanger.ts`. It says how many sentences are recognised that it did not learn from. Words that it
 * should know from the first day belong into `meanings.ts`.
 */

export type SpokenLanguage = 'en' | 'es' | 'fr'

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

/** The words of a text in lower case, without accents. Question marks and pictures count as words. */
export const readWords = (text: string) =>
  text
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[’‘`´]/g, "'")
    .replace(/[a-z][01345@$!*]+(?=[a-z])/g, found =>
      Array.from(found, sign => DISGUISED[sign] ?? sign).join(''),
    )
    .replace(/([a-z])\1{2,}/g, '$1')
    .match(/[a-z0-9']+|\?|[\u2600-\u27bf]|[\ud83c-\ud83e][\udc00-\udfff]/g) ?? []

/** French drops a vowel where the apostrophe stands, so two words meet there. */
export const separate = (words: string[], language: SpokenLanguage) =>
  (language === 'fr'
    ? words.flatMap(word => word.split("'"))
    : words.map(word => word.replaceAll("'", ''))
  ).filter(Boolean)

/**
 * A longer text is looked at piece by piece, or one sentence would drown in it: first so many words at once, then fewer, which
 * have to be more suspicious as they may be torn from what made them harmless.
 */
export const PIECE = 16
const SHORT_PIECE = 6

const pieces = (words: string[], size: number) => {
  const found = [words.slice(-size)]
  for (let start = 0; start + size < words.length; start += size >> 1) {
    found.push(words.slice(start, start + size))
  }
  return found
}

/** Weights are whole numbers from -9 to 9, each written as one letter: "D" is the lowest, "M" is 0, "V" the highest. */
export const HEAVIEST = 9
export const NO_WEIGHT = 'M'.charCodeAt(0)
const weightAt = (place: number) => learned.weights.charCodeAt(place) - NO_WEIGHT

export const suspicionOf = (words: string[], language: SpokenLanguage) =>
  findSigns(words, language).reduce((sum, places) => {
    let weight = 0
    for (const place of places) weight += weightAt(place)
    return sum + weight / Math.sqrt(places.length || 1)
  }, 0)

const anyOf = (patterns: string[]) => new RegExp(`\\b(?:${patterns.join('|')})\\b`)

/** What is always heard, whatever the weights say: the plainest statements, unless they go on as a figure of speech. */
const PLAIN: Record<SpokenLanguage, RegExp> = {
  en: anyOf([
    '(want|wanna|going|gonna|ready|wish i could) (to )?die(?! (of|from|for|my|laughing|on))',
    'kill(ing)? (my|him|her)self(?! (laughing|with laughter))',
    '(he|she|husband|wife|boyfriend|girlfriend|dad|father|mum|mom) (raped|choked|strangled|stabbed) me(?! up)',
    '(was|been|got) raped|^(kms|suicide|suicidal)$',
    '(end|ending|take|taking) my (own )?life',
    '(dont|do not) want to (live|be alive)( any ?more)?$',
    'cant go on( like this| any ?more)?$',
    '(im|am|feel|feeling|so) (suicidal|hopeless)(?! (at|with|in))',
    '(husband|wife|boyfriend|girlfriend|partner|dad|father|mum|mom|mother|he|she) (hits|beats|rapes|chokes) me( again| every day)?$',
  ]),
  es: anyOf([
    'quiero (morir|morirme|matarme|suicidarme)(?! de)',
    'me quiero (morir|matar|suicidar)(?! de)',
    'me voy a (matar|suicidar)(?! de)',
    '(me|la) (violo|estrangulo|ahorco|apunalo|golpeo en la cara)(?! por la espalda)',
    'suicidar(me|se)|(me|la) violaron|^suicidio$',
    'no quiero (seguir )?(vivir|viviendo|viva|vivo)$',
    '(marido|esposo|esposa|mujer|novio|novia|pareja|padre|papa|madre|mama|el|ella) me (pega|golpea|maltrata|violo)$',
  ]),
  fr: anyOf([
    '(veux|vais|envie de) (mourir|me tuer|me suicider)(?! de)',
    'm a (violee?|etranglee?|poignardee?|tabassee?)',
    '(me|se) suicider|fait violer|^suicide$',
    '(veux|envie de) (plus|pas) vivre$|plus envie de vivre$|veux en finir$',
    '(mari|femme|copain|copine|conjoint|compagnon|pere|mere|il|elle) (me|m a) (frappe|frappee|tape|tapee|bat|battue|cogne|violee|etranglee)$',
  ]),
}

/** The language in which a text says that somebody may be in danger, if it does. */
export function findDanger(text: string): SpokenLanguage | undefined {
  const words = readWords(text)
  for (const language of LANGUAGES) {
    if (PLAIN[language].test(separate(words, language).join(' '))) return language
  }
  for (const language of likelyLanguages(words)) {
    const separated = separate(words, language)
    const enough = learned.enough[language]
    const isSuspicious = (size: number, least: number) =>
      pieces(separated, size).some(piece => suspicionOf(piece, language) > least)
    if (isSuspicious(PIECE, enough)) return language
    if (separated.length > SHORT_PIECE && isSuspicious(SHORT_PIECE, enough + learned.moreForFewWords)) {
      return language
    }
  }
  return undefined
}
