import { startTestBackend, type TestBackend } from '../../tests/backend'
import { type Figure, median, timeOf } from './figures'

const ROUNDS = 40
const WARM_UP = 5

/** Up to here an answer seems to come at once, with a phone's connection on top. */
const UNNOTICED_MS = 50

/** What is asked of a backend, by name. */
type Questions = Record<string, () => PromiseLike<unknown>>

/**
 * Asks one backend that holds little and one that holds much, in turns, so that both meet the same machine. The large
 * one must answer before anybody notices.
 */
export async function compareSizes(
  few: number,
  many: number,
  open: (backend: TestBackend, size: number) => Promise<Questions>,
): Promise<Figure[]> {
  const backends = [await startTestBackend(), await startTestBackend()] as const
  try {
    const small = await open(backends[0], few)
    const large = await open(backends[1], many)
    const figures: Figure[] = []
    for (const [name, askLarge] of Object.entries(large)) {
      const askSmall = small[name]
      if (!askSmall) throw new Error(`"${name}" is asked of one backend only`)
      const times = { small: [] as number[], large: [] as number[] }
      for (let round = -WARM_UP; round < ROUNDS; round++) {
        const [one, other] = [await timeOf(askSmall), await timeOf(askLarge)]
        if (round < 0) continue
        times.small.push(one)
        times.large.push(other)
      }
      const before = median(times.small)
      figures.push({
        what: `${name} (${before.toFixed(1)} ms among ${few.toLocaleString('en')})`,
        value: median(times.large),
        unit: 'ms',
        atMost: UNNOTICED_MS,
      })
    }
    return figures
  } finally {
    await Promise.all(backends.map(backend => backend.stop()))
  }
}
