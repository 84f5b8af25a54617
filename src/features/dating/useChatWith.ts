import { router } from 'expo-router'
import { useState } from 'react'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'

/** Opens the chat with somebody, which is made where there is none yet. */
export function useChatWith(member: string) {
  const [isOpening, setOpening] = useState(false)
  const write = async () => {
    setOpening(true)
    const conversation = await useApp.getState().createOrGetConversation(member)
    setOpening(false)
    if (conversation) router.push(`/messages/${conversation.id}`)
    else alert('Error', 'Could not create conversation')
  }
  return { isOpening, write }
}
