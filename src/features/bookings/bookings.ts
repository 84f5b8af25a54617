import { useQuery } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import { allPages } from '#/lib/allPages'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useReadOnReturn } from '#/lib/useReadOnReturn'
import { useApp } from '#/state/store'
import type { LocationType } from './bookingWords'

const KEY = 'bookings'

const readBookings = () =>
  supabase.from('session_details').select(
    `id, conversation_id, status, scheduled_date, scheduled_duration_minutes, location_type, location_address,
       location_notes, others_time_zone, booking_fee_amount, booking_fee_currency, booking_notes,
       professional:session_professionals!professional_sessions_professional_id_fkey(
         user_id, full_name, user:users!professional_profiles_user_id_fkey(profile_picture)),
       user:users!professional_sessions_user_id_fkey(id, full_name, profile_picture),
       role:professional_roles(name)`,
  )
export type Booking = NonNullable<Awaited<ReturnType<typeof readBookings>>['data']>[number]

/** By the member who made them, or by the profile of the professional with whom. */
type Side = 'user_id' | 'professional_id'

const bookingsOf = (side: Side, id: string): Promise<Booking[]> =>
  allPages((from, to) =>
    readBookings()
      .eq(side, id)
      .in('session_type', ['offline_booking', 'scheduled'])
      .order('scheduled_date')
      .order('id')
      .range(from, to),
  )

/** The other side has changed something whenever a notice comes, and the list under it follows. */
function useReadOnNotice() {
  const newest = useApp(({ notifications }) => notifications.find(({ type }) => type === 'booking')?.id)
  const known = useRef(newest)
  useEffect(() => {
    if (known.current === newest) return
    known.current = newest
    void queryClient.invalidateQueries({ queryKey: [KEY] })
  }, [newest])
}

/** The earliest first. Asks nothing before there is somebody to ask for. */
function useBookings(side: Side, id: string | undefined) {
  const queryKey = [KEY, side, id]
  useReadOnReturn(queryKey)
  useReadOnNotice()
  return useQuery({
    queryKey,
    queryFn: () => bookingsOf(side, id ?? ''),
    enabled: id !== undefined,
    staleTime: 0,
  })
}

export const useUserBookings = (userId: string | undefined) => useBookings('user_id', userId)
export const useProfessionalBookings = (profileId: string | undefined) =>
  useBookings('professional_id', profileId)

export const useBooking = (id: string) =>
  useQuery({
    queryKey: [KEY, id],
    queryFn: async () => (await readBookings().eq('id', id).single().throwOnError()).data,
    staleTime: 0,
    gcTime: 0,
  })

export const filters = [
  { value: 'upcoming', title: 'Upcoming' },
  { value: 'past', title: 'Past' },
  { value: 'all', title: 'All' },
] as const
export type Filter = (typeof filters)[number]['value']

type Moment = Pick<Booking, 'scheduled_date' | 'status'>

const isAhead = ({ scheduled_date }: Moment, now: number) =>
  scheduled_date !== null && Date.parse(scheduled_date) >= now

/** Whether the two sides can still do something about it. */
export const isOpen = (booking: Moment, now = Date.now()) =>
  isAhead(booking, now) && booking.status !== 'cancelled' && booking.status !== 'completed'

/** A cancelled booking that would still be ahead is only among all. */
export const passes = (booking: Moment, filter: Filter, now = Date.now()) =>
  filter === 'all' ||
  (filter === 'upcoming' ? isOpen(booking, now) : !isAhead(booking, now) || booking.status === 'completed')

/* Changes. Each throws what the backend says against it. ------------------------------------------------------ */

interface NewBooking {
  /** Made once a booking, so that sending it again makes no second one. */
  id: string
  professionalId: string
  roleId: string
  scheduledDate: Date
  scheduledDurationMinutes: number
  locationType: LocationType
  locationAddress: string
  locationNotes: string
  bookingNotes: string
  /** The member's own to which it shall belong, in place of that with the professional. */
  conversationId: string | undefined
}

export const createProfessionalBooking = (booking: NewBooking) =>
  supabase
    .rpc('book_professional', {
      p_id: booking.id,
      p_professional_id: booking.professionalId,
      p_role_id: booking.roleId,
      p_start: booking.scheduledDate.toISOString(),
      p_minutes: booking.scheduledDurationMinutes,
      p_location_type: booking.locationType,
      p_address: booking.locationAddress,
      p_location_notes: booking.locationNotes,
      p_notes: booking.bookingNotes,
      p_conversation_id: booking.conversationId,
    })
    .throwOnError()

export const rescheduleBooking = (id: string, start: Date, reason: string) =>
  supabase
    .rpc('reschedule_booking', { p_id: id, p_start: start.toISOString(), p_reason: reason })
    .throwOnError()

/** At the time that the professional sees. */
export const confirmBooking = ({ id, scheduled_date }: Booking) =>
  supabase
    .rpc('confirm_booking', { p_id: id, ...(scheduled_date && { p_seen_start: scheduled_date }) })
    .throwOnError()
export const completeBooking = (id: string) => supabase.rpc('complete_booking', { p_id: id }).throwOnError()
export const cancelBooking = (id: string) => supabase.rpc('cancel_booking', { p_id: id }).throwOnError()

/** Changes a booking and says how it went. The lists are read anew either way: somebody else may have been faster. */
export async function change(
  booking: () => PromiseLike<unknown>,
  { done, failed }: { done?: string; failed: string },
) {
  try {
    await booking()
    if (done) alert('Success', done)
  } catch (error) {
    console.warn(failed, error)
    alert('Error', reasonOf(error, failed))
  }
  await queryClient.invalidateQueries({ queryKey: [KEY] })
}
