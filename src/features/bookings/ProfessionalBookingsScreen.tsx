/*
 * Lists the bookings made with the signed-in professional and offers the steps that fit each one's
 * status. The professional's own profile has to load first, as its id selects the bookings.
 * Confirming, completing and cancelling go through `change`, which reports the outcome and
 * invalidates the booking queries, so a card's buttons follow the status read afterwards.
 * Rescheduling opens its own route.
 */
import { router } from 'expo-router'
import { confirm } from '#/lib/dialogs'
import { useOwnProfessionalProfile } from '#/state/professionals/ownProfile'
import { Button } from '#/ui/Button'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Screen } from '#/ui/Screen'
import { BookingAction, BookingCard, Note } from './BookingCard'
import { BookingList } from './BookingList'
import {
  type Booking,
  cancelBooking,
  change,
  completeBooking,
  confirmBooking,
  isOpen,
  useProfessionalBookings,
} from './bookings'

/** The bookings that members have made with the professional. */
export function ProfessionalBookingsScreen() {
  const profile = useOwnProfessionalProfile()
  // This hook has to run before the early return below, since hooks need the same order on each
  // render. While the profile loads, the id is undefined and the query asks nothing.
  const bookings = useProfessionalBookings(profile.data?.id)

  // Null is a finished read that found no profile; undefined means still loading and goes on to
  // the list, which then has a query without data. A failed re-read of a loaded profile doesn't
  // replace the list.
  if (profile.isLoadingError || profile.data === null) {
    return (
      <Screen title="My Bookings">
        {profile.isLoadingError ? (
          <ErrorState title="Failed to load professional profile" onRetry={profile.refetch} />
        ) : (
          <EmptyState icon="briefcase-outline" title="Professional profile not found" />
        )}
      </Screen>
    )
  }
  return (
    <BookingList
      query={bookings}
      // Professionals book others too, and their menu leads here only.
      actions={
        <Button title="Booked by me" variant="plain" size="small" onPress={() => router.push('/bookings')} />
      }
      renderItem={booking => <ClientBooking booking={booking} />}
    />
  )
}

/**
 * `confirm` is awaited first, and a falsy answer ends the chain: nothing is sent and no list is
 * read again.
 */
const markCompleted = async ({ id }: Booking) =>
  (await confirm({
    title: 'Complete Booking',
    message: 'Mark this booking as completed?',
    yes: 'Complete',
  })) &&
  change(() => completeBooking(id), {
    done: 'Booking marked as completed',
    failed: 'Failed to complete booking',
  })

const cancel = async ({ id }: Booking) =>
  (await confirm({
    title: 'Cancel Booking',
    message: 'Are you sure you want to cancel this booking?',
    yes: 'Yes, Cancel',
    no: 'No',
    destructive: true,
  })) && change(() => cancelBooking(id), { done: 'Booking cancelled', failed: 'Failed to cancel booking' })

/**
 * A 'scheduled' booking can be confirmed and a 'confirmed' one completed, so at most one of these
 * two buttons shows; any open booking can be moved or cancelled. Confirming passes the whole
 * booking, not just its id, because `confirmBooking` also sends the start shown on this card.
 * `isProfessional=true` tells the reschedule screen to name the client as the other side.
 */
function ClientBooking({ booking }: { booking: Booking }) {
  const { user, role, status } = booking
  const name = user?.full_name || 'User'
  return (
    <BookingCard
      booking={booking}
      person={{ id: user?.id, name, picture: user?.profile_picture, role: role?.name || 'Client' }}
      notes={
        <>
          <Note title="Location Notes:" text={booking.location_notes} />
          <Note title="Your Notes:" text={booking.booking_notes} />
        </>
      }
    >
      {isOpen(booking) && (
        <>
          {status === 'scheduled' && (
            <BookingAction
              title="Confirm"
              icon="checkmark"
              variant="filled"
              booking={booking}
              onPress={() =>
                change(() => confirmBooking(booking), {
                  done: 'Booking confirmed',
                  failed: 'Failed to confirm booking',
                })
              }
            />
          )}
          {status === 'confirmed' && (
            <BookingAction
              title="Complete"
              icon="checkmark-done"
              variant="filled"
              tone="success"
              booking={booking}
              onPress={() => markCompleted(booking)}
            />
          )}
          <BookingAction
            title="Reschedule"
            icon="calendar-outline"
            variant="outline"
            booking={booking}
            onPress={() => router.push(`/bookings/reschedule?sessionId=${booking.id}&isProfessional=true`)}
          />
          <BookingAction
            title="Cancel"
            icon="close"
            tone="danger"
            booking={booking}
            onPress={() => cancel(booking)}
          />
        </>
      )}
    </BookingCard>
  )
}
