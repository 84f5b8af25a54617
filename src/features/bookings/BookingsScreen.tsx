/*
 * Lists the bookings that the signed-in member has made and lets them reschedule or cancel those
 * still open. The user's id from the store feeds the query, BookingList filters its result, and
 * each row becomes a card. Rescheduling goes to another route, while cancelling runs through
 * `change`, which invalidates the booking queries so that the list follows.
 */
import { router } from 'expo-router'
import { useOwnProfessionalProfile } from '#/state/professionals/ownProfile'
import { useApp } from '#/state/store'
import { Button } from '#/ui/Button'
import { BookingAction, BookingCard, Note } from './BookingCard'
import { BookingList } from './BookingList'
import { type Booking, cancelBooking, change, isOpen, useUserBookings } from './bookings'

const book = () => router.push('/bookings/create')

/** The bookings that a member has made. */
export function BookingsScreen() {
  // Without a current user the id is undefined and the query stays disabled instead of asking for
  // nobody.
  const bookings = useUserBookings(useApp(state => state.currentUser?.id))
  const { data: profile } = useOwnProfessionalProfile()
  return (
    <BookingList
      query={bookings}
      actions={
        <>
          {/* While staff look at a profile, its owner's menu leads here, and clients still come. */}
          {profile && profile.approval_status !== 'approved' && (
            <Button
              title="Clients"
              variant="plain"
              size="small"
              onPress={() => router.push('/professional/bookings')}
            />
          )}
          <Button title="Book" icon="add" variant="plain" size="small" onPress={book} />
        </>
      }
      invitation={<Button title="Create Your First Booking" icon="add" onPress={book} />}
      renderItem={booking => <MyBooking booking={booking} />}
    />
  )
}

/**
 * `isOpen` compares with the clock at render time, so a booking whose start has passed loses its
 * buttons at the next render. The reschedule link carries no `isProfessional`, which makes that
 * screen name the professional as the other side. `change` gets no `done` text here, so a
 * successful cancellation shows only in the list.
 */
function MyBooking({ booking }: { booking: Booking }) {
  const { professional, role } = booking
  const name = professional?.full_name || 'Professional'
  return (
    <BookingCard
      booking={booking}
      person={{
        id: professional?.user_id,
        name,
        picture: professional?.user?.profile_picture,
        role: role?.name || 'Professional',
      }}
      notes={<Note text={booking.location_notes} />}
    >
      {isOpen(booking) && (
        <>
          <BookingAction
            title="Reschedule"
            icon="calendar-outline"
            variant="outline"
            booking={booking}
            onPress={() => router.push(`/bookings/reschedule?sessionId=${booking.id}`)}
          />
          <BookingAction
            title="Cancel"
            icon="close"
            tone="danger"
            booking={booking}
            onPress={() => change(() => cancelBooking(booking.id), { failed: 'Failed to cancel booking' })}
          />
        </>
      )}
    </BookingCard>
  )
}
