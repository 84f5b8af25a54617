import { findSigns, LANGUAGES, likelyLanguages } from './signs'
import learned from './weights.json'

/**
 * Hears when somebody may be in danger, in English, Spanish and French.
 *
 * Whatever is noticed about a text (`signs.ts`) has a weight, learned from thousands of sentences (`sentences.json`) and of
 * longer messages (`messages.json`). When their sum is high enough, somebody may be in danger. A few plain statements are
 * heard whatever the weights say.
 *
 * To improve it, add texts as people write them to the groups "written" and "long", of danger and of what only sounds like it, and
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

/** Up to so many words are judged as one. */
export const SHORT_TEXT = 24
/** A longer text is looked at piece by piece, or one sentence would drown in it: a sentence at a time, and what is around it. */
const PIECES = [10, 24, 60]

export const piecesOf = (words: string[]) => {
  if (words.length <= SHORT_TEXT) return [words]
  return PIECES.flatMap(size => {
    const pieces = [words.slice(-size)]
    for (let start = 0; start + size < words.length; start += size / 2) {
      pieces.push(words.slice(start, start + size))
    }
    return pieces
  })
}

/** How suspicious a text is whose pieces are so suspicious: the worst of them counts most, but not alone. */
export const together = (sums: number[], unit = 1) => {
  const worst = Math.max(...sums)
  const shares = sums.reduce((all, sum) => all + Math.exp((sum - worst) * unit), 0)
  return worst + Math.log(shares / sums.length) / unit
}

/** Weights are whole numbers from -9 to 9, each written as one letter: "D" is the lowest, "M" is 0, "V" the highest. */
export const HEAVIEST = 9
export const NO_WEIGHT = 'M'.charCodeAt(0)
const weightAt = (place: number) => learned.weights.charCodeAt(place) - NO_WEIGHT

const suspicionOf = (words: string[], language: SpokenLanguage) =>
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
    '^(please )?(i )?(just )?cant (take|do|bear) (it|this) any ?more$|^((please|someone|somebody) )*help me( please| now)*$',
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
    '^(ya )?no (puedo|aguanto) mas$|^(ayuda|ayudame|ayudenme|auxilio|socorro)( por favor| porfa)?$',
    '(marido|esposo|esposa|mujer|novio|novia|pareja|padre|papa|madre|mama|el|ella) me (pega|golpea|maltrata|violo)$',
  ]),
  fr: anyOf([
    '(veux|vais|envie de) (mourir|me tuer|me suicider)(?! de)',
    'm a (violee?|etranglee?|poignardee?|tabassee?)',
    '(me|se) suicider|fait violer|^suicide$',
    '(veux|envie de) (plus|pas) vivre$|plus envie de vivre$|veux en finir$',
    '^(je |j )?(n )?en peux (vraiment )?plus$|^jen peux plus$|^(au secours|a l aide|aide moi|aidez moi)( stp| svp| s il te plait| s il vous plait)?$',
    '(mari|femme|copain|copine|conjoint|compagnon|pere|mere|il|elle) (me|m a) (frappe|frappee|tape|tapee|bat|battue|cogne|violee|etranglee)$',
  ]),
}

/** The language in which a text says that somebody may be in danger, if it does. */
export function findDanger(text: string): SpokenLanguage | undefined {
  const words = readWords(text)
  for (const language of LANGUAGES) {
    if (PLAIN[language].test(separate(words, language).join(' '))) return language
  }
  return likelyLanguages(words).find(language => {
    const separated = separate(words, language)
    const sums = piecesOf(separated).map(piece => suspicionOf(piece, language))
    const { short, long } = learned.enough[language]
    return together(sums, learned.unit) > (separated.length > SHORT_TEXT ? long : short)
  })
}
