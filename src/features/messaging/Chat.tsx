/*
 * Puts a conversation's screen together: the partner in the heading, the messages over the chosen
 * background, the composer at the foot and the sheet for changing the background. State that
 * several of them need lives here, such as whether the member is writing, which the composer
 * reports and the live help reads. While the screen is in front, effects mark the conversation as
 * seen and its notices as read.
 */
import { router, useIsFocused } from 'expo-router'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { LiveHelp } from '#/features/live-help/LiveHelp'
import { markNoticesRead } from '#/state/notifications/markNoticesRead'
import { usePresence } from '#/state/presence/usePresence'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { IconButton } from '#/ui/IconButton'
import { radius, space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { Touchable } from '#/ui/Touchable'
import { BackgroundSheet } from './BackgroundSheet'
import { ChatGround } from './ChatGround'
import type { ChatScrollerRef } from './ChatScroller'
import { Composer } from './Composer'
import { useChatBackground, useLiveChat } from './chatData'
import { MessageList } from './MessageList'
import type { Partner } from './partner'
import { getLastSeenText } from './times'

interface Props {
  conversationId: string
  memberId: string
  partner: Partner
}

/** One conversation, with everything that can be done in it. */
export function Chat({ conversationId, memberId, partner }: Props) {
  // Read once for both the ground behind the messages and the sheet that changes it.
  const background = useChatBackground(conversationId)
  // Turns just the sheet's `visible`; the sheet itself stays mounted and so keeps a picture that
  // wasn't applied.
  const [isChoosing, setChoosing] = useState(false)
  const [isWriting, setWriting] = useState(false)
  // Lets the composer, which stands outside the list, scroll it to the end 50 ms after sending.
  const list = useRef<ChatScrollerRef>(null)
  // Undefined as long as the store doesn't have the conversation, and the live help is left out
  // until it does.
  const withAssistant = useApp(state => state.getConversation(conversationId)?.withAssistant)
  useLiveChat(conversationId)
  useSeen(conversationId)

  return (
    <Screen
      title={partner.name}
      heading={<PartnerHeading partner={partner} />}
      actions={
        <IconButton icon="color-palette-outline" label="Chat background" onPress={() => setChoosing(true)} />
      }
      footer={
        <Composer
          conversationId={conversationId}
          receiverId={partner.id}
          // Once the new message stands there.
          onSent={() => setTimeout(() => list.current?.scrollToEnd(), 50)}
          onWriting={setWriting}
        />
      }
      fixed
    >
      {withAssistant && (
        <LiveHelp conversationId={conversationId} memberId={memberId} isWriting={isWriting} />
      )}
      <View style={styles.fill}>
        <ChatGround background={background} />
        <MessageList
          ref={list}
          conversationId={conversationId}
          memberId={memberId}
          partnerName={partner.name}
        />
      </View>
      <BackgroundSheet
        conversationId={conversationId}
        background={background}
        visible={isChoosing}
        onClose={() => setChoosing(false)}
      />
    </Screen>
  )
}

function PartnerHeading({ partner: { id, name, avatar } }: { partner: Partner }) {
  // Missing until the partner's presence is in the store. Until then the avatar shows "offline"
  // and the caption "Loading...", so the two differ on purpose of the fallback alone.
  const status = useApp(state => state.userStatuses[id])
  usePresence([id])
  return (
    <Touchable onPress={() => router.push(`/profile/${id}`)} style={styles.partner}>
      <Avatar uri={avatar} name={name} size={40} status={status?.statusType ?? 'offline'} />
      <View style={styles.fill}>
        <Text variant="strong" numberOfLines={1}>
          {name}
        </Text>
        <Text variant="caption" color="secondary" numberOfLines={1}>
          {status ? getLastSeenText(status) : 'Loading...'}
        </Text>
      </View>
    </Touchable>
  )
}

/** What arrives while the chat is in front counts as seen, and its notices as read. */
function useSeen(conversationId: string) {
  const isFocused = useIsFocused()
  // Not used in the effect's body. It is a dependency, so that a message arriving while the chat
  // is open marks the conversation again.
  const messages = useApp(state => state.getMessages(conversationId))
  // Null stands for seen messages that haven't been recalled yet. Marking waits for them, and this
  // flag turning true runs the effect again.
  const isRecalled = useApp(state => state.seenMessages !== null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new message is a reason to look again
  useEffect(() => {
    if (isFocused && isRecalled) useApp.getState().markConversationSeen(conversationId)
  }, [conversationId, isFocused, isRecalled, messages])

  // Like `messages` above, a trigger: a notice that comes in while the chat is in front is marked
  // without leaving and returning.
  const notifications = useApp(state => state.notifications)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new notice is a reason to look again
  useEffect(() => {
    // Notices of other types, or of other conversations, are not matched. A notice without `data`
    // isn't either.
    if (isFocused)
      markNoticesRead(({ type, data }) => type === 'message' && data?.conversationId === conversationId)
  }, [conversationId, isFocused, notifications])
}

/**
 * `fill` serves both the message area and the text beside the avatar. `alignSelf` keeps the
 * pressable part of the heading as narrow as its content, and `maxWidth` makes a long name shorten
 * instead of overflowing.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  partner: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    maxWidth: '100%',
    gap: space.m,
    paddingRight: space.m,
    borderRadius: radius.m,
  },
})
