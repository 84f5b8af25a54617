import { newId } from '#/lib/newId'
import { useApp } from '#/state/store'

/**
 * Writes to somebody from outside their chat, and answers with the conversation. Fails when the message was not stored.
 * With the same id it can be sent again without arriving twice.
 */
export async function sendFirstMessage(member: string, text: string, id = newId()) {
  const { createOrGetConversation, sendMessage } = useApp.getState()
  const conversation = await createOrGetConversation(member)
  if (!conversation) throw new Error('Could not create conversation')
  const sent = await sendMessage(
    conversation.id,
    member,
    text,
    null,
    null,
    null,
    'text',
    null,
    null,
    null,
    id,
  )
  if (!sent) throw new Error('Failed to send message')
  return conversation
}
