/*
 * Joins a conversation's stored messages, its unsent ones and the replies still being thought
 * about into entries, and draws each as a MessageRow in a ChatScroller. What a row needs beyond
 * its entry, such as warnings, ratings and authorship, is looked up here by message or sender id.
 * Reaching the start loads earlier messages until the store says there are none. The two hooks at
 * the end supply the professionals' names and the thinking replies.
 */
import { useQuery } from '@tanstack/react-query'
import { type Ref, useCallback, useMemo, useState } from 'react'
import { View } from 'react-native'
import { useSmartAds } from '#/features/ads/useSmartAds'
import { MESSAGES_READ } from '#/state/messaging/messaging'
import { type HelpingProfessional, professionalsOf } from '#/state/professionals/conversationProfessionals'
import type { Message } from '#/state/records'
import { useApp } from '#/state/store'
import { EmptyState } from '#/ui/EmptyState'
import { space } from '#/ui/metrics'
import { Spinner } from '#/ui/Spinner'
import { useTheme } from '#/ui/theme'
import { ChatAd } from './ChatAd'
import { ChatScroller, type ChatScrollerRef } from './ChatScroller'
import { useAssistantId, useRatings, useWarnings } from './chatData'
import { chatEntries } from './chatEntries'
import { MessageRow } from './MessageRow'

interface Props {
  conversationId: string
  memberId: string
  partnerName: string
  ref: Ref<ChatScrollerRef>
}

const AD_CHOICE = 5

/** A chat of any length, which is read on as the member looks further back. */
export function MessageList({ conversationId, memberId, partnerName, ref }: Props) {
  const { tones } = useTheme()
  const messages = useApp(state => state.getMessages(conversationId))
  const outbox = useApp(state => state.outbox)
  const thoughts = useThoughts(conversationId, memberId)
  const warnings = useWarnings(conversationId)
  const assistantId = useAssistantId()
  const professionalBy = useProfessionals(conversationId, memberId)
  const { ratings, rate } = useRatings(conversationId)
  const [reading, setReading] = useState(false)
  // Set once loadEarlierMessages reports nothing further. It stops later reads, removes the room
  // for the spinner and allows the ad to show.
  const [isWhole, setWhole] = useState(false)

  const entries = chatEntries(
    memberId,
    messages,
    outbox.filter(one => one.conversationId === conversationId),
    thoughts,
  )

  const { ads, countImpression } = useSmartAds('messages', AD_CHOICE)
  // Of the ads that come back just the first is used. Fewer than MESSAGES_READ messages are taken
  // to be the whole chat already, so a short one needn't be read on before the ad may stand there.
  const [ad] = ads
  // It stands above the first message, and counts as seen once somebody can see it there.
  const isAtBeginning = isWhole || messages.length < MESSAGES_READ

  const readOn = async () => {
    // The scroller can reach the start again while a read is still running; this keeps it to one
    // at a time.
    if (reading || isWhole) return
    setReading(true)
    setWhole(!(await useApp.getState().loadEarlierMessages(conversationId)))
    setReading(false)
  }

  // A single unsent message or awaited reply is enough to leave this state, as both are among the
  // entries.
  if (!entries.length) {
    return (
      <EmptyState
        icon="chatbubble-ellipses-outline"
        title="Say hello"
        text={`This is the beginning of your conversation with ${partnerName}.`}
      />
    )
  }
  // The extraData names what renderEntry uses besides the entries; without it a new warning or
  // rating wouldn't redraw rows whose entries are unchanged. Each entry is spread into separate
  // props, so the memo of MessageRow compares its fields and not the entry object.
  return (
    <ChatScroller
      ref={ref}
      entries={entries}
      extraData={[warnings, ratings, assistantId, professionalBy]}
      renderEntry={entry => (
        <MessageRow
          {...entry}
          partnerName={partnerName}
          warning={warnings.get(entry.id)}
          byAssistant={entry.message.senderId === assistantId}
          professional={professionalBy(entry.message.senderId)}
          rating={ratings[entry.id]}
          onRate={rate}
        />
      )}
      header={
        <>
          {ad && isAtBeginning && (
            <View style={{ paddingHorizontal: space.m }}>
              <ChatAd ad={ad} countImpression={countImpression} />
            </View>
          )}
          {!isWhole && (
            // Keeps its room, so that nothing moves when it comes and goes.
            <View style={{ height: 56 }}>
              {reading && <Spinner color={tones.primary.fill} style={{ flex: 1 }} />}
            </View>
          )}
        </>
      }
      onStartReached={readOn}
    />
  )
}

/**
 * One shared object, so that a memoized row gets the same prop on each render until the real name
 * is there.
 */
const NAMELESS: HelpingProfessional = { name: 'Professional', role: undefined }

/** Tells who wrote a message as a professional: in a conversation with the assistant, anybody but its two sides. */
function useProfessionals(conversationId: string, memberId: string) {
  const conversation = useApp(state => state.getConversation(conversationId))
  const assistantId = useAssistantId()
  const isJoined = conversation?.withAssistant === true
  const { data } = useQuery({ ...professionalsOf(conversationId), enabled: isJoined })
  // Answers undefined until both the conversation and the assistant's id are known, or the
  // assistant's own messages would pass for a professional's. With the member m and the assistant
  // a as its sides, m and a give undefined, while a third sender p gives their entry in data, or
  // NAMELESS while there is none.
  return useCallback(
    (senderId: string): HelpingProfessional | undefined =>
      !isJoined || !assistantId || [memberId, assistantId, ...conversation.participants].includes(senderId)
        ? undefined
        : (data?.[senderId] ?? NAMELESS),
    [isJoined, assistantId, memberId, conversation, data],
  )
}

/** The replies that the assistant is thinking about, each where it will stand. */
function useThoughts(conversationId: string, memberId: string): Message[] {
  const awaited = useApp(state => state.awaitedReplies)
  const assistantId = useAssistantId() ?? ''
  // Builds messages without text that exist nowhere in the store. The prefix keeps their ids apart
  // from those of real messages: a reply awaited as 7 becomes "ai_typing_7". The memo keeps the
  // same objects between renders, so their rows aren't drawn again for nothing.
  return useMemo(
    () =>
      awaited
        .filter(one => one.conversationId === conversationId)
        .map(({ id, since }) => ({
          id: `ai_typing_${id}`,
          conversationId,
          senderId: assistantId,
          receiverId: memberId,
          content: '',
          messageType: 'text',
          deletedForSender: false,
          deletedForReceiver: false,
          read: true,
          createdAt: since,
        })),
    [awaited, conversationId, memberId, assistantId],
  )
}
