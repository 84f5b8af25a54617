import AsyncStorage from '@react-native-async-storage/async-storage'
import { attempt } from '#/lib/attempt'
import { isDeletedFor } from '#/state/records'
import { whenMemberLeaves } from '#/state/session/account'
import type { Slice } from '#/state/slice'

/**
 * What the member has looked at is remembered on their device alone: nobody else learns when a message was read.
 * Times are the backend's, so a wrong clock doesn't matter.
 */
interface Seen {
  /** Everything up to here counts as seen: the device was new to the member then. */
  since: string
  /** The newest message that was seen of each conversation. */
  conversations: Record<string, string>
}

const held = {
  /** Null until the device has said. */
  seenMessages: null as Seen | null,
}

interface Actions {
  recallSeenMessages(): Promise<void>
  /** Its newest message is in front of the member. */
  markConversationSeen(conversationId: string): void
  /** How many of the held messages the member has not seen. */
  countUnseenMessages(conversationId: string): number
}

export type SeenMessagesSlice = typeof held & Actions

const keyOf = (memberId: string) => `@tethervow/seen_messages/${memberId}`

export const seenMessagesSlice: Slice<SeenMessagesSlice> = (set, get) => {
  const save = (memberId: string, seenMessages: Seen) => {
    set({ seenMessages })
    void attempt('Remember seen messages error:', undefined, () =>
      AsyncStorage.setItem(keyOf(memberId), JSON.stringify(seenMessages)),
    )
  }

  return {
    ...held,

    recallSeenMessages: async () => {
      const me = get().currentUser
      if (!me || get().seenMessages) return
      // The next person on this device learns nothing of who talked with whom.
      whenMemberLeaves(() => AsyncStorage.removeItem(keyOf(me.id)))
      const stored = await attempt('Recall seen messages error:', null, () =>
        AsyncStorage.getItem(keyOf(me.id)),
      )
      if (get().currentUser?.id !== me.id || get().seenMessages) return
      if (stored) set({ seenMessages: JSON.parse(stored) })
      else save(me.id, { since: get().conversations[0]?.lastMessageAt ?? '', conversations: {} })
    },

    markConversationSeen: conversationId => {
      const { currentUser, seenMessages, getMessages } = get()
      const newest = getMessages(conversationId).at(-1)?.createdAt
      if (!currentUser || !seenMessages || !newest || newest === seenMessages.conversations[conversationId])
        return
      save(currentUser.id, {
        ...seenMessages,
        conversations: { ...seenMessages.conversations, [conversationId]: newest },
      })
    },

    countUnseenMessages: conversationId => {
      const { currentUser, seenMessages, getMessages } = get()
      if (!currentUser || !seenMessages) return 0
      const last = seenMessages.conversations[conversationId] ?? ''
      const seenUntil = Math.max(Date.parse(seenMessages.since) || 0, Date.parse(last) || 0)
      return getMessages(conversationId).filter(
        message =>
          message.senderId !== currentUser.id &&
          !isDeletedFor(currentUser.id, message) &&
          Date.parse(message.createdAt) > seenUntil,
      ).length
    },
  }
}
