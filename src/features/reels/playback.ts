/** What decides whether a reel plays. Any change of it takes back what the member's last tap did. */
export interface Situation {
  /** The reel on the page under the member; none on an ad's page. */
  current: string | null
  /** Whether the reels are what the member looks at. */
  isFocused: boolean
  /** Something must be answered first, so nothing starts by itself. */
  isBlocked: boolean
  /** The reel that a video ad covers. */
  covered: string | null
}

export interface Playback extends Situation {
  /** What the member's last tap asked for. */
  tapped: 'play' | 'pause' | null
}

/** The same object while nothing has changed. */
export function playbackIn(before: Playback, situation: Situation): Playback {
  const names = ['current', 'isFocused', 'isBlocked', 'covered'] as const
  return names.every(name => before[name] === situation[name]) ? before : { ...situation, tapped: null }
}

/** `stop` goes back to the beginning, so a reel starts over whenever the member comes to it. */
export type Command = 'play' | 'pause' | 'stop'

export function commandFor(reelId: string, playback: Playback): Command {
  const { current, isFocused, isBlocked, covered, tapped } = playback
  if (reelId !== current || !isFocused) return 'stop'
  if (reelId === covered) return 'pause'
  return tapped ?? (isBlocked ? 'stop' : 'play')
}

const DOUBLE_TAP_MS = 300

export interface Tap {
  reelId: string
  at: number
}

export const isDoubleTap = (last: Tap | null, tap: Tap) =>
  last?.reelId === tap.reelId && tap.at - last.at < DOUBLE_TAP_MS
