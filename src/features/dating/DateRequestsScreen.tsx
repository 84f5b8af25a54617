/*
 * Lists a member's date requests in two views, received and sent, cut from one query by comparing
 * the user ids with the member's own. The switch between the views changes what is shown without
 * loading anything. The query is also refetched when one of the listed notices comes in, and the
 * cards handle answers and cancellations themselves.
 */
import { router } from 'expo-router'
import { useState } from 'react'
import { View } from 'react-native'
import { useRefetchOnNotice } from '#/state/notifications/useRefetchOnNotice'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { IconButton } from '#/ui/IconButton'
import { List } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { DateRequestCard } from './DateRequestCard'
import { useDateRequests } from './dateRequests'

type Direction = 'received' | 'sent'

/**
 * The kinds of notice that make this list out of date; useRefetchOnNotice gets them together with
 * the refetch.
 */
const notices = ['dating_date_request', 'dating_date_accepted', 'dating_date_declined']

const toMatches = () => router.push('/dating/matches')

/** The dates that a member was asked for, and those that they asked for. */
export function DateRequestsScreen() {
  const me = useApp(state => state.currentUser?.id)
  const requests = useDateRequests()
  useRefetchOnNotice(notices, requests.refetch)
  const [view, setView] = useState<Direction>('received')
  const all = requests.data
  // Both stay undefined until the requests are there, so the list isn't told of an empty result
  // while it is still loading. Both are filtered whatever the view, because the switch shows both
  // counts.
  const lists = {
    received: all?.filter(({ to_user_id }) => to_user_id === me),
    sent: all?.filter(({ from_user_id }) => from_user_id === me),
  }
  // True when there are no requests in either direction. While loading it is false, as undefined
  // isn't 0. One empty view beside a filled one gets the shorter text without a button.
  const isEmpty = all?.length === 0

  // The list receives the query's own state and functions, with just the data swapped for the
  // chosen view. The view also decides isMine, so a card under "Sent" gets the sender's buttons.
  return (
    <Screen
      title="Date Requests"
      actions={isEmpty && <IconButton icon="add" label="Plan a date" onPress={toMatches} />}
      fixed
    >
      <List
        query={{ ...requests, data: lists[view] }}
        renderItem={request => (
          <DateRequestCard key={request.id} request={request} isMine={view === 'sent'} />
        )}
        gap={space.m}
        maintainVisibleContentPosition={{ disabled: true }}
        header={
          all?.length ? (
            <View style={{ paddingBottom: space.l }}>
              <Segmented
                label="Date requests"
                value={view}
                onChange={setView}
                options={[
                  { value: 'received', title: `Received (${lists.received?.length})` },
                  { value: 'sent', title: `Sent (${lists.sent?.length})` },
                ]}
              />
            </View>
          ) : null
        }
        empty={
          isEmpty ? (
            <EmptyState
              icon="calendar-outline"
              title="No Date Requests"
              text="Create a date request with one of your matches to plan your first date!"
              action={<Button title="Go to Matches" icon="heart-outline" onPress={toMatches} />}
            />
          ) : (
            <EmptyState
              icon="calendar-outline"
              title={
                view === 'received' ? 'No date requests received' : "You haven't sent any date requests yet"
              }
            />
          )
        }
      />
    </Screen>
  )
}
