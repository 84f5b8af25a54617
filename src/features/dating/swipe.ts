/** Points; beyond it a drag decides, however slow. */
const FAR = 50
/** A flick decides sooner: so many points, at more points a millisecond than this. */
const FLICKED = 20
const FAST = 0.5

/** What a card does when it is let go, `dx` from where it was taken. */
export function decisionOf(dx: number, velocity: number): 'like' | 'pass' | null {
  'worklet'
  const distance = Math.abs(dx)
  const decides = distance > FAR || (Math.abs(velocity) > FAST && distance > FLICKED)
  if (!decides) return null
  return dx > 0 ? 'like' : 'pass'
}

/** How plainly a badge shows what letting go would do. */
export const badgeOpacity = (dx: number) => {
  'worklet'
  return Math.max(0, Math.min(dx / FAR, 1))
}
