/*
 * Collects a role, a professional, a moment, a duration and a place, then sends them as one
 * booking. CreateBookingScreen first waits for the roles and, if the route names a professional,
 * for that one too, because BookingForm copies both into its state only when it mounts. The form
 * checks everything on submit, creates the booking, marks the cached bookings as stale and offers
 * the way back. Without a named professional, ProfessionalChoice looks up candidates for the
 * chosen role and hands the pick up to the form.
 */
import { useQuery } from '@tanstack/react-query'
import { useLocalSearchParams } from 'expo-router'
import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { moneyInWords } from '#/lib/money'
import { isId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { useRepeatableId } from '#/lib/useRepeatableId'
import { findMatchingProfessionals, type PublicProfessional } from '#/state/professionals/matching'
import { type ProfessionalRole, useActiveRoles } from '#/state/professionals/roles'
import { useProfilePicture } from '#/state/profiles/useProfilePicture'
import { useApp } from '#/state/store'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Choices } from '#/ui/Choices'
import { EmptyState, ErrorState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { ListRow } from '#/ui/ListRow'
import { MomentFields } from '#/ui/MomentFields'
import { space } from '#/ui/metrics'
import { PickOne } from '#/ui/Pick'
import { Screen } from '#/ui/Screen'
import { Loading } from '#/ui/Skeleton'
import { Text } from '#/ui/Text'
import { useMoment } from '#/ui/useMoment'
import { createProfessionalBooking } from './bookings'
import { dayInWords, type LocationType, locations, momentForBoth, timeInWords } from './bookingWords'

const TITLE = 'Create Booking'
/** A week. */
const LONGEST_MINUTES = 10_080

/**
 * A profile together with the role it is booked under; the form preselects both.
 */
interface Professional {
  profile: PublicProfessional
  role: ProfessionalRole
}

/** The one professional for whom the screen was opened; null when they can't be booked. */
const useNamedProfessional = (id: string | undefined) =>
  useQuery({
    queryKey: ['professionals', 'named', id],
    queryFn: async () => {
      // `maybeSingle` turns an empty result into null rather than an error, and null is what tells
      // the form that nobody can be booked. `throwOnError` makes real failures reach the query's
      // `isError`.
      const { data } = await supabase
        .rpc('get_bookable_professional', { p_id: id ?? '' })
        .maybeSingle()
        .throwOnError()
      // The cast checks nothing at run time, so the database function has to keep returning this
      // shape.
      return data as unknown as Professional | null
    },
    enabled: id !== undefined,
    staleTime: 0,
  })

/** Where a member books a professional. */
export function CreateBookingScreen() {
  const { professionalId } = useLocalSearchParams<{ professionalId?: string }>()
  const roles = useActiveRoles()
  const named = useNamedProfessional(professionalId)

  // Three states matter from here on: a professional, null for one who can't be booked, and
  // undefined for not loaded or not asked for.
  const professional = professionalId ? named.data : undefined
  // Mounting the form before the named professional has arrived would leave its role and choice
  // empty for good, since `useState` ignores later initial values.
  if (roles.data && (!professionalId || professional !== undefined)) {
    return <BookingForm roles={roles.data} named={professional} />
  }
  // `refetch` runs even a disabled query, so the retry touches the named professional only if the
  // route has an id. Otherwise it would send the empty fallback id.
  return (
    <Screen title={TITLE}>
      {roles.isError || named.isError ? (
        <ErrorState
          title="Failed to load professional roles"
          onRetry={() => Promise.all([roles.refetch(), professionalId && named.refetch()])}
        />
      ) : (
        <Loading label="Loading..." />
      )}
    </Screen>
  )
}

/** When a new booking is proposed until its maker chooses a moment. */
function tomorrowOnTheHour() {
  // Opened on January 31 at 14:37, this gives February 1 at 14:00: `setDate(32)` rolls over into
  // the next month, and the minutes, seconds and milliseconds are cut off.
  const moment = new Date()
  moment.setDate(moment.getDate() + 1)
  moment.setMinutes(0, 0, 0)
  return moment
}

interface FormProps {
  roles: ProfessionalRole[]
  /** Offered alone, where somebody was named; null for somebody who can't be booked. */
  named: Professional | null | undefined
}

function BookingForm({ roles, named }: FormProps) {
  const me = useApp(state => state.currentUser)
  // The role is matched by id against the active ones. If the named professional's role isn't
  // among them, nothing is preselected and the member has to pick a role.
  const [role, setRole] = useState(() => roles.find(({ id }) => id === named?.role.id))
  const [chosen, setChosen] = useState<PublicProfessional | undefined>(named?.profile)
  const { conversationId } = useLocalSearchParams<{ conversationId?: string }>()
  const when = useMoment(tomorrowOnTheHour())
  const [duration, setDuration] = useState('60')
  const [locationType, setLocationType] = useState<LocationType>('online')
  const [address, setAddress] = useState('')
  const [locationNotes, setLocationNotes] = useState('')
  const [notes, setNotes] = useState('')
  const [isBusy, setBusy] = useState(false)
  const idFor = useRepeatableId()

  // A professional picked for the previous role may not offer the next one, so the pick is
  // dropped. A named professional stays, and without one this resets to undefined.
  const chooseRole = (next: ProfessionalRole | undefined) => {
    setRole(next)
    setChosen(named?.profile)
  }

  // `parseInt` reads leading digits only: '90.5' becomes 90, and an empty field becomes NaN.
  const minutes = Number.parseInt(duration, 10)
  // Gives the first thing that stands in the way, in the order of the form, or undefined when the
  // booking can be sent.
  const problem = () => {
    if (!me) return 'Please log in to create a booking'
    if (!role) return 'Please select a professional role'
    if (!chosen) return 'Please select a professional'
    // Written as a negated range so that NaN is refused too: both comparisons are false for it,
    // whereas `minutes < 1 || minutes > LONGEST_MINUTES` would let it through. 1 and 10080
    // themselves are accepted.
    if (!(minutes >= 1 && minutes <= LONGEST_MINUTES)) return 'Please enter a valid duration'
    // Only a meeting in person needs an address. One typed earlier stays in the state after
    // switching to another type and is still sent along.
    if (locationType === 'in_person' && !address.trim())
      return 'Please enter an address for in-person sessions'
    if (!when.moment || when.moment.getTime() < Date.now()) return 'Please select a future date and time'
  }

  const create = async () => {
    const found = problem()
    // `problem` already covers the missing role, professional and moment; naming them again
    // narrows their types for the code below.
    if (found || !role || !chosen || !when.moment) return alert('Error', found)
    // `idFor` receives exactly these values, and its id goes out with them. NewBooking relies on
    // that id being the same when one booking is sent again, so a field added to the booking
    // belongs in this object. A `conversationId` from the route that isn't a valid id is left out.
    const booking = {
      professionalId: chosen.id,
      roleId: role.id,
      scheduledDate: when.moment,
      scheduledDurationMinutes: minutes,
      locationType,
      locationAddress: address,
      locationNotes,
      bookingNotes: notes,
      conversationId: isId(conversationId ?? '') ? conversationId : undefined,
    }
    setBusy(true)
    try {
      await createProfessionalBooking({ id: idFor(booking), ...booking })
      // The key is a prefix, so it reaches the lists of both sides and single bookings alike.
      // Nothing waits for the new read, and the success message appears at once.
      void queryClient.invalidateQueries({ queryKey: ['bookings'] })
      alert(
        'Booking Created',
        `Your booking with ${chosen.full_name} has been created. They will be notified.`,
        [{ text: 'OK', onPress: goBack }],
      )
    } catch (error) {
      console.warn('Error creating booking:', error)
      alert('Error', reasonOf(error, 'Failed to create booking'))
    }
    // The catch above swallows the failure, so this line runs after either outcome and the button
    // can be pressed again.
    setBusy(false)
  }

  // Nobody chosen, or no pricing, leaves `rate` undefined. The pricing section is then hidden, as
  // it is for a rate of 0.
  const { rate, currency } = (chosen?.pricing_info ?? {}) as { rate?: number | null; currency?: string }
  return (
    <Screen
      title={TITLE}
      footer={<Button title="Create Booking" icon="save-outline" loading={isBusy} onPress={create} />}
    >
      <Section title="Select Professional Role">
        <PickOne
          label="Professional role"
          options={roles.map(({ id, name }) => ({ value: id, title: name }))}
          value={role?.id}
          onChange={id => chooseRole(roles.find(one => one.id === id))}
        />
      </Section>

      {role && (
        <Section title="Select Professional">
          {named ? (
            <Card>
              <ListRow
                leading={<Portrait of={named.profile} />}
                title={named.profile.full_name || 'Professional'}
                subtitle={role.name}
              />
            </Card>
          ) : named === null ? (
            <NobodyThere />
          ) : (
            <ProfessionalChoice role={role} chosen={chosen} onChoose={setChosen} />
          )}
        </Section>
      )}

      <Section title="Date & Time">
        <MomentFields {...when} />
        {when.moment && (
          <Text variant="small" color="secondary">
            {momentForBoth(
              when.moment,
              chosen?.time_zone ?? null,
              chosen?.full_name ?? '',
              `${dayInWords(when.moment)}, ${timeInWords(when.moment)}`,
            )}
          </Text>
        )}
        <Field
          label="Duration (minutes)"
          placeholder="60"
          keyboardType="number-pad"
          maxLength={10}
          value={duration}
          onChangeText={setDuration}
        />
      </Section>

      <Section title="Location Type">
        <PickOne label="Location type" options={locations} value={locationType} onChange={setLocationType} />
        {locationType === 'in_person' && (
          <Field
            label="Address"
            placeholder="Enter address"
            lines={2}
            maxLength={1000}
            value={address}
            onChangeText={setAddress}
          />
        )}
        <Field
          label="Location notes (optional)"
          placeholder="Location notes (optional)"
          lines={2}
          maxLength={2000}
          value={locationNotes}
          onChangeText={setLocationNotes}
        />
      </Section>

      {Boolean(rate) && (
        <Section title="Pricing">
          <Card>
            <ListRow
              icon="cash-outline"
              tone="success"
              title={`${moneyInWords(Number(rate), currency)} per session`}
            />
          </Card>
        </Section>
      )}

      <Section title="Additional Notes (Optional)">
        <Field
          label="Additional Notes"
          hideLabel
          placeholder="Any additional information for the professional..."
          lines={4}
          maxLength={2000}
          value={notes}
          onChangeText={setNotes}
        />
      </Section>
    </Screen>
  )
}

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={{ gap: space.m, paddingBottom: space.s }}>
    <Text variant="heading">{title}</Text>
    {children}
  </View>
)

const NobodyThere = () => (
  <EmptyState icon="people-outline" title="No professionals available for this role" />
)

/**
 * The choice itself lives in BookingForm, which clears it when the role changes; this component
 * only shows it and reports a new one.
 */
interface ChoiceProps {
  role: ProfessionalRole
  chosen: PublicProfessional | undefined
  onChoose: (professional: PublicProfessional) => void
}

function ProfessionalChoice({ role, chosen, onChoose }: ChoiceProps) {
  // The role is part of the key, so each role has its own cached matches and switching never shows
  // the previous role's people under the new one.
  const matches = useQuery({
    queryKey: ['professionals', role.id],
    queryFn: () => findMatchingProfessionals({ roleId: role.id }, 10),
    staleTime: 0,
  })
  // True only when the first load failed. A later failed read keeps the earlier matches on screen,
  // and testing for missing data first would show the loading rows instead of this error.
  if (matches.isLoadingError) {
    return <ErrorState title="Failed to load available professionals" onRetry={matches.refetch} />
  }
  if (!matches.data) return <Loading rows={2} />
  const profiles = matches.data.map(({ profile }) => profile)
  if (!profiles.length) return <NobodyThere />
  return (
    <Choices
      label="Professional"
      value={chosen?.id}
      options={profiles.map(one => ({
        value: one.id,
        title: one.full_name,
        subtitle: [role.name, rating(one)].filter(Boolean).join(' · '),
        leading: <Portrait of={one} />,
      }))}
      onChange={id => {
        // Choices reports an id, while the form needs the whole profile for its name, time zone
        // and pricing.
        const profile = profiles.find(one => one.id === id)
        if (profile) onChoose(profile)
      }}
    />
  )
}

/**
 * An average of 4.66 from 12 ratings gives '⭐ 4.7 (12)'. Without ratings the result is false,
 * which `filter(Boolean)` drops, so the subtitle is the role's name alone.
 */
const rating = ({ rating_average, rating_count }: PublicProfessional) =>
  rating_average > 0 && `⭐ ${rating_average.toFixed(1)} (${rating_count})`

/**
 * A component of its own because it calls a hook: called inside the `map` over the profiles, the
 * number of hook calls would change with the number of matches.
 */
const Portrait = ({ of: { user_id, full_name } }: { of: PublicProfessional }) => (
  <Avatar name={full_name} uri={useProfilePicture(user_id)} />
)
