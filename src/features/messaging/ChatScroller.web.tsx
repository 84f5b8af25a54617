import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  startTransition,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import { space } from '#/ui/metrics'
import type { ChatScrollerProps } from './ChatScroller'
import { inBlocks } from './inBlocks'

/**
 * A browser scrolls a reversed column from its end, which is all that a chat needs. The messages stand in the page in
 * the order in which they are read, aloud or copied; blocks of them that are far out of sight are empty.
 */
export function ChatScroller({ entries, renderEntry, header, onStartReached, ref }: ChatScrollerProps) {
  const scroller = useRef<HTMLDivElement>(null)
  useImperativeHandle(ref, () => ({
    scrollToEnd: () => scroller.current?.scrollTo({ top: 0, behavior: 'smooth' }),
  }))

  // Blocks are counted from here, so that a message keeps its block whatever comes before and after it.
  const [anchor, setAnchor] = useState(entries[0]?.id)
  if (!entries.some(({ id }) => id === anchor) && entries[0]) setAnchor(entries[0].id)

  const lookAhead = () => {
    if (!scroller.current) return
    const { scrollTop, scrollHeight, clientHeight } = scroller.current
    // Counted from the end, downwards from zero.
    if (scrollHeight + scrollTop < 2 * clientHeight) onStartReached()
  }

  const lookAgain = useEffectEvent(lookAhead)
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has come may not fill the window
  useEffect(() => {
    // Whoever is at the beginning by then scrolls no further, and the read that brought this must have ended.
    const timer = setTimeout(() => lookAgain(), 100)
    return () => clearTimeout(timer)
  }, [entries.length])

  return (
    <div ref={scroller} onScroll={lookAhead} style={column}>
      <div role="log" aria-label="Messages" style={{ paddingBottom: space.m }}>
        {header}
        {inBlocks(entries, anchor).map(block => (
          <Block key={block.key} scroller={scroller}>
            {block.entries.map(entry => (
              <div key={entry.id} style={row}>
                {renderEntry(entry)}
              </div>
            ))}
          </Block>
        ))}
      </div>
    </div>
  )
}

interface BlockProps {
  scroller: RefObject<HTMLDivElement | null>
  children: ReactNode
}

/** Keeps its room while what it holds is out of sight. */
function Block({ scroller, children }: BlockProps) {
  const place = useRef<HTMLDivElement>(null)
  /** Undefined while its messages are drawn. */
  const [emptyHeight, setEmptyHeight] = useState<number>()

  useEffect(() => {
    const block = place.current
    if (!block) return
    const observer = new IntersectionObserver(
      changes => {
        const change = changes.at(-1)
        // Somebody at the keyboard may be in there.
        if (!change || block.contains(document.activeElement)) return
        const height = change.isIntersecting ? undefined : change.boundingClientRect.height
        startTransition(() => setEmptyHeight(height))
      },
      { root: scroller.current, rootMargin: NEAR },
    )
    observer.observe(block)
    return () => observer.disconnect()
  }, [scroller])

  return (
    <div ref={place} style={{ height: emptyHeight }}>
      {emptyHeight === undefined && children}
    </div>
  )
}

/** How far beyond the window messages are drawn. */
const NEAR = '1000px 0px'

const column: CSSProperties = {
  position: 'absolute',
  inset: 0,
  display: 'flex',
  flexDirection: 'column-reverse',
  overflowY: 'auto',
  overscrollBehavior: 'contain',
}

const row: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
}
