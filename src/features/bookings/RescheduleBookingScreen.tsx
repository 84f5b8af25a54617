/*
 * Loads one booking by the id in the route and moves it to a new moment, for the member or the
 * professional. The form mounts only once the booking is there, since its first moment comes from
 * the booking. Saving sends the moment and the reason, marks the cached bookings as stale and
 * offers the way back; a failed load shows an alert and leaves the screen.
 */
import { useLocalSearchParams } from 'expo-router'
import { useEffect, useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { queryClient } from '#/lib/queryClient'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Fact } from '#/ui/Fact'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { MomentFields } from '#/ui/MomentFields'
import { space } from '#/ui/metrics'
import { Notice } from '#/ui/Notice'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useMoment } from '#/ui/useMoment'
import { type Booking, rescheduleBooking, useBooking } from './bookings'
import { momentForBoth } from './bookingWords'

const TITLE = 'Reschedule Booking'

/** Where either side moves a booking to another time. */
export function RescheduleBookingScreen() {
  const { sessionId = '' } = useLocalSearchParams<{ sessionId: string }>()
  const { data: booking, error } = useBooking(sessionId)

  // Alerts and navigation are side effects and can't happen during render. Depending on `error`
  // alone keeps other renders from repeating them for the same failure.
  useEffect(() => {
    if (!error) return
    console.warn('Error loading booking:', error)
    alert('Error', 'Failed to load booking details')
    goBack()
  }, [error])

  if (booking) return <RescheduleForm booking={booking} />
  return (
    <Screen title={TITLE}>
      {error ? <Text align="center">Booking not found</Text> : <Loading label="Loading booking details..." />}
    </Screen>
  )
}

function RescheduleForm({ booking }: { booking: Booking }) {
  const { isProfessional } = useLocalSearchParams<{ isProfessional?: string }>()
  // A booking without a date starts the fields at the present moment, while the card above says
  // 'Not scheduled'.
  const before = booking.scheduled_date ? new Date(booking.scheduled_date) : null
  const when = useMoment(before ?? new Date())
  const [reason, setReason] = useState('')
  const [isBusy, setBusy] = useState(false)
  // Route parameters arrive as strings, so only the exact text 'true' selects the professional's
  // view; a missing one means the member's.
  const isClients = isProfessional === 'true'
  const other = isClients
    ? booking.user?.full_name || 'User'
    : booking.professional?.full_name || 'Professional'
  // With the other person two hours ahead, 3:30 PM is followed by 'your time (5:30 PM for Ann)';
  // with equal clocks or no known zone, only the reader's time is written.
  const inWords = (moment: Date) => momentForBoth(moment, booking.others_time_zone, other)

  const handleSave = async () => {
    const { moment } = when
    // The fields start at the old time, so a booking whose time has passed is refused until a
    // later moment is chosen.
    if (!moment || moment.getTime() <= Date.now()) {
      return alert('Invalid Date', 'Please select a future date and time')
    }
    setBusy(true)
    try {
      await rescheduleBooking(booking.id, moment, reason)
      // This prefix also covers the single booking that `useBooking` reads for this screen, so it
      // is read again along with any list on display.
      void queryClient.invalidateQueries({ queryKey: ['bookings'] })
      alert('Success', 'Booking rescheduled successfully', [{ text: 'OK', onPress: goBack }])
    } catch (error) {
      console.warn('Error rescheduling booking:', error)
      alert('Error', reasonOf(error, 'Failed to reschedule booking'))
    }
    // Reached after success and failure alike, because the catch doesn't rethrow; the typed reason
    // and moment stay for another try.
    setBusy(false)
  }

  return (
    <Screen
      title={TITLE}
      footer={<Button title="Reschedule Booking" icon="save-outline" loading={isBusy} onPress={handleSave} />}
    >
      <Card title="Current Booking">
        <Fact label={isClients ? 'Client' : 'Professional'} value={other} />
        <Fact label="Current Date & Time" value={before ? inWords(before) : 'Not scheduled'} />
        {booking.location_address && <Fact label="Location" value={booking.location_address} />}
      </Card>
      <View style={{ gap: space.m }}>
        <Text variant="heading">New Date & Time</Text>
        <MomentFields {...when} />
      </View>
      <Field
        label="Reason (Optional)"
        placeholder="Provide a reason for rescheduling..."
        lines={4}
        maxLength={5000}
        value={reason}
        onChangeText={setReason}
      />
      {when.moment && (
        <Notice icon="calendar-outline" title="New Scheduled Time:">
          {inWords(when.moment)}
        </Notice>
      )}
    </Screen>
  )
}
