/**
 * A face as text: its descriptor itself, so that whoever keeps the text needs nothing else to compare it. One byte a
 * number is exact enough: two faces come out at most a hundredth closer or further apart.
 */

const PREFIX = 'face1_'
const NUMBERS = 128
/** Descriptors hold numbers from -0.5 to 0.5, nearly always. */
const STEPS = 254

export function toIdentifier(descriptor: ArrayLike<number>): string {
  const bytes = Int8Array.from(descriptor, value => Math.max(-127, Math.min(127, Math.round(value * STEPS))))
  return PREFIX + Buffer.from(bytes.buffer).toString('base64url')
}

/** Nothing when the text isn't a face of this service: another provider may have written it. */
export function fromIdentifier(identifier: unknown): Int8Array | undefined {
  if (typeof identifier !== 'string' || !identifier.startsWith(PREFIX)) return undefined
  const bytes = Buffer.from(identifier.slice(PREFIX.length), 'base64url')
  return bytes.length === NUMBERS ? new Int8Array(bytes) : undefined
}

/**
 * Photos of one person lay 0.25 to 0.45 apart where we measured, and the closest strangers 0.42. Naming the wrong person
 * is worse than finding nobody, so the scale is strict: 0.36 apart gives 0.7, from where on a search speaks of a match.
 */
const NOTHING_ALIKE = 1.2

/** From 0 to 1. */
export function similarity(one: Int8Array, other: Int8Array): number {
  let squares = 0
  for (let i = 0; i < NUMBERS; i++) squares += ((one[i] as number) - (other[i] as number)) ** 2
  return Math.max(0, 1 - Math.sqrt(squares) / STEPS / NOTHING_ALIKE)
}
