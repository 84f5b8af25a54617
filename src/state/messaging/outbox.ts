/*
 * Holds messages in the store and on the device until the backend has them. A posted message is
 * listed, written to the device and then sent, in turn with the others of its conversation.
 * Success removes it from both places; failure leaves it marked, to be sent again by hand or by
 * `sendWaitingMessages`, which also takes up what the device kept from before.
 */
import AsyncStorage from '@react-native-async-storage/async-storage'
import { attempt } from '#/lib/attempt'
import { newId } from '#/lib/newId'
import { oneAtATime } from '#/lib/oneAtATime'
import type { Message } from '#/state/records'
import { whenMemberLeaves } from '#/state/session/account'
import type { Slice } from '#/state/slice'
import { refusedMessages } from './messageRows'

/** A message that the backend doesn't have yet. */
export interface Outgoing extends Message {
  /** Couldn't be sent. Its member can send it again or let it go; unless it was refused, it also leaves by itself. */
  failed: boolean
  refused?: boolean
  stickerId?: string
}

export type Draft = Pick<Message, 'conversationId' | 'receiverId' | 'content' | 'messageType'> &
  Partial<Pick<Outgoing, 'mediaUrl' | 'documentUrl' | 'documentName' | 'stickerId'>>

const held = {
  outbox: [] as Outgoing[],
}

interface Actions {
  /** Shows the message at once, and sends it. */
  postMessage(draft: Draft): Promise<void>
  repostMessage(messageId: string): Promise<void>
  discardUnsentMessage(messageId: string): void
  /** Sends what waits, also from before the app was closed. */
  sendWaitingMessages(): Promise<void>
}

export type OutboxSlice = typeof held & Actions

/** Until then another window of the same browser may still be sending what it wrote. */
const ANOTHERS_MS = 60_000

// Each message is kept on the device by itself, under its member.

const keyOf = ({ senderId, id }: Pick<Message, 'senderId' | 'id'>) => `@tethervow/unsent/${senderId}/${id}`

const keep = (message: Outgoing) =>
  attempt('Keep unsent message error:', undefined, () =>
    AsyncStorage.setItem(keyOf(message), JSON.stringify(message)),
  )

const letGo = (message: Outgoing) =>
  attempt('Forget unsent message error:', undefined, () => AsyncStorage.removeItem(keyOf(message)))

const readKept = (memberId: string) =>
  attempt('Read unsent messages error:', [], async () => {
    // The empty id leaves a prefix that ends in a slash, so member `m1` doesn't match the keys of
    // `m10`.
    const keys = (await AsyncStorage.getAllKeys()).filter(key =>
      key.startsWith(keyOf({ senderId: memberId, id: '' })),
    )
    const kept = await AsyncStorage.multiGet(keys)
    // A message let go since the keys were listed has no text any more, and is passed over.
    const messages = kept.flatMap(([, text]) => (text ? [JSON.parse(text) as Outgoing] : []))
    return messages.sort((one, other) => one.createdAt.localeCompare(other.createdAt))
  })

export const outboxSlice: Slice<OutboxSlice> = (set, get) => {
  /** What was left from before has been taken up for the member. */
  let hasRecalled = false

  const without = (messageId: string) => get().outbox.filter(({ id }) => id !== messageId)

  const mark = (messageId: string, change: Partial<Outgoing>) =>
    set(({ outbox }) => ({ outbox: outbox.map(one => (one.id === messageId ? { ...one, ...change } : one)) }))

  // In the order in which they were written, however long each takes.
  const send = (message: Outgoing) =>
    oneAtATime(`messages to ${message.conversationId}`, async () => {
      // Checked only when its turn comes: by then the message may have been discarded, or stored
      // by an earlier send, or its member may have left.
      const isWaiting = get().outbox.some(({ id }) => id === message.id)
      if (!isWaiting || get().currentUser?.id !== message.senderId) return
      // Passes the message's own id, so that a repeat after a lost answer finds the stored row and
      // makes no second one.
      const stored = await get().sendMessage(
        message.conversationId,
        message.receiverId,
        message.content,
        message.mediaUrl,
        message.documentUrl,
        message.documentName,
        message.messageType,
        message.stickerId,
        null,
        null,
        message.id,
      )
      if (stored) {
        set({ outbox: without(message.id) })
        void get().answerAsAssistant(stored)
        // If the app closes before this, the kept copy is sent once more under the same id and
        // counts as stored.
        await letGo(message)
      } else if (refusedMessages.has(message.id)) {
        // `refusedMessages` lives in memory only, so the refusal is also written to the device;
        // otherwise the message would be sent by itself again after a restart.
        mark(message.id, { failed: true, refused: true })
        await keep({ ...message, failed: true, refused: true })
      } else mark(message.id, { failed: true })
    })

  return {
    ...held,

    postMessage: async draft => {
      const me = get().currentUser
      if (!me) return
      const message: Outgoing = {
        ...draft,
        id: newId(),
        senderId: me.id,
        deletedForSender: false,
        deletedForReceiver: false,
        read: false,
        createdAt: new Date().toISOString(),
        failed: false,
      }
      set(({ outbox }) => ({ outbox: [...outbox, message] }))
      await keep(message)
      await send(message)
    },

    repostMessage: async messageId => {
      const message = get().outbox.find(({ id }) => id === messageId)
      // A message still on its way isn't marked failed, so a second tap does nothing.
      if (!message?.failed) return
      mark(messageId, { failed: false })
      await send(message)
    },

    discardUnsentMessage: messageId => {
      // Looked up before it leaves the list, as its key on the device needs the sender too.
      const message = get().outbox.find(({ id }) => id === messageId)
      set({ outbox: without(messageId) })
      if (message) void letGo(message)
    },

    sendWaitingMessages: async () => {
      const me = get().currentUser
      if (!me) return
      const kept = await readKept(me.id)
      // Somebody else may have signed in while the device was read.
      if (get().currentUser?.id !== me.id) return
      const isHeld = ({ id }: Outgoing) => get().outbox.some(one => one.id === id)
      // The first recall takes everything. After it, an unlisted message written 20 seconds ago is
      // left alone, and one of 70 seconds is taken up.
      const isAnothers = ({ createdAt }: Outgoing) =>
        hasRecalled && Date.now() - Date.parse(createdAt) < ANOTHERS_MS
      // Marked failed whatever the device says, since the last step sends only failed ones. A kept
      // `refused` stays and holds its message back.
      const recalled = kept
        .filter(one => !isHeld(one) && !isAnothers(one))
        .map(one => ({ ...one, failed: true }))
      // Set only after the filter above, which still needs the old value.
      if (!hasRecalled) {
        hasRecalled = true
        whenMemberLeaves(() => {
          hasRecalled = false
        })
      }
      if (recalled.length) set(({ outbox }) => ({ outbox: [...recalled, ...outbox] }))
      await Promise.all(get().outbox.flatMap(one => (one.failed && !one.refused ? send(one) : [])))
    },
  }
}
