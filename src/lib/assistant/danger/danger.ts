import { findSigns, LANGUAGES, likelyLanguages, PLACES } from './signs'
import { learnedWeights } from './weights'

/**
 * Hears when somebody may be in danger, in English, Spanish and French.
 *
 * A text is harmless only if each of its sentences is. So each is weighed by itself and together with the next one: whatever
 * is noticed about it (`signs.ts`) has a weight, learned from the folder `texts`. A few plain statements are heard whatever
 * the weights say.
 *
 * To improve it, add texts as people write them to that folder, of danger and of what only sounds like it, a text a line, and
 * run `npx tsx scripts/weighDanger.ts`. It says how many texts are recognised that it did not learn from. Words that it should
 * know from the first day belong into `meanings.ts`.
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

/** Texts with more words are long. They have more sentences that may sound wrong, so they need a higher sum. */
export const LONG_FROM = 25
/** A sentence with more words is taken apart where it goes on. */
const LONGEST_SENTENCE = 22
const SHORTEST_PART = 10
const GOES_ON = /\s+(?=(?:and|but|so|because|then|y|pero|porque|luego|et|mais|que|parce|puis)\s)/gi

// Older browsers don't know how to look behind in a pattern, and would refuse the whole script.
const sentencesIn = (text: string) => text.replace(/([.!?…]["»”)]*)\s+/g, '$1\n').split('\n')
const partsIn = (sentence: string) =>
  sentence
    .replace(/([,;:])\s+/g, '$1\n')
    .replace(GOES_ON, '\n')
    .split('\n')

const countWords = (text: string) => text.split(/\s+/).length

export function sentencesOf(text: string): string[] {
  return sentencesIn(text).flatMap(sentence => {
    if (countWords(sentence) <= LONGEST_SENTENCE) return sentence.trim() ? [sentence] : []
    const parts: string[] = []
    let part = ''
    for (const next of partsIn(sentence)) {
      part = part ? `${part} ${next}` : next
      if (countWords(part) < SHORTEST_PART) continue
      parts.push(part)
      part = ''
    }
    return part ? [...parts, part] : parts
  })
}

/** People who write without any full stop still get no piece that one statement would drown in. */
const MOST_WORDS = 40
const cut = (words: string[]) => {
  if (words.length <= MOST_WORDS) return [words]
  const pieces: string[][] = []
  for (let start = 0; start + 12 < words.length; start += 12) pieces.push(words.slice(start, start + 24))
  return pieces
}

/** The words of each sentence, and of each two neighbours. */
export function piecesOf(sentences: string[], language: SpokenLanguage): string[][] {
  const each = sentences.map(text => separate(readWords(text), language)).filter(({ length }) => length)
  const pairs = each.slice(1).map((words, at) => [...(each[at] ?? []), ...words])
  return [...each, ...pairs].flatMap(cut)
}

/** Weights are whole numbers from -9 to 9, written from "D" to "V". A number in between stands for as many without one. */
export const HEAVIEST = 9
export const NO_WEIGHT = 'M'.charCodeAt(0)

function readWeights(written: string) {
  const weights = new Int8Array(PLACES)
  let place = 0
  for (const [found] of written.matchAll(/\d+|[D-V]/g)) {
    const skipped = Number(found)
    if (Number.isNaN(skipped)) {
      weights[place] = found.charCodeAt(0) - NO_WEIGHT
      place += 1
    } else place += skipped
  }
  return weights
}
let weights: Int8Array | undefined

/** The sum of what is noticed. Each kind of sign counts by its root, or long pieces would outweigh short ones. */
export const weigh = (signs: ArrayLike<number>[], table: ArrayLike<number>) => {
  let sum = 0
  for (const places of signs) {
    let weight = 0
    for (let at = 0; at < places.length; at += 1) weight += table[places[at] ?? 0] ?? 0
    sum += weight / Math.sqrt(places.length || 1)
  }
  return sum
}

/** How much one piece adds to the suspicion: next to nothing when it sounds harmless, and never less than nothing. */
export const suspicion = (sum: number) => (sum > 30 ? sum : Math.log1p(Math.exp(sum)))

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
  const learned = learnedWeights()
  if (!learned) return undefined
  weights ??= readWeights(learned.weights)
  const table = weights
  const sentences = sentencesOf(text)
  return likelyLanguages(words).find(language => {
    const { usual, short, long } = learned.languages[language]
    const sum = piecesOf(sentences, language).reduce(
      (all, piece) => all + suspicion(weigh(findSigns(piece, language), table) * learned.unit + usual),
      0,
    )
    return sum > (words.length < LONG_FROM ? short : long)
  })
}
