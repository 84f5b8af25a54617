import type { Outgoing } from '#/state/messaging/outbox'
import { isDeletedFor, type Message } from '#/state/records'
import { dayName } from './times'

/** One line of a chat: a message with what its place among the others adds. */
export interface ChatEntry {
  id: string
  message: Message | Outgoing
  own: boolean
  /** Written to the member or by them. A professional also sees what the two others say. */
  concernsMember: boolean
  /** Of the first message of a day. */
  day?: string | undefined
  /** Comes from the same person as the one above it. */
  follows: boolean
  /** The assistant is still thinking about what to say here. */
  thinking: boolean
}

/**
 * What the member still sees of a chat, oldest first; what is on its way stands last, below it what the assistant will
 * say.
 */
export function chatEntries(
  memberId: string,
  messages: Message[],
  outbox: Outgoing[],
  awaited: Message[] = [],
): ChatEntry[] {
  const stored = new Set(messages.map(({ id }) => id))
  const shown = [
    ...messages.filter(message => !isDeletedFor(memberId, message)),
    ...outbox.filter(({ id }) => !stored.has(id)),
    ...awaited,
  ]
  let lastDay = ''
  return shown.map((message, index) => {
    const day = new Date(message.createdAt).toDateString()
    const isFirst = day !== lastDay
    lastDay = day
    return {
      id: message.id,
      message,
      own: message.senderId === memberId,
      concernsMember: [message.senderId, message.receiverId].includes(memberId),
      day: isFirst ? dayName(message.createdAt) : undefined,
      follows: !isFirst && shown[index - 1]?.senderId === message.senderId,
      thinking: awaited.includes(message),
    }
  })
}
