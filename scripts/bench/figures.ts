/** One thing that was measured. Without a limit it is only told. */
export interface Figure {
  what: string
  value: number
  unit: 's' | 'ms' | 'KB' | '%' | 'times' | 'a second' | ''
  atMost?: number
}

/**
 * Written as a negation so that NaN counts as missed, even without a limit.
 */
export const isMissed = ({ value, atMost = Number.POSITIVE_INFINITY }: Figure) => !(value <= atMost)

export function print(figure: Figure) {
  const { what, value, unit, atMost } = figure
  const limit = atMost === undefined ? '' : `  at most ${atMost}${isMissed(figure) ? '  MISSED' : ''}`
  // Shows 250.4 as 250, 12.34 as 12.3 and 3.456 as 3.46.
  const amount = value.toFixed(Number.isInteger(value) || value >= 100 ? 0 : value < 10 ? 2 : 1)
  console.log(`  ${what.padEnd(52)} ${`${amount} ${unit}`.padEnd(14)}${limit}`.trimEnd())
}

/**
 * Sorts a copy. Of an even number it takes the upper middle, so 1, 2, 3, 4 give 3, and an empty
 * list gives NaN.
 */
export const median = (values: number[]) =>
  [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN

export async function timeOf(task: () => PromiseLike<unknown>): Promise<number> {
  const start = performance.now()
  await task()
  return performance.now() - start
}
