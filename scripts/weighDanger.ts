import { readFileSync, writeFileSync } from 'node:fs'
import { separateWords, simplify } from '#/lib/assistant/danger/danger'
import { likelyLanguages } from '#/lib/assistant/danger/language'
import { CLUE_WEIGHTS, notice, PART_WEIGHTS } from '#/lib/assistant/danger/suspicion'

/**
 * Learns anew what words and clues are worth (`npx tsx scripts/weighDanger.ts`), after sentences or clues were added. From
 * the group "unseen" it learns nothing, so that the tests can measure on it.
 */

const FOLDER = 'src/lib/assistant/danger'
/** How much the weights are held back from learning single sentences by heart. */
const RESTRAINT = 1
const STEPS = 200

type Sentences = Record<string, Record<'danger' | 'harmless', Record<string, string[]>>>

const { unseen: _, ...groups }: Sentences = JSON.parse(readFileSync(`${FOLDER}/sentences.json`, 'utf8'))
const examples = Object.values(groups).flatMap(kinds =>
  Object.entries(kinds).flatMap(([kind, languages]) =>
    Object.values(languages)
      .flat()
      .map(text => {
        const plain = simplify(text)
        const [language = 'en'] = likelyLanguages(plain)
        return { found: notice(separateWords(plain, language), language), wanted: kind === 'danger' ? 1 : -1 }
      }),
  ),
)
const size = CLUE_WEIGHTS + PART_WEIGHTS

const combine = (shares: number[]) => {
  const sum = new Float64Array(size)
  examples.forEach(({ found }, at) => {
    for (const [place, strength] of found) sum[place] = (sum[place] ?? 0) + (shares[at] ?? 0) * strength
  })
  return sum
}
const dot = (one: number[], other: number[]) =>
  one.reduce((sum, value, at) => sum + value * (other[at] ?? 0), 0)

// Ridge regression, solved by conjugate gradients: each example gets a share in the weights.
let shares = examples.map(() => 0)
let rest = examples.map(({ wanted }) => wanted)
let direction = rest
for (let step = 0; step < STEPS && dot(rest, rest) > 1e-6; step += 1) {
  const weights = combine(direction)
  const moved = examples.map(
    ({ found }, at) =>
      found.reduce((sum, [place, strength]) => sum + (weights[place] ?? 0) * strength, 0) +
      RESTRAINT * (direction[at] ?? 0),
  )
  const before = dot(rest, rest)
  const length = before / dot(direction, moved)
  shares = shares.map((share, at) => share + length * (direction[at] ?? 0))
  rest = rest.map((value, at) => value - length * (moved[at] ?? 0))
  const turn = dot(rest, rest) / before
  direction = rest.map((value, at) => value + turn * (direction[at] ?? 0))
}

const weights = combine(shares)
const scale = Math.max(...weights.map(Math.abs)) / 127
const values = Buffer.from(Int8Array.from(weights, weight => Math.round(weight / scale)).buffer).toString(
  'base64',
)
writeFileSync(`${FOLDER}/weights.json`, `${JSON.stringify({ scale, values }, null, 2)}\n`)
console.log(`Learned from ${examples.length} sentences.`)
