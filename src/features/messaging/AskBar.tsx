/*
 * Takes a question outside any chat, finds or creates the assistant's user and the conversation
 * with it, posts the question there and hands the conversation's id to `onOpen`. A failure on the
 * way ends in an alert, headed by emergency contacts if the question reads like a crisis. While a
 * reply is awaited, the thinking row stands below the field.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { emergencyServices, isCrisis } from '#/lib/assistant/fallback'
import { getOrCreateAIUser } from '#/lib/assistant/replies'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { ComposerField } from '#/ui/ComposerField'
import { space } from '#/ui/metrics'
import { Thinking } from './AssistantParts'
import { LONGEST_TEXT } from './Composer'

interface Props {
  onOpen: (conversationId: string) => void
}

/** Puts a question to the assistant and opens the conversation with it, where the answer comes. */
export function AskBar({ onOpen }: Props) {
  const [question, setQuestion] = useState('')
  const [busy, setBusy] = useState(false)
  // Also when the member has come back here before the answer.
  const isThinking = useApp(state => state.awaitedReplies.length > 0)

  /** Whoever may be in danger reads whom to call all the same. */
  const fail = (reason: string) =>
    alert('Error', isCrisis(question) ? `${emergencyServices(question)}\n\n${reason}` : reason)

  // Each early return comes before the field is cleared, so a question that could not be placed
  // stays there to be sent again.
  const open = async () => {
    const assistant = await getOrCreateAIUser()
    if (!assistant) return fail('Unable to connect to Tethervow AI.')
    const conversation = await useApp.getState().createOrGetConversation(assistant.id)
    if (!conversation) return fail('Could not create conversation with Tethervow AI.')
    // Not awaited, so that the conversation opens without waiting for the post to finish.
    // `question` is this render's value, which clearing the field below doesn't change.
    void useApp.getState().postMessage({
      conversationId: conversation.id,
      receiverId: assistant.id,
      content: question.trim(),
      messageType: 'text',
    })
    setQuestion('')
    onOpen(conversation.id)
  }
  const handleAISubmit = () => {
    setBusy(true)
    // `finally` lowers the flag after the early returns in `open` too, not just after success.
    open().finally(() => setBusy(false))
  }

  return (
    <View style={{ gap: space.m, paddingBottom: space.l }}>
      <View style={{ flexDirection: 'row' }}>
        <ComposerField
          label="Ask Tethervow AI"
          placeholder="Ask Tethervow AI or Search"
          value={question}
          onChange={setQuestion}
          onSend={handleAISubmit}
          busy={busy}
          maxLength={LONGEST_TEXT}
        />
      </View>
      {isThinking && <Thinking />}
    </View>
  )
}
