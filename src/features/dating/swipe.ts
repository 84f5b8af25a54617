/** Points that a touch moves before it is a drag. */
export const DRAG_BEGINS = 10
/** How long a card takes to leave. */
export const FLIGHT_MS = 200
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

/** How far a card leans, in degrees, where it is dragged to. */
export const tiltOf = (x: number) => {
  'worklet'
  return Math.max(-10, Math.min(x / 100, 10))
}
