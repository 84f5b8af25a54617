/*
 * Holds the fields of a date request while they are edited, checks them and passes the finished
 * details to the caller's send. The text and choices live in one draft that is changed piece by
 * piece, the moment lives beside it in useMoment, and detailsOf joins the two on submit. The
 * caller decides who is asked, what the button says and what sending means; the form reports
 * success or failure and goes back after a success.
 */
import { type ReactNode, useState } from 'react'
import { View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Avatar } from '#/ui/Avatar'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { MomentFields } from '#/ui/MomentFields'
import { space } from '#/ui/metrics'
import { PickOne, PickSeveral } from '#/ui/Pick'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { useMoment } from '#/ui/useMoment'
import { ActivitiesField } from './ActivitiesField'
import { type DateDraft, detailsOf, draftOf, MOST_PEOPLE, peopleIn, tomorrowEvening } from './dateDraft'
import { type Option, useDateOptions } from './dateOptions'
import type { DateDetails, DateRequest } from './dateRequests'
import type { DatingIdentity } from './datingProfiles'
import { nameOf } from './PersonRow'
import { useLocate } from './useLocate'

interface Props {
  title: string
  /** The one that is changed; none for a new one. */
  request?: DateRequest
  /** Who is asked; none while nobody is chosen. */
  person: DatingIdentity | null | undefined
  /** Where somebody can be chosen. */
  children?: ReactNode
  /**
   * Spread into the footer's Button, after which the form adds its own loading, disabled and
   * onPress.
   */
  button: { title: string; icon?: IconName }
  /** Throws what stands against it. */
  send: (date: DateDetails) => Promise<unknown>
  /**
   * The message of the success alert.
   */
  done: string
  /**
   * Labels the logged warning and is the fallback that reasonOf gets for the error alert.
   */
  failed: string
}

/**
 * Offered from three people on; for two the question isn't shown.
 */
const groups = [
  { value: 'men', title: 'Men' },
  { value: 'women', title: 'Women' },
  { value: 'everyone', title: 'Everyone' },
]

/** What a date is to be like, for a new request and for a change. */
export function DateRequestForm({ title, request, person, children, button, send, done, failed }: Props) {
  // The request is read once, on the first render. If another one is passed in later, the draft
  // stays as it is, so a caller must have the request before it mounts the form.
  const [draft, setDraft] = useState(() => draftOf(request))
  // Merges into the latest draft and not into the one of this render. That matters for
  // fillInAddress, which calls it after several waits: a title typed meanwhile is kept.
  const change = (fields: Partial<DateDraft>) => setDraft(before => ({ ...before, ...fields }))
  // A change starts from the request's own moment, a new request from tomorrowEvening.
  const when = useMoment(request ? new Date(request.date_time) : tomorrowEvening())
  const options = useDateOptions()
  const [isSending, setSending] = useState(false)
  const { isLocating, locate } = useLocate({
    title: 'Permission needed',
    message: 'Please grant location permissions',
  })
  // The count as read from the typed text. It drives the hint, the question about the group and
  // the text that the field gets when it is left.
  const people = peopleIn(draft.people)

  // Replaces the typed location with the address of the device's position. If there is no position
  // or no address for it, what was typed stays.
  const fillInAddress = async () => {
    const place = await locate()
    if (!place) return
    // Imported here so that the address code is loaded when the button is pressed and not along
    // with the form.
    const { addressAt } = await import('#/lib/places/address')
    const location = await addressAt(place)
    if (location) change({ location })
  }

  // The checks run from top to bottom and the first that fails ends the attempt, so there is one
  // alert at a time and nothing has been sent. The text is trimmed for the check, so a title of
  // blanks counts as missing.
  const submit = async () => {
    if (!draft.title.trim()) return alert('Error', 'Please enter a date title')
    if (!draft.location.trim()) return alert('Error', 'Please enter a location')
    if (!when.moment) return alert('Error', 'Please choose a date and a time')
    // Compared at the press of the button, because a moment that was ahead when it was chosen may
    // have passed while the form was open.
    if (when.moment.getTime() <= Date.now()) return alert('Error', 'Please select a future date and time')
    setSending(true)
    try {
      await send(detailsOf(draft, when.moment))
      // Going back hangs on the OK of this alert. After a failure the form stays open with its
      // draft, so the member can try again.
      alert('Success', done, [{ text: 'OK', onPress: goBack }])
    } catch (error) {
      console.warn(failed, error)
      alert('Error', reasonOf(error, failed))
    }
    // Reached after success and failure alike, since the catch above doesn't throw again.
    setSending(false)
  }

  // The people field refuses a number above MOST_PEOPLE by not storing it. The test is negated for
  // the sake of an empty field: "" parses to NaN, NaN > MOST_PEOPLE is false, and so the field can
  // be cleared. With a plain <= the last digit couldn't be deleted. When the field is left, the
  // text becomes the count that peopleIn read from it.
  return (
    <Screen
      title={title}
      footer={<Button {...button} loading={isSending} disabled={!person} onPress={submit} />}
    >
      {person && (
        <Card>
          <ListRow
            leading={<Avatar name={nameOf(person)} uri={person.profile_picture} />}
            title={nameOf(person)}
            subtitle="Your date"
          />
        </Card>
      )}
      {children}

      <Field
        label="Date Title *"
        placeholder="e.g., Coffee & Conversation"
        maxLength={100}
        value={draft.title}
        onChangeText={text => change({ title: text })}
      />
      <Field
        label="Description"
        placeholder="Tell them about the date..."
        lines={4}
        maxLength={500}
        value={draft.description}
        onChangeText={description => change({ description })}
      />
      <Field
        label="Location *"
        placeholder="Enter location or use current"
        maxLength={500}
        value={draft.location}
        onChangeText={location => change({ location })}
        trailing={
          <IconButton
            icon={isLocating ? 'ellipsis-horizontal' : 'location-outline'}
            label="Use my location"
            disabled={isLocating}
            onPress={fillInAddress}
          />
        }
      />
      <MomentFields {...when} />
      <Field
        label="Duration (hours)"
        placeholder="2"
        keyboardType="number-pad"
        maxLength={3}
        value={draft.duration}
        onChangeText={duration => change({ duration })}
      />
      <ActivitiesField draft={draft} suggestions={options.suggestedActivities} onChange={change} />

      <PickOneOrNone
        label="Dress Code"
        options={options.dressCodes}
        value={draft.dressCode}
        onChange={dressCode => change({ dressCode })}
      />
      <PickOneOrNone
        label="Budget Range"
        options={options.budgetRanges}
        value={draft.budgetRange}
        onChange={budgetRange => change({ budgetRange })}
      />
      <PickOne
        label="Who Pays?"
        showsLabel
        options={options.expenseHandling}
        value={draft.expenseHandling}
        onChange={expenseHandling => change({ expenseHandling })}
      />

      <Field
        label="Number of People"
        hint={people === 2 ? 'Just the two of you' : `Group date with ${people} people`}
        placeholder="2"
        keyboardType="number-pad"
        maxLength={2}
        value={draft.people}
        onChangeText={text => {
          // "1" may become "15", so it stands until the field is left.
          if (!(Number.parseInt(text, 10) > MOST_PEOPLE)) change({ people: text })
        }}
        onBlur={() => change({ people: String(people) })}
      />
      {people > 2 && (
        <PickOne
          label="Gender Preference (for group)"
          showsLabel
          options={groups}
          value={draft.genderPreference}
          onChange={genderPreference => change({ genderPreference })}
        />
      )}
      <Field
        label="Special Requests"
        placeholder="Any special requests or notes..."
        lines={3}
        maxLength={300}
        value={draft.specialRequests}
        onChangeText={specialRequests => change({ specialRequests })}
      />
    </Screen>
  )
}

interface PickProps {
  label: string
  options: Option[]
  /**
   * Null stands for no choice. PickOneOrNone wraps a control for several values, so this goes in
   * as a list of one or none.
   */
  value: string | null
  /**
   * Gets the last value of the list that comes back: ['a', 'b'] gives 'b', which replaces an
   * earlier 'a', and an empty list gives null.
   */
  onChange: (value: string | null) => void
}

/** Pressing the chosen one takes the choice back. */
const PickOneOrNone = ({ label, options, value, onChange }: PickProps) => (
  <View role="group" aria-label={label} style={{ gap: space.s }}>
    <Text variant="label">{label}</Text>
    <PickSeveral
      options={options}
      values={value ? [value] : []}
      onChange={values => onChange(values.at(-1) ?? null)}
    />
  </View>
)
