import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { ScrollView } from 'react-native'

const steps = new Map<string, 1 | -1>([
  ['ArrowDown', 1],
  ['PageDown', 1],
  ['ArrowUp', -1],
  ['PageUp', -1],
])

/** One turn of a wheel, and one stroke on a touchpad, sends events for about so long. */
const STROKE_MS = 180
const LEAST_TURN = 8

/** Sheets over the reel scroll by themselves, and texts are written with the same keys. */
const isElsewhere = ({ target }: Event) =>
  target instanceof Element && target.closest('dialog, input, textarea') !== null

/** One page further with each turn of the wheel and each press of an arrow key. */
export function usePagingKeys(
  scroller: RefObject<ScrollView | null>,
  isActive: boolean,
  page: (step: 1 | -1) => void,
) {
  const turnPage = useEffectEvent(page)
  useEffect(() => {
    const place = scroller.current?.getScrollableNode() as HTMLElement | undefined
    if (!isActive || !place) return
    let lastTurn = 0

    const turn = (event: WheelEvent) => {
      if (isElsewhere(event) || event.ctrlKey) return
      event.preventDefault()
      const isSameStroke = event.timeStamp - lastTurn < STROKE_MS
      if (Math.abs(event.deltaY) < LEAST_TURN) return
      lastTurn = event.timeStamp
      if (!isSameStroke) turnPage(event.deltaY > 0 ? 1 : -1)
    }
    const press = (event: KeyboardEvent) => {
      const step = steps.get(event.key)
      if (!step || isElsewhere(event) || event.altKey || event.ctrlKey || event.metaKey) return
      event.preventDefault()
      turnPage(step)
    }
    place.addEventListener('wheel', turn, { passive: false })
    window.addEventListener('keydown', press)
    return () => {
      place.removeEventListener('wheel', turn)
      window.removeEventListener('keydown', press)
    }
  }, [scroller, isActive])
}
