/*
 * Shows the conversation whose id is in the route, and puts the list of conversations beside it
 * once the window is at least WIDE_WINDOW wide. The route's id alone decides which one is open:
 * the list changes it, and the chat pane is built anew for each id. The pane draws the chat from
 * the store's copy of the conversation. While the store has none, a query asks it to load one, and
 * a loading sign or an empty state stands in the chat's place.
 */
import { useQuery } from '@tanstack/react-query'
import { router, useLocalSearchParams } from 'expo-router'
import { useRef } from 'react'
import { useWindowDimensions, View } from 'react-native'
import { isId } from '#/lib/newId'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { space, WIDE_WINDOW } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'
import { Chat } from './Chat'
import { ConversationList } from './ConversationList'
import { getOtherParticipant } from './partner'

/** The list beside an open conversation. */
const SIDE = 360

/** One conversation; in a wide window beside the others. */
export function ConversationDetailScreen() {
  const styles = useStyles()
  const { conversationId } = useLocalSearchParams<{ conversationId: string }>()
  const wide = useWindowDimensions().width >= WIDE_WINDOW
  // Choosing in the side list changes the id of the route that is already open instead of opening
  // another screen. The key then makes React drop the old OpenConversation with its ref, so
  // nothing remembered about one conversation carries over to the next.
  return (
    <View style={styles.panes}>
      {wide && (
        <View role="navigation" aria-label="Conversations" style={styles.side}>
          <Text variant="title" level={2} style={styles.title}>
            Messages
          </Text>
          <ConversationList openId={conversationId} onOpen={id => router.setParams({ conversationId: id })} />
        </View>
      )}
      <View style={styles.chat}>
        <OpenConversation key={conversationId} conversationId={conversationId} />
      </View>
    </View>
  )
}

function OpenConversation({ conversationId }: { conversationId: string }) {
  const memberId = useApp(state => state.currentUser?.id)
  const conversation = useApp(state => state.getConversation(conversationId))
  // One from further down the list, or before the list is here.
  const { isPending } = useQuery({
    queryKey: ['conversation', conversationId],
    // An id that fails isId is never asked for: the query settles on null and "Conversation not
    // found" follows. It must be null, since a query function may not return undefined. With both
    // times at 0 no answer is kept for a later visit.
    queryFn: () => (isId(conversationId) ? useApp.getState().loadConversation(conversationId) : null),
    enabled: memberId !== undefined && !conversation,
    staleTime: 0,
    gcTime: 0,
  })
  // Outlives the conversation's leaving the store. Once it is gone its asProfessional can't be
  // read any more, and this last known value tells an ended session from a conversation that
  // wasn't found.
  const wasProfessional = useRef(false)
  if (conversation) wasProfessional.current = conversation.asProfessional
  const partner = conversation && getOtherParticipant(conversation, memberId)

  if (memberId && partner)
    return <Chat conversationId={conversationId} memberId={memberId} partner={partner} />
  // The ended session comes before the loading sign, because losing the conversation also switches
  // the query on. A query that is switched off and has no data counts as pending too, so without a
  // memberId this shows loading, not "not found".
  return (
    <Screen title="Chat">
      {wasProfessional.current ? (
        <EmptyState
          icon="checkmark-circle-outline"
          title="This session has ended"
          text="The conversation belongs to the member and the assistant again."
          action={
            <Button
              title="Session Requests"
              variant="tinted"
              onPress={() => router.replace('/professional/session-requests')}
            />
          }
        />
      ) : isPending ? (
        <Loading label="Loading conversation..." />
      ) : (
        <EmptyState
          icon="chatbubbles-outline"
          tone="neutral"
          title="Conversation not found"
          text="It may have been deleted. Please check your connection if you think it is still there."
        />
      )}
    </Screen>
  )
}

const useStyles = themedStyles(({ colors, tones }) => ({
  panes: { flex: 1, flexDirection: 'row' },
  side: {
    width: SIDE,
    borderRightWidth: 1,
    borderRightColor: colors.border.light,
    backgroundColor: tones.surface,
  },
  title: { paddingHorizontal: space.xl, paddingTop: space.xl },
  chat: { flex: 1 },
}))
