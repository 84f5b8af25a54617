import type { Conversation } from '#/state/records'

export interface Partner {
  id: string
  name: string
  avatar?: string | undefined
}

/** Whom the member writes with; null where the conversation names nobody else. */
export function getOtherParticipant(
  conversation: Conversation,
  memberId: string | undefined,
): Partner | null {
  const place = conversation.participants.findIndex(id => id !== memberId)
  const id = conversation.participants[place]
  if (!memberId || !id) return null
  return {
    id,
    name: conversation.participantNames[place] || 'Unknown',
    avatar: conversation.participantAvatars[place],
  }
}
