import { newId } from '#/lib/newId'
import { oneAtATime } from '#/lib/oneAtATime'
import type { Message } from '#/state/records'
import type { Slice } from '#/state/slice'

/** A message that the backend doesn't have yet. */
export interface Outgoing extends Message {
  /** Waits for its member to send it again or to let it go. */
  failed: boolean
}

export type Draft = Pick<Message, 'conversationId' | 'receiverId' | 'content' | 'messageType'> &
  Partial<Pick<Message, 'mediaUrl' | 'documentUrl' | 'documentName'>>

const held = {
  outbox: [] as Outgoing[],
}

interface Actions {
  /** Shows the message at once, and sends it. */
  postMessage(draft: Draft): Promise<void>
  repostMessage(messageId: string): Promise<void>
  discardUnsentMessage(messageId: string): void
}

export type OutboxSlice = typeof held & Actions

export const outboxSlice: Slice<OutboxSlice> = (set, get) => {
  const without = (messageId: string) => get().outbox.filter(({ id }) => id !== messageId)

  const mark = (messageId: string, failed: boolean) =>
    set(({ outbox }) => ({ outbox: outbox.map(one => (one.id === messageId ? { ...one, failed } : one)) }))

  // In the order in which they were written, however long each takes.
  const send = (message: Outgoing) =>
    oneAtATime(`messages to ${message.conversationId}`, async () => {
      if (get().currentUser?.id !== message.senderId) return
      const stored = await get().sendMessage(
        message.conversationId,
        message.receiverId,
        message.content,
        message.mediaUrl,
        message.documentUrl,
        message.documentName,
        message.messageType,
        null,
        null,
        null,
        message.id,
      )
      if (stored) set({ outbox: without(message.id) })
      else mark(message.id, true)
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
      await send(message)
    },

    repostMessage: async messageId => {
      const message = get().outbox.find(({ id }) => id === messageId)
      if (!message?.failed) return
      mark(messageId, false)
      await send(message)
    },

    discardUnsentMessage: messageId => set({ outbox: without(messageId) }),
  }
}
