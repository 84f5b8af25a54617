/*
 * Gives a match two buttons, one that opens the chat and one that starts a date request carrying
 * the match's id.
 */
import { router } from 'expo-router'
import { Button } from '#/ui/Button'
import type { Match } from './matches'
import { nameOf } from './PersonRow'
import { useChatWith } from './useChatWith'

/** What can be done with a match, side by side. */
export function MatchButtons({ match, size }: { match: Match; size?: 'small' }) {
  const name = nameOf(match.matched_user)
  const { isOpening, write } = useChatWith(match.matched_user.id)
  // The size is left out altogether when none is given, rather than passed as undefined.
  const shared = { ...(size && { size }), style: { flexGrow: 1 } }
  // A fragment has no layout, so the parent must provide the row in which both grow.
  return (
    <>
      <Button
        title="Message"
        accessibilityLabel={`Message ${name}`}
        icon="chatbubble-outline"
        loading={isOpening}
        onPress={write}
        {...shared}
      />
      <Button
        title="Plan a Date"
        accessibilityLabel={`Plan a date with ${name}`}
        icon="calendar"
        variant="tinted"
        onPress={() => router.push(`/dating/create-date-request?matchId=${match.id}`)}
        {...shared}
      />
    </>
  )
}
