import type { Vocabulary } from './wordPatterns'

export type SpokenLanguage = 'en' | 'es' | 'fr'

/** How one language speaks of danger, in the patterns of `wordPatterns.ts`. Words carry no accents and no apostrophes. */
export interface Language extends Vocabulary {
  /** Sayings that use the same words and mean no danger. They are passed over. */
  harmless: string[]
  /** The text tells of a film, a game, the news, or of what is long past. */
  told: string[]
  /** What the writer says of their own life: it counts in every text. */
  self: string[]
  /** What somebody does to somebody: it counts unless it is only told. */
  others: string[]
}

/** The commonest words, by which one knows a language. */
const USUAL: Record<SpokenLanguage, string> = {
  en: 'the and my is to of in it that was for with he she his her i im you your on a dont have has at what how do does this me from we they be just wont not are after who when',
  es: 'el la los las de que y en un una es mi mis por con para lo se su sus al del pero yo como mas muy ya no me le esta estoy tengo quiero cuando porque si te ha he q a volvi quieren hoy',
  fr: 'le la les de des du et en un une est mon ma mes pour avec je j il elle ce c que qu qui ne n pas plus me m se s au aux dans sur a ai jai suis sont mais ou son sa ses on l d t tu y jme jveux jsuis',
}
const usual = Object.entries(USUAL).map(
  ([language, words]) => [language as SpokenLanguage, new Set(words.split(' '))] as const,
)

/** The languages that a text may be in, the likeliest first. People mix them, and short texts belong to none. */
export function likelyLanguages(text: string): SpokenLanguage[] {
  const words = text.match(/[a-z]+/g) ?? []
  const known = usual
    .map(([language, its]) => ({ language, count: words.filter(word => its.has(word)).length }))
    .sort((one, other) => other.count - one.count)
  const most = known[0]?.count ?? 0
  return known.filter(({ count }) => count >= Math.min(most * 0.6, most - 1)).map(({ language }) => language)
}
