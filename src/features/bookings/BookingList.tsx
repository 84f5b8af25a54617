/*
 * Shows a list of bookings under a filter and leaves the fetching, the cards and the header's
 * buttons to its callers. The whole list sits in the caller's query; filtering and ordering happen
 * here on each render, so switching filters shows rows at once while a new read runs. A
 * `bookingId` in the route decides the first filter and moves that booking to the top.
 */
import { useLocalSearchParams } from 'expo-router'
import { type ReactElement, type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { List, type ListQuery } from '#/ui/List'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Segmented } from '#/ui/Segmented'
import { type Booking, type Filter, filters, passes } from './bookings'

const nothing: Record<Filter, string> = {
  upcoming: "You don't have any upcoming bookings",
  past: "You don't have any past bookings",
  all: "You don't have any bookings yet",
}

interface Props {
  query: ListQuery<Booking> & { data: Booking[] | undefined; isFetchedAfterMount: boolean }
  renderItem: (booking: Booking) => ReactElement
  /** In the header. */
  actions?: ReactNode
  /** Under "nothing here", where there could be something. */
  invitation?: ReactNode
}

/** "My Bookings", for members and for professionals. */
export function BookingList({ query, renderItem, actions, invitation }: Props) {
  // The booking that a notice led to comes first, under whichever filter it is by now.
  const { bookingId } = useLocalSearchParams<{ bookingId?: string }>()
  // Null means the filter still waits for the booking in the route; until then 'upcoming' is
  // shown. A tap in the meantime fills it, and the tap then stands.
  const [chosen, setFilter] = useState<Filter | null>(bookingId ? null : 'upcoming')
  if (chosen === null && query.isFetchedAfterMount) {
    const sought = query.data?.find(({ id }) => id === bookingId)
    // A cancelled booking still ahead fails 'upcoming' and 'past', so 'all' is set; one not found
    // gives 'upcoming'. The value is never null, so this update during render happens once.
    setFilter(filters.find(({ value }) => sought && passes(sought, value))?.value ?? 'upcoming')
  }
  const filter = chosen ?? 'upcoming'
  const choose = (value: Filter) => {
    setFilter(value)
    void query.refetch()
  }
  // `filter` makes a new array, so sorting leaves the query's cached one alone. Ties give 0 and
  // keep the query's order.
  const shown = query.data
    ?.filter(booking => passes(booking, filter))
    .sort((one, other) => Number(other.id === bookingId) - Number(one.id === bookingId))
  return (
    <Screen title="My Bookings" actions={actions} fixed>
      <List
        query={{ ...query, data: shown }}
        renderItem={renderItem}
        gap={space.m}
        maintainVisibleContentPosition={{ disabled: true }}
        header={
          <View style={{ gap: space.m, paddingBottom: space.l }}>
            <Segmented label="Bookings" options={filters} value={filter} onChange={choose} />
            {query.isError && Boolean(shown?.length) && (
              <Notice tone="warning" title="These bookings may have changed">
                <Button title="Try again" size="small" variant="tinted" onPress={query.refetch} />
              </Notice>
            )}
          </View>
        }
        empty={
          <EmptyState
            icon="calendar-outline"
            title="No bookings found"
            text={nothing[filter]}
            action={filter !== 'past' && invitation}
          />
        }
      />
    </Screen>
  )
}
