/*
 * Draws the store's conversations that have messages as a list that can be refreshed and read on.
 * It passes the partners' ids to usePresence and leaves the opening to its caller, so it serves
 * both as a whole screen and as a side pane. The openId goes to the list as extraData as well,
 * because it isn't part of the items and a change of it must still redraw the rows.
 */
import { type ReactElement, useState } from 'react'
import { usePresence } from '#/state/presence/usePresence'
import { useApp } from '#/state/store'
import { useFirstLoad } from '#/state/useFirstLoad'
import { EmptyState } from '#/ui/EmptyState'
import { Entrance } from '#/ui/Entrance'
import { held, List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { ConversationRow } from './ConversationRow'
import { getOtherParticipant } from './partner'

interface Props {
  /** The one that stands open beside the list. */
  openId?: string
  onOpen: (conversationId: string) => void
  header?: ReactElement
}

/** The member's conversations in which something is written, newest first. */
export function ConversationList({ openId, onOpen, header }: Props) {
  const app = useApp.getState()
  const memberId = useApp(state => state.currentUser?.id)
  const conversations = useApp(state => state.conversations)
  const messages = useApp(state => state.conversationMessages)
  const hasNextPage = useApp(state => state.conversationsReadTo !== '')
  const loading = useFirstLoad('loadConversations')
  const [isReadingOn, setReadingOn] = useState(false)

  // Keeps the store's order; nothing is sorted here. A conversation with no entry in messages is
  // dropped just like one whose entry is empty.
  const written = conversations.filter(({ id }) => messages[id]?.length)
  // The empty array makes flatMap skip a conversation without a partner: partners a, none and b
  // give [a, b].
  usePresence(written.flatMap(one => getOtherParticipant(one, memberId)?.id ?? []))

  const readOn = () => {
    setReadingOn(true)
    // Clears the flag after a failure too, or the list would look as if it were still fetching.
    app.loadEarlierConversations().finally(() => setReadingOn(false))
  }

  return (
    <List
      query={{
        ...held(written, { loading, refresh: app.loadConversations }),
        hasNextPage,
        isFetchingNextPage: isReadingOn,
        fetchNextPage: readOn,
      }}
      top={header}
      gap={space.xs}
      extraData={openId}
      empty={
        <Entrance>
          <EmptyState
            icon="chatbubbles-outline"
            title="No Messages Yet"
            text="Start conversations with other verified members"
          />
        </Entrance>
      }
      renderItem={conversation => (
        <ConversationRow conversation={conversation} open={conversation.id === openId} onOpen={onOpen} />
      )}
    />
  )
}
