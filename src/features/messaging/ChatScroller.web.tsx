import { type CSSProperties, useEffect, useImperativeHandle, useRef } from 'react'
import { space } from '#/ui/metrics'
import type { ChatScrollerProps } from './ChatScroller'

/**
 * A browser scrolls a reversed column from its end, which is all that a chat needs. The messages stand in the page in
 * the order in which they are read, aloud or copied, and those out of sight cost nothing to lay out.
 */
export function ChatScroller({ entries, renderEntry, header, onStartReached, ref }: ChatScrollerProps) {
  const scroller = useRef<HTMLDivElement>(null)
  useImperativeHandle(ref, () => ({
    scrollToEnd: () => scroller.current?.scrollTo({ top: 0, behavior: 'smooth' }),
  }))

  const lookAhead = () => {
    if (!scroller.current) return
    const { scrollTop, scrollHeight, clientHeight } = scroller.current
    // Counted from the end, downwards from zero.
    if (scrollHeight + scrollTop < 2 * clientHeight) onStartReached()
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: what has come may not fill the window
  useEffect(lookAhead, [entries.length])

  return (
    <div ref={scroller} onScroll={lookAhead} style={column}>
      <div role="log" aria-label="Messages" style={{ paddingBottom: space.m }}>
        {header}
        {entries.map(entry => (
          <div key={entry.id} style={row}>
            {renderEntry(entry)}
          </div>
        ))}
      </div>
    </div>
  )
}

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
  contentVisibility: 'auto',
  containIntrinsicHeight: 'auto 60px',
}
