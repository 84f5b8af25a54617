/*
 * Offers the lines that getConversationStarters draws from a profile as buttons. A press first
 * tries to like the member, then sends the line as a first message and opens the conversation that
 * comes back.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { reasonOf } from '#/lib/failure'
import { alertFailure } from '#/state/alertFailure'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { getConversationStarters } from './compatibility'
import type { DatingProfile } from './datingProfiles'
import { removeFromDeck } from './deck'
import { sendFirstMessage } from './firstMessage'
import { likeUser } from './likes'

/** First lines to choose from. One is sent with a like, and the chat opens. */
export function Starters({ profile }: { profile: DatingProfile }) {
  const starters = getConversationStarters(profile)
  // The line on its way, or null when idle. While it is set all buttons are disabled, which
  // prevents a second message.
  const [sending, setSending] = useState<string | null>(null)
  if (starters.length === 0) return null

  const send = async (text: string) => {
    const member = profile.user_id
    setSending(text)
    try {
      // A failed like is only logged, and the message still goes out; the card then stays in the
      // deck. An error in removeFromDeck is not caught by the second handler: it reaches the catch
      // below, and no message is sent.
      await likeUser(member).then(
        () => removeFromDeck(member),
        error => console.warn('Could not like user before sending starter:', error.message),
      )
      const conversation = await sendFirstMessage(member, text)
      router.push(`/messages/${conversation.id}`)
    } catch (error) {
      console.warn('Error sending conversation starter:', (error as Error).message)
      await alertFailure(reasonOf(error, 'Failed to send conversation starter'))
    }
    setSending(null)
  }

  return (
    <Card title="Conversation Starters 💬">
      {starters.map((text, place) => (
        <Button
          // biome-ignore lint/suspicious/noArrayIndexKey: two prompts can ask the same
          key={place}
          title={text}
          variant="tinted"
          icon="chatbubble-ellipses-outline"
          loading={sending === text}
          disabled={sending !== null}
          onPress={() => send(text)}
        />
      ))}
    </Card>
  )
}
