import { FlashList, type FlashListRef } from '@shopify/flash-list'
import { type ReactElement, type Ref, useImperativeHandle, useRef } from 'react'
import { type NativeScrollEvent, View } from 'react-native'
import { space } from '#/ui/metrics'
import type { ChatEntry } from './chatEntries'

export interface ChatScrollerRef {
  scrollToEnd(): void
}

export interface ChatScrollerProps {
  /** Oldest first. */
  entries: ChatEntry[]
  /** What else the rows are drawn from. */
  extraData: unknown
  renderEntry: (entry: ChatEntry) => ReactElement
  /** Above the oldest. */
  header: ReactElement | null
  /** The oldest is nearly in sight. */
  onStartReached: () => void
  ref: Ref<ChatScrollerRef>
}

/** How far from its end a chat still counts as being there. */
const NEAR_END = 80

const distanceFromEnd = ({ contentSize, contentOffset, layoutMeasurement }: NativeScrollEvent) =>
  contentSize.height - contentOffset.y - layoutMeasurement.height

/** Opens at its end and stays there while it grows; whoever looks further back keeps their place. */
export function ChatScroller({
  entries,
  extraData,
  renderEntry,
  header,
  onStartReached,
  ref,
}: ChatScrollerProps) {
  const list = useRef<FlashListRef<ChatEntry>>(null)
  const isAtEnd = useRef(true)
  useImperativeHandle(ref, () => ({ scrollToEnd: () => list.current?.scrollToEnd({ animated: true }) }))

  return (
    <FlashList
      ref={list}
      data={entries}
      keyExtractor={({ id }) => id}
      getItemType={({ message }) => message.messageType}
      extraData={extraData}
      renderItem={({ item }) => renderEntry(item)}
      // A warning may come after the message that it belongs to.
      onContentSizeChange={() => {
        if (isAtEnd.current) list.current?.scrollToEnd({ animated: false })
      }}
      onScroll={({ nativeEvent }) => {
        isAtEnd.current = distanceFromEnd(nativeEvent) < NEAR_END
      }}
      maintainVisibleContentPosition={{ startRenderingFromBottom: true, autoscrollToBottomThreshold: 0.2 }}
      onStartReached={onStartReached}
      onStartReachedThreshold={1}
      ListHeaderComponent={header}
      ListFooterComponent={<View style={{ height: space.m }} />}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode="interactive"
    />
  )
}
