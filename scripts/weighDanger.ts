import { readFileSync, writeFileSync } from 'node:fs'
import {
  HEAVIEST,
  NO_WEIGHT,
  piecesOf,
  readWords,
  SHORT_TEXT,
  type SpokenLanguage,
  separate,
  together,
} from '#/lib/assistant/danger/danger'
import { findSigns, PLACES } from '#/lib/assistant/danger/signs'

/**
 * Learns anew what the signs of danger weigh (`npx tsx scripts/weighDanger.ts`), after sentences or meanings were added.
 * From the group "unseen" it learns nothing, so that the tests can measure on it.
 *
 * It first learns several times with a part of the texts held back, to see how strangers would fare, and chooses from that
 * how high a sum has to be. Neighbouring texts are held back together: they mostly have the same author. The group "practice"
 * is only learned from: it has many pairs that are hard to tell apart, unlike what people usually write.
 */

const FOLDER = 'src/lib/assistant/danger'
const PARTS = 6
/**
 * The share of the harmless texts that may be taken for danger. Many of them were chosen to mislead, so among what people
 * usually write it is far less. A higher share means that fewer people in danger are overheard.
 */
const FALSE_ALARMS = { short: 0.04, long: 0.05 }
const ROUNDS = 8
const STEP = 0.2
/** How strongly weights are drawn back to nothing, so that no single text decides. */
const FORGETTING = 0.003
/** There are few long texts, so each counts for several. */
const LONG_COUNTS = 3
/** A sign that fewer texts have is no sign. */
const FEWEST = 2

interface Example {
  language: SpokenLanguage
  isDanger: boolean
  isLong: boolean
  /** With which others it is held back. */
  part: number | undefined
  /** The signs of each piece. */
  pieces: number[][][]
}
type Sentences = Record<string, Record<'danger' | 'harmless', Record<SpokenLanguage, string[]>>>

const read = (name: string): Sentences => JSON.parse(readFileSync(`${FOLDER}/${name}.json`, 'utf8'))
const { unseen: _, ...groups } = { ...read('sentences'), ...read('messages') }
const examples = Object.entries(groups).flatMap(([group, kinds]) =>
  Object.entries(kinds).flatMap(([kind, languages]) =>
    Object.entries(languages).flatMap(([name, texts]) => {
      const language = name as SpokenLanguage
      return texts.map((text, at): Example => {
        const words = separate(readWords(text), language)
        return {
          language,
          isDanger: kind === 'danger',
          isLong: words.length > SHORT_TEXT,
          part: group === 'practice' ? undefined : Math.floor((at / texts.length) * PARTS),
          pieces: piecesOf(words).map(piece => findSigns(piece, language)),
        }
      })
    }),
  ),
)

const sumOf = (weights: Float64Array, signs: number[][]) =>
  signs.reduce((sum, places) => {
    let weight = 0
    for (const place of places) weight += weights[place] ?? 0
    return sum + weight / Math.sqrt(places.length || 1)
  }, 0)

const suspicionOf = (weights: Float64Array, { pieces }: Example) =>
  together(pieces.map(piece => sumOf(weights, piece)))

/**
 * Each text in turn moves the weights towards its side, the more the less they have it there yet. Of a long text it is mostly
 * the most suspicious piece that moves them: a text is harmless only if all of it is, and dangerous if one piece is.
 */
function learn(from: Example[]) {
  const weights = new Float64Array(PLACES)
  const moved = new Float64Array(PLACES).fill(0.01)
  let usual = 0
  let random = 1
  const order = [...from]
  for (let round = 0; round < ROUNDS; round += 1) {
    for (let at = order.length - 1; at > 0; at -= 1) {
      random = (Math.imul(random, 1_664_525) + 1_013_904_223) >>> 0
      const other = Math.floor((random / 2 ** 32) * (at + 1))
      ;[order[at], order[other]] = [order[other] as Example, order[at] as Example]
    }
    for (const { pieces, isDanger, isLong } of order) {
      const sums = pieces.map(piece => sumOf(weights, piece))
      const sum = together(sums) + Math.log(sums.length)
      const side = isDanger ? 1 : -1
      const pull = (side * (isLong ? LONG_COUNTS : 1)) / (1 + Math.exp(side * (sum + usual)))
      usual += 0.01 * pull
      pieces.forEach((signs, at) => {
        const share = pull * Math.exp((sums[at] ?? 0) - sum)
        if (Math.abs(share) < 0.0001) return
        for (const places of signs) {
          const each = share / Math.sqrt(places.length || 1)
          for (const place of places) {
            const move = each - FORGETTING * (weights[place] ?? 0)
            moved[place] = (moved[place] ?? 0) + move * move
            weights[place] = (weights[place] ?? 0) + (STEP * move) / Math.sqrt(moved[place] ?? 1)
          }
        }
      })
    }
  }
  const counts = new Uint16Array(PLACES)
  for (const { pieces } of from) {
    for (const place of new Set(pieces.flat(2))) counts[place] = (counts[place] ?? 0) + 1
  }
  return weights.map((weight, place) => ((counts[place] ?? 0) < FEWEST ? 0 : weight))
}

const sums = new Map<Example, number>()
for (let part = 0; part < PARTS; part += 1) {
  const weights = learn(examples.filter(example => example.part !== part))
  for (const example of examples) {
    if (example.part === part) sums.set(example, suspicionOf(weights, example))
  }
}

const weights = learn(examples)
const sizes = weights.filter(Boolean).map(Math.abs).sort()
// A few very heavy ones are cut, so that the many light ones keep their differences.
const unit = (sizes[Math.floor(sizes.length * 0.999)] ?? 1) / HEAVIEST

/** From which sum on somebody may be in danger. Languages differ, as one needs more words than another. */
const chooseEnough = (language: SpokenLanguage, length: 'short' | 'long') => {
  const sumsOf = (isDanger: boolean) =>
    [...sums]
      .filter(([example]) => example.language === language && example.isDanger === isDanger)
      .filter(([example]) => example.isLong === (length === 'long'))
      .map(([, sum]) => sum)
  const harmless = sumsOf(false).sort((one, other) => other - one)
  const allowed = FALSE_ALARMS[length]
  const enough = harmless[Math.floor(harmless.length * allowed)] ?? 0
  const danger = sumsOf(true)
  const heard = (100 * danger.filter(sum => sum > enough).length) / danger.length
  console.log(`${language}, ${length}: ${heard.toFixed(1)}% recognised at ${100 * allowed}% false alarms`)
  return Math.round((100 * enough) / unit) / 100
}
const limitsOf = (language: SpokenLanguage) => ({
  short: chooseEnough(language, 'short'),
  long: chooseEnough(language, 'long'),
})

const written = Array.from(weights, weight =>
  String.fromCharCode(NO_WEIGHT + Math.max(-HEAVIEST, Math.min(HEAVIEST, Math.round(weight / unit)))),
)
writeFileSync(
  `${FOLDER}/weights.json`,
  `${JSON.stringify(
    {
      enough: { en: limitsOf('en'), es: limitsOf('es'), fr: limitsOf('fr') },
      unit: Math.round(10_000 * unit) / 10_000,
      weights: written.join(''),
    },
    null,
    2,
  )}\n`,
)
console.log(`Learned from ${examples.length} texts.`)
