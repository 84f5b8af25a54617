import type { Row } from '#/lib/database.types'
import { openChannel } from '#/lib/liveChannel'
import { useApp } from '#/state/store'

/**
 * A member's channels tell of messages from them and to them. Whoever helps in a conversation of others as a
 * professional hears the rest by a channel of that conversation, for as long as the session lasts.
 */
export function followJoinedConversations() {
  const channels = new Map<string, () => Promise<void>>()

  const leave = (id: string) => {
    const close = channels.get(id)
    channels.delete(id)
    return close?.()
  }
  const join = (id: string) => {
    const app = useApp.getState()
    const filter = `conversation_id=eq.${id}`
    const close = openChannel(
      `joined_conversation:${id}:${Date.now()}`,
      [
        {
          table: 'messages',
          event: 'INSERT',
          filter,
          hear: change => void app.receiveMessage(change.new as Row<'messages'>),
        },
        {
          table: 'professional_sessions',
          event: 'UPDATE',
          filter,
          hear: change => {
            if ((change.new as Row<'professional_sessions'>).status === 'active')
              void app.loadConversation(id)
            else app.dropConversation(id)
          },
        },
      ],
      { ready: () => void app.loadConversation(id) },
    )
    channels.set(id, close)
  }

  const follow = () => {
    const joined = useApp.getState().conversations.filter(({ asProfessional }) => asProfessional)
    for (const { id } of joined) if (!channels.has(id)) join(id)
    for (const id of channels.keys()) if (!joined.some(one => one.id === id)) void leave(id)
  }
  follow()
  const unsubscribe = useApp.subscribe((state, before) => {
    if (state.conversations !== before.conversations) follow()
  })
  return async () => {
    unsubscribe()
    await Promise.all([...channels.keys()].map(leave))
  }
}
