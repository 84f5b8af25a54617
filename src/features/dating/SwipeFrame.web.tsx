import { type CSSProperties, type PointerEvent, useLayoutEffect, useRef } from 'react'
import type { Decision } from './deck'
import type { SwipeFrameProps } from './SwipeFrame'
import { badgeOpacity, DRAG_BEGINS, decisionOf, FLIGHT_MS, tiltOf } from './swipe'

/** After a drag, the browser reports a click within so many milliseconds. */
const CLICK_MS = 100
/** How fast a card was let go is what it did in the last so many milliseconds. */
const RECENT_MS = 100

const FLIGHT = `${FLIGHT_MS}ms ease-in-out`
// Goes a little too far and back, like a spring.
const SETTLING = '350ms cubic-bezier(0.3, 1.3, 0.5, 1)'

interface Point {
  x: number
  y: number
}

interface Drag {
  pointer: number
  from: Point
  /** Where the card was taken; none before the pointer has moved far enough. */
  start?: Point
  recent: { x: number; time: number }[]
}

const REST = { x: 0, y: 0 }

/** Moves one card of the stack. A browser does this by itself: what phones need for it would be the largest script. */
export function SwipeFrame({
  place,
  decision,
  windowWidth,
  onDecide,
  like,
  pass,
  children,
}: SwipeFrameProps) {
  const isTop = place === 0
  const isGone = place < 0
  const away = windowWidth + 100
  const frame = useRef<HTMLDivElement>(null)
  const liking = useRef<HTMLDivElement>(null)
  const passing = useRef<HTMLDivElement>(null)
  const drag = useRef<Drag>(null)
  const isDrawn = useRef(false)
  const isFlying = useRef(false)
  /** When the last drag ended; 0 once the next touch has begun. */
  const letGoAt = useRef(0)

  /** At once, or as the transition says. */
  const show = ({ x, y }: Point, opacity: number, how?: string) => {
    const transition = how ? `transform ${how}, opacity ${how}` : 'none'
    const change = (element: HTMLElement | null, changed: Partial<CSSStyleDeclaration>) =>
      element && Object.assign(element.style, { transition }, changed)
    change(frame.current, {
      transform: `translate(${x}px, ${y}px) rotate(${tiltOf(x)}deg) scale(${place > 0 ? 0.95 : 1})`,
      opacity: String(opacity),
    })
    change(liking.current, { opacity: String(badgeOpacity(x)) })
    change(passing.current, { opacity: String(badgeOpacity(-x)) })
  }
  const settle = (transition?: string) => show(REST, place > 0 ? 0.9 : 1, transition)
  const leave = (why: Decision | undefined, transition?: string) =>
    show(
      why === 'super' ? { x: 0, y: -away * 1.5 } : { x: why === 'like' ? away : -away, y: 0 },
      0,
      transition,
    )

  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves when its place changes, not when it is drawn anew
  useLayoutEffect(() => {
    const wasDrawn = isDrawn.current
    isDrawn.current = true
    // One that was thrown is already on its way.
    if (isGone && isFlying.current) return
    isFlying.current = false
    if (isGone) leave(decision, wasDrawn ? FLIGHT : undefined)
    else settle(wasDrawn ? SETTLING : undefined)
  }, [isGone, isTop, decision, away])

  const take = ({ isPrimary, button, pointerId, clientX, clientY }: PointerEvent) => {
    letGoAt.current = 0
    if (!isTop || !isPrimary || button !== 0 || isFlying.current) return
    drag.current = { pointer: pointerId, from: { x: clientX, y: clientY }, recent: [] }
  }
  const follow = ({ pointerId, clientX, clientY, timeStamp }: PointerEvent) => {
    const held = drag.current
    if (!frame.current || held?.pointer !== pointerId) return
    const x = clientX - held.from.x
    const y = clientY - held.from.y
    if (!held.start) {
      if (Math.hypot(x, y) <= DRAG_BEGINS) return
      frame.current.setPointerCapture(pointerId)
      // It may still be on its way back.
      const { e, f } = new DOMMatrix(getComputedStyle(frame.current).transform)
      held.start = { x: e, y: f }
    }
    held.recent = [...held.recent.filter(({ time }) => timeStamp - time < RECENT_MS), { x, time: timeStamp }]
    show({ x: held.start.x + x, y: held.start.y + y }, 1)
  }
  const letGo = ({ pointerId, clientX, timeStamp, type }: PointerEvent) => {
    const held = drag.current
    if (held?.pointer !== pointerId) return
    drag.current = null
    if (!held.start) return
    letGoAt.current = timeStamp
    const x = clientX - held.from.x
    const before = held.recent.find(({ time }) => timeStamp - time < RECENT_MS)
    const speed = before && timeStamp > before.time ? (x - before.x) / (timeStamp - before.time) : 0
    const decided = type === 'pointerup' ? decisionOf(x, speed) : null
    if (!decided) return settle(SETTLING)
    isFlying.current = true
    leave(decided, FLIGHT)
    onDecide(decided)
  }

  return (
    <div
      ref={frame}
      aria-hidden={!isTop}
      onPointerDown={take}
      onPointerMove={follow}
      onPointerUp={letGo}
      onPointerCancel={letGo}
      // The click that ends a drag opens nothing.
      onClickCapture={event => {
        if (event.timeStamp - letGoAt.current < CLICK_MS) event.stopPropagation()
      }}
      style={{ ...looks.frame, zIndex: 1000 - place, pointerEvents: isTop ? 'auto' : 'none' }}
    >
      {children}
      <div ref={liking} style={looks.badge}>
        {like}
      </div>
      <div ref={passing} style={looks.badge}>
        {pass}
      </div>
    </div>
  )
}

const looks = {
  frame: {
    position: 'absolute',
    inset: 0,
    display: 'flex',
    flexDirection: 'column',
    touchAction: 'none',
    userSelect: 'none',
    // A layer of its own: moving it paints nothing anew.
    willChange: 'transform, opacity',
  },
  badge: { position: 'absolute', inset: 0, pointerEvents: 'none', willChange: 'opacity' },
} satisfies Record<string, CSSProperties>
