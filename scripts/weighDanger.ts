import { readFileSync, writeFileSync } from 'node:fs'
import {
  HEAVIEST,
  NO_WEIGHT,
  PIECE,
  readWords,
  type SpokenLanguage,
  separate,
} from '#/lib/assistant/danger/danger'
import { findSigns, PLACES } from '#/lib/assistant/danger/signs'

/**
 * Learns anew what the signs of danger weigh (`npx tsx scripts/weighDanger.ts`), after sentences or meanings were added.
 * From the group "unseen" it learns nothing, so that the tests can measure on it.
 *
 * It first learns several times with a part of the group "written" held back, to see how strangers would fare, and chooses
 * from that how high a sum has to be. Neighbouring sentences are held back together: they mostly have the same author. The
 * group "practice" is only learned from: it has many pairs that are hard to tell apart, unlike what people usually write.
 */

const FOLDER = 'src/lib/assistant/danger'
const PARTS = 8
/**
 * The share of the harmless sentences in "written" that may be taken for danger. Many of them were chosen to mislead, so
 * among what people usually write it is far less. A higher share means that fewer people in danger are overheard.
 */
const FALSE_ALARMS = 0.045
/** How much more suspicious a few words have to be that were cut from a longer text. */
const MORE_FOR_FEW_WORDS = 0.6
/** How closely the weights follow single sentences. */
const CLOSENESS = 1
const ROUNDS = 15
/** A sign that fewer sentences have is no sign. */
const FEWEST = 2

interface Example {
  language: SpokenLanguage
  isDanger: boolean
  /** With which others it is held back. */
  part: number | undefined
  words: string[]
  signs: number[][]
}
type Sentences = Record<string, Record<'danger' | 'harmless', Record<SpokenLanguage, string[]>>>

const withSigns = (words: string[], language: SpokenLanguage) => ({
  language,
  words,
  signs: findSigns(words, language),
})

const { unseen: _, ...groups }: Sentences = JSON.parse(readFileSync(`${FOLDER}/sentences.json`, 'utf8'))
const examples = Object.entries(groups).flatMap(([group, kinds]) =>
  Object.entries(kinds).flatMap(([kind, languages]) =>
    Object.entries(languages).flatMap(([name, texts]) => {
      const language = name as SpokenLanguage
      return texts.map(
        (text, at): Example => ({
          ...withSigns(separate(readWords(text), language), language),
          isDanger: kind === 'danger',
          part: group === 'written' ? Math.floor((at / texts.length) * PARTS) : undefined,
        }),
      )
    }),
  ),
)

const sumOf = (weights: Float64Array, { signs }: Example) =>
  signs.reduce((sum, places) => {
    let weight = 0
    for (const place of places) weight += weights[place] ?? 0
    return sum + weight / Math.sqrt(places.length || 1)
  }, 0)

/** Every second short sentence of danger again, in the midst of harmless words, as people say the worst in passing. */
const saidInPassing = (from: Example[]) => {
  const harmlessIn = (language: SpokenLanguage) =>
    from.filter(example => !example.isDanger && example.language === language)
  const harmless = { en: harmlessIn('en'), es: harmlessIn('es'), fr: harmlessIn('fr') }
  return from
    .filter(({ isDanger, words }) => isDanger && words.length < PIECE - 3)
    .flatMap((example, at): Example[] => {
      if (at % 2) return []
      const others = harmless[example.language]
      const other = others[(at * 13) % others.length]?.words ?? []
      const room = PIECE - example.words.length
      const words =
        at % 4 ? [...example.words, ...other.slice(0, room)] : [...other.slice(-room), ...example.words]
      return [{ ...example, ...withSigns(words, example.language) }]
    })
}

/** A support vector machine, by dual coordinate descent: each example in turn moves the weights until it is on its side. */
function learn(sentences: Example[]) {
  const from = [...sentences, ...saidInPassing(sentences)]
  const weights = new Float64Array(PLACES)
  const pulls = new Float64Array(from.length)
  const slack = 1 / (2 * CLOSENESS)
  let usual = 0
  let random = 1
  const order = from.map((_, at) => at)
  for (let round = 0; round < ROUNDS; round += 1) {
    for (let at = order.length - 1; at > 0; at -= 1) {
      random = (Math.imul(random, 1_664_525) + 1_013_904_223) >>> 0
      const other = Math.floor((random / 2 ** 32) * (at + 1))
      ;[order[at], order[other]] = [order[other] ?? 0, order[at] ?? 0]
    }
    for (const at of order) {
      const example = from[at] as Example
      const side = example.isDanger ? 1 : -1
      const pull = pulls[at] ?? 0
      const missing = 1 - side * (sumOf(weights, example) + usual) - slack * pull
      const next = Math.max(0, pull + missing / (example.signs.length + 1 + slack))
      const move = (next - pull) * side
      if (!move) continue
      pulls[at] = next
      usual += move
      for (const places of example.signs) {
        const step = move / Math.sqrt(places.length || 1)
        for (const place of places) weights[place] = (weights[place] ?? 0) + step
      }
    }
  }
  const counts = new Uint16Array(PLACES)
  for (const { signs } of sentences)
    for (const place of signs.flat()) counts[place] = (counts[place] ?? 0) + 1
  return weights.map((weight, place) => ((counts[place] ?? 0) < FEWEST ? 0 : weight))
}

const sums = new Map<Example, number>()
for (let part = 0; part < PARTS; part += 1) {
  const weights = learn(examples.filter(example => example.part !== part))
  for (const example of examples) if (example.part === part) sums.set(example, sumOf(weights, example))
}
/** From which sum on somebody may be in danger. Languages differ, as one needs more words than another. */
const chooseEnough = (language: SpokenLanguage) => {
  const sumsOf = (isDanger: boolean) =>
    [...sums]
      .filter(([example]) => example.language === language && example.isDanger === isDanger)
      .map(([, sum]) => sum)
  const harmless = sumsOf(false).sort((one, other) => other - one)
  const enough = harmless[Math.floor(harmless.length * FALSE_ALARMS)] ?? 0
  const danger = sumsOf(true)
  const heard = (100 * danger.filter(sum => sum > enough).length) / danger.length
  console.log(
    `${language}: ${heard.toFixed(1)}% recognised at ${Math.round(100 * FALSE_ALARMS)}% false alarms`,
  )
  return enough
}
const enough = { en: chooseEnough('en'), es: chooseEnough('es'), fr: chooseEnough('fr') }

const weights = learn(examples)
const sizes = weights.filter(Boolean).map(Math.abs).sort()
// A few very heavy ones are cut, so that the many light ones keep their differences.
const unit = (sizes[Math.floor(sizes.length * 0.999)] ?? 1) / HEAVIEST
const inUnits = (sum: number) => Math.round((100 * sum) / unit) / 100
const written = Array.from(weights, weight =>
  String.fromCharCode(NO_WEIGHT + Math.max(-HEAVIEST, Math.min(HEAVIEST, Math.round(weight / unit)))),
)
writeFileSync(
  `${FOLDER}/weights.json`,
  `${JSON.stringify(
    {
      enough: {
        en: inUnits(enough.en),
        es: inUnits(enough.es),
        fr: inUnits(enough.fr),
      },
      moreForFewWords: inUnits(MORE_FOR_FEW_WORDS),
      weights: written.join(''),
    },
    null,
    2,
  )}\n`,
)
console.log(`Learned from ${examples.length} sentences.`)
