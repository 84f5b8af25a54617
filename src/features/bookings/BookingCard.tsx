/*
 * Shows one booking as a card and gives its reader a way to write to the other person. The caller
 * decides who that person is and adds notes and further actions, so the same card serves both
 * sides. The Message button finds a conversation the two share, or gets one, and then opens it.
 * Every button is a BookingAction, which keeps its own busy state, so one at work doesn't mark the
 * others.
 */
import { router } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { moneyInWords } from '#/lib/money'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Badge } from '#/ui/Badge'
import { Button, type ButtonProps } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { IconLine } from '#/ui/IconLine'
import { ListRow } from '#/ui/ListRow'
import { radius, space } from '#/ui/metrics'
import { Text } from '#/ui/Text'
import { themedStyles } from '#/ui/theme'
import type { Booking } from './bookings'
import { locations, momentForBoth, momentInWords, statusBadge } from './bookingWords'

interface Props {
  booking: Booking
  /** Whom the reader meets. */
  person: { id: string | undefined; name: string; picture: string | null | undefined; role: string }
  /** What the member wrote, for the professional. */
  notes?: ReactNode
  /** `BookingAction`s beside the way to the conversation. */
  children?: ReactNode
}

/**
 * Also names the booking in the buttons' accessibility labels, where the date tells equal buttons
 * of several cards apart.
 */
const momentOf = ({ scheduled_date }: Booking) =>
  scheduled_date ? momentInWords(new Date(scheduled_date)) : 'No date'

/** A booking can belong to a chat that one of the two isn't in, and outlives it: then they have one of their own. */
async function openConversation({ conversation_id }: Booking, otherId: string | undefined) {
  const { loadConversation, createOrGetConversation } = useApp.getState()
  // The booking's conversation is loaded first because its participants decide whether it can be
  // used.
  const own = conversation_id ? await loadConversation(conversation_id) : null
  // False too when the other person's id is unknown, even if a conversation was loaded.
  const isShared = otherId && own?.participants.includes(otherId)
  // A conversation without the other person is passed over for one with them. With no id for that
  // person there is nobody to open one with, so the id stays empty and the alert appears.
  const id = isShared ? own?.id : otherId && (await createOrGetConversation(otherId))?.id
  if (id) router.push(`/messages/${id}`)
  else alert('Error', 'No conversation found for this booking. Please contact support.')
}

/** One appointment, as either side sees it. */
export function BookingCard({ booking, person, notes, children }: Props) {
  // A type that isn't in the list finds nothing, and the whole line is left out, address included.
  const location = locations.find(({ value }) => value === booking.location_type)
  // Boolean around the minutes and the fee turns a zero into false. A bare 0 would be rendered as
  // text outside a Text, which React Native refuses.
  return (
    <Card>
      <ListRow
        leading={<Avatar name={person.name} uri={person.picture} />}
        title={person.name}
        subtitle={person.role}
        trailing={<Badge {...statusBadge(booking.status)} />}
      />
      <View style={{ gap: space.s }}>
        <IconLine
          icon="calendar-outline"
          text={
            booking.scheduled_date
              ? momentForBoth(new Date(booking.scheduled_date), booking.others_time_zone, person.name)
              : momentOf(booking)
          }
        />
        {Boolean(booking.scheduled_duration_minutes) && (
          <IconLine icon="time-outline" text={`${booking.scheduled_duration_minutes} minutes`} />
        )}
        {location && (
          <IconLine
            icon={location.icon}
            text={[location.title, booking.location_address].filter(Boolean).join(' • ')}
          />
        )}
        {Boolean(booking.booking_fee_amount) && (
          <IconLine
            icon="cash-outline"
            text={moneyInWords(Number(booking.booking_fee_amount), booking.booking_fee_currency)}
          />
        )}
      </View>
      {notes}
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', gap: space.s }}>
        <BookingAction
          title="Message"
          icon="chatbubble-outline"
          booking={booking}
          onPress={() => openConversation(booking, person.id)}
        />
        {children}
      </View>
    </Card>
  )
}

interface ActionProps extends Omit<ButtonProps, 'onPress'> {
  booking: Booking
  /**
   * The result may be a promise or nothing; awaiting takes both, and the button stays busy as long
   * as a promise is pending.
   */
  onPress: () => unknown
}

/** Screen readers hear which booking it is about. Can't be pressed again before it is done. */
export function BookingAction({ booking, onPress, ...button }: ActionProps) {
  const [isBusy, setBusy] = useState(false)
  const press = async () => {
    setBusy(true)
    await onPress()
    setBusy(false)
  }
  // The caller's props are spread last, so they can replace the size, the variant and the other
  // defaults set here. The onPress was taken out before and can't displace the wrapped one.
  return (
    <Button
      size="small"
      variant="tinted"
      accessibilityLabel={`${button.title}: ${momentOf(booking)}`}
      style={{ flexGrow: 1 }}
      loading={isBusy}
      onPress={press}
      {...button}
    />
  )
}

/** Words that somebody wrote about the booking. */
export function Note({ title, text }: { title?: string; text: string | null }) {
  // Called before the early return, as hooks have to run in the same order on every render.
  const styles = useStyles()
  // Null and empty text draw nothing, so callers can pass a field without checking it first.
  if (!text) return null
  return (
    <View style={styles.note}>
      {title && <Text variant="label">{title}</Text>}
      <Text variant="small" style={!title && { fontStyle: 'italic' }}>
        {text}
      </Text>
    </View>
  )
}

const useStyles = themedStyles(({ colors }) => ({
  note: {
    gap: space.xs,
    padding: space.m,
    borderRadius: radius.m,
    backgroundColor: colors.background.tertiary,
  },
}))
