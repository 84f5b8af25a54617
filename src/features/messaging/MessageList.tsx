import { type Ref, useState } from 'react'
import { View } from 'react-native'
import { useApp } from '#/state/store'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { useTheme } from '#/ui/theme'
import { ChatAd } from './ChatAd'
import { ChatScroller, type ChatScrollerRef } from './ChatScroller'
import { useWarnings } from './chatData'
import { chatEntries } from './chatEntries'
import { MessageRow } from './MessageRow'

interface Props {
  conversationId: string
  memberId: string
  partnerName: string
  ref: Ref<ChatScrollerRef>
}

/** A chat of any length, which is read on as the member looks further back. */
export function MessageList({ conversationId, memberId, partnerName, ref }: Props) {
  const { tones } = useTheme()
  const messages = useApp(state => state.getMessages(conversationId))
  const outbox = useApp(state => state.outbox)
  const warnings = useWarnings(conversationId)
  const [reading, setReading] = useState(false)
  const [isWhole, setWhole] = useState(false)

  const entries = chatEntries(
    memberId,
    messages,
    outbox.filter(one => one.conversationId === conversationId),
  )

  const readOn = async () => {
    if (reading || isWhole) return
    setReading(true)
    setWhole(!(await useApp.getState().loadEarlierMessages(conversationId)))
    setReading(false)
  }

  if (!entries.length) {
    return (
      <EmptyState
        icon="chatbubble-ellipses-outline"
        title="Say hello"
        text={`This is the beginning of your conversation with ${partnerName}.`}
      />
    )
  }
  return (
    <ChatScroller
      ref={ref}
      entries={entries}
      extraData={warnings}
      renderEntry={entry => <MessageRow {...entry} warning={warnings.get(entry.id)} />}
      header={
        isWhole ? (
          <View style={{ paddingHorizontal: space.m }}>
            <ChatAd />
          </View>
        ) : (
          // Keeps its room, so that nothing moves when it comes and goes.
          <View style={{ height: 56 }}>
            {reading && <Spinner color={tones.primary.fill} style={{ flex: 1 }} />}
          </View>
        )
      }
      onStartReached={readOn}
    />
  )
}
