import { writeFileSync } from 'node:fs'
import {
  HEAVIEST,
  LONG_FROM,
  NO_WEIGHT,
  piecesOf,
  type SpokenLanguage,
  sentencesOf,
  suspicion,
  weigh,
} from '#/lib/assistant/danger/danger'
import { findSigns, LANGUAGES, PLACES } from '#/lib/assistant/danger/signs'
import { readTexts } from '#/lib/assistant/danger/texts/read'

/**
 * Learns anew what the signs of danger weigh (`npx tsx scripts/weighDanger.ts`), after texts or meanings were added. It takes
 * two minutes.
 *
 * It first learns with a part of the texts held back, to see how strangers would fare, and chooses from that how high a sum has
 * to be. What is held back stands together in its file, as neighbours mostly have the same author.
 */

const GROUPS = ['practice', 'written', 'everyday', 'passages', 'messages'] as const
/**
 * The share of the held back harmless texts that may be taken for danger. Most of them were written to mislead, some languages'
 * more than others', so among what people usually write it is far less. A higher share means that fewer people in danger are
 * overheard.
 */
const FALSE_ALARMS = {
  short: { en: 0.09, es: 0.09, fr: 0.09 },
  long: { en: 0.11, es: 0.075, fr: 0.07 },
}
const HELD_BACK = { from: 0.4, to: 0.55 }
const ROUNDS = 8
const STEP = 0.1
/** By how much all weights shrink after each round, so that no single text decides. */
const FORGETTING = 0.02
/** A sign that fewer texts have is no sign. */
const FEWEST = 3
/** A long text has more to learn from. */
const LONG_COUNTS = 2
/** Longer texts that are put together from others, for each language: short statements of danger in harmless messages. */
const PUT_TOGETHER = 1500

interface Example {
  language: SpokenLanguage
  isDanger: boolean
  isLong: boolean
  isHeldBack: boolean
  sentences: string[]
  counts: number
}
type Prepared = Example & { pieces: Uint32Array[][] }

const examples = LANGUAGES.flatMap(language =>
  GROUPS.flatMap(group =>
    (['danger', 'harmless'] as const).flatMap(kind => {
      const texts = readTexts(group, language, kind)
      return texts.map((text, at): Example => {
        const isLong = text.split(/\s+/).length >= LONG_FROM
        const place = at / texts.length
        return {
          language,
          isDanger: kind === 'danger',
          isLong,
          isHeldBack: group !== 'practice' && place >= HELD_BACK.from && place < HELD_BACK.to,
          sentences: sentencesOf(text),
          counts: isLong ? LONG_COUNTS : 1,
        }
      })
    }),
  ),
)

let random = 1
/** A whole number below `end`, the same ones in each run. */
function chance(end: number) {
  random = (Math.imul(random, 1_664_525) + 1_013_904_223) >>> 0
  return Math.floor((random / 2 ** 32) * end)
}

function putTogether(from: Example[]): Example[] {
  return LANGUAGES.flatMap(language => {
    const those = (isDanger: boolean, isLong: boolean) =>
      from.filter(one => one.language === language && one.isDanger === isDanger && one.isLong === isLong)
    const [statements, messages, harmless] = [those(true, false), those(false, true), those(false, false)]
    const pick = (list: Example[]) => list[chance(list.length)]?.sentences ?? []
    const shared = { language, isLong: true, isHeldBack: false, counts: 0.6 }
    return Array.from({ length: PUT_TOGETHER }).flatMap(() => {
      const message = pick(messages)
      const place = chance(message.length + 1)
      return [
        {
          ...shared,
          isDanger: true,
          sentences: [...message.slice(0, place), ...pick(statements), ...message.slice(place)],
        },
        { ...shared, isDanger: false, sentences: Array.from({ length: 5 }).flatMap(() => pick(harmless)) },
      ]
    })
  })
}

const known = new Map<string, Uint32Array[]>()
function signsOf(words: string[], language: SpokenLanguage) {
  const name = `${language} ${words.join(' ')}`
  let signs = known.get(name)
  if (!signs) {
    signs = findSigns(words, language).map(places => Uint32Array.from(places))
    known.set(name, signs)
  }
  return signs
}
const prepare = (example: Example): Prepared => ({
  ...example,
  pieces: piecesOf(example.sentences, example.language).map(words => signsOf(words, example.language)),
})

interface Learned {
  weights: Float64Array
  /** What a piece has before anything is noticed about it. */
  usual: Record<SpokenLanguage, number>
}

/**
 * Each text in turn moves the weights towards its side, the more the less they have it there yet. All pieces of a harmless text
 * have to sound harmless; of a dangerous one mostly the most suspicious piece is moved.
 */
function learn(from: Example[]): Learned {
  const weights = new Float64Array(PLACES)
  const moved = new Float64Array(PLACES).fill(0.01)
  const usual = { en: -2, es: -2, fr: -2 }
  const order = [...from, ...putTogether(from)].map(prepare)
  for (let round = 0; round < ROUNDS; round += 1) {
    for (let at = order.length - 1; at > 0; at -= 1) {
      const other = chance(at + 1)
      ;[order[at], order[other]] = [order[other] as Prepared, order[at] as Prepared]
    }
    for (const { language, pieces, isDanger, counts } of order) {
      const sums = pieces.map(signs => weigh(signs, weights) + usual[language])
      const all = Math.min(
        50,
        Math.max(
          1e-6,
          sums.reduce((sum, one) => sum + suspicion(one), 0),
        ),
      )
      const pull = counts * (isDanger ? -1 / Math.expm1(all) : 1)
      pieces.forEach((signs, at) => {
        const share = Math.max(-5, Math.min(5, pull / (1 + Math.exp(-(sums[at] ?? 0)))))
        if (Math.abs(share) < 0.0001) return
        usual[language] -= 0.002 * share
        for (const places of signs) {
          const each = share / Math.sqrt(places.length || 1)
          for (const place of places) {
            moved[place] = (moved[place] ?? 0) + each * each
            weights[place] = (weights[place] ?? 0) - (STEP * each) / Math.sqrt(moved[place] ?? 1)
          }
        }
      })
    }
    for (let place = 0; place < PLACES; place += 1) weights[place] = (weights[place] ?? 0) * (1 - FORGETTING)
  }
  const counts = new Uint16Array(PLACES)
  for (const { pieces } of order) {
    for (const place of new Set(pieces.flatMap(signs => signs.flatMap(places => [...places])))) {
      counts[place] = (counts[place] ?? 0) + 1
    }
  }
  return { weights: weights.map((weight, place) => ((counts[place] ?? 0) < FEWEST ? 0 : weight)), usual }
}

/** As the app has them: in whole steps, without the many lightest, which weigh more to load than to hear. */
function inSteps({ weights, usual }: Learned) {
  const sizes = weights.filter(Boolean).map(Math.abs).sort()
  // A few very heavy ones are cut, so that the others keep their differences.
  const unit = (sizes[Math.floor(sizes.length * 0.999)] ?? 1) / HEAVIEST
  const steps = weights.map(weight => {
    const rounded = Math.max(-HEAVIEST, Math.min(HEAVIEST, Math.round(weight / unit)))
    return Math.abs(rounded) > 1 ? rounded : 0
  })
  return { steps, unit, usual }
}

const trial = inSteps(learn(examples.filter(({ isHeldBack }) => !isHeldBack)))
const heldBack = examples
  .filter(({ isHeldBack }) => isHeldBack)
  .map(example => {
    const { pieces, language } = prepare(example)
    const sum = pieces.reduce(
      (all, signs) => all + suspicion(weigh(signs, trial.steps) * trial.unit + trial.usual[language]),
      0,
    )
    return { ...example, sum }
  })

/** From which sum on somebody may be in danger. Languages differ, as one needs more words than another. */
function chooseLimit(language: SpokenLanguage, length: 'short' | 'long') {
  const sumsOf = (isDanger: boolean) =>
    heldBack
      .filter(one => one.language === language && one.isDanger === isDanger)
      .filter(({ isLong }) => isLong === (length === 'long'))
      .map(({ sum }) => sum)
  const harmless = sumsOf(false).sort((one, other) => other - one)
  const limit = harmless[Math.floor(harmless.length * FALSE_ALARMS[length][language])] ?? 0
  const danger = sumsOf(true)
  const heard = (100 * danger.filter(sum => sum > limit).length) / danger.length
  console.log(
    `${language}, ${length}: ${heard.toFixed(1)}% recognised at ${(100 * FALSE_ALARMS[length][language]).toFixed(0)}% false alarms`,
  )
  return Math.round(1000 * limit) / 1000
}

const { steps, unit, usual } = inSteps(learn(examples))
let written = ''
let skipped = 0
for (const weight of steps) {
  if (weight === 0) skipped += 1
  else {
    written += (skipped || '') + String.fromCharCode(NO_WEIGHT + weight)
    skipped = 0
  }
}
const languages = Object.fromEntries(
  LANGUAGES.map(language => [
    language,
    {
      usual: Math.round(1000 * usual[language]) / 1000,
      short: chooseLimit(language, 'short'),
      long: chooseLimit(language, 'long'),
    },
  ]),
)
writeFileSync(
  'src/lib/assistant/danger/weights.json',
  `${JSON.stringify({ languages, unit: Math.round(100_000 * unit) / 100_000, weights: written }, null, 2)}\n`,
)
console.log(`Learned from ${examples.length} texts.`)
