/*
 * Collects the partner's face photo along with an optional birth date and city. Picking a photo
 * uploads it at once, and the form then holds the address that the upload returned, not the local
 * file. The birth date can be typed in three fields or taken from a calendar, and both routes
 * write to the same form fields through change. Nothing is checked here; Continue and the form's
 * submit both go to handleNext.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { reasonOf } from '#/lib/failure'
import { pickMedia, uploadMedia } from '#/lib/media'
import { alertFailure } from '#/state/alertFailure'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { space } from '#/ui/metrics'
import { PhotoField } from '#/ui/PhotoField'
import { Text } from '#/ui/Text'
import { useCalendar } from '#/ui/useCalendar'
import { type BirthField, calendarStart, chosenBirth, typedBirth } from './registrationForm'
import { Tip, TipLines } from './Tip'
import type { Registration } from './useRegistration'

const tips = [
  'Use a clear, front-facing photo of your partner',
  'Face should be clearly visible (no sunglasses, masks, or filters)',
  'Good lighting and quality image',
  'This photo helps verify the relationship and prevent fraud',
  'The photo may be used for face matching verification',
]

/** The partner's face, and what else may tell them from somebody of the same name. */
export function PhotoStep(registration: Registration) {
  const { form, change, tip, handleNext } = registration
  const { isUploading, handlePickFacePhoto } = useFacePhoto(registration)
  return (
    <>
      <View style={{ gap: space.s }}>
        <Tip label="Partner's Clear Face Photo *" title="Photo Requirements" {...tip}>
          <TipLines lines={tips} />
        </Tip>
        <Text variant="small" color="secondary">
          Required: Upload a clear, front-facing photo of your partner for verification
        </Text>
      </View>
      <PhotoField
        title="Upload Face Photo"
        hint="Tap to select from gallery"
        uri={form.partnerFacePhoto}
        busy={isUploading}
        onPick={handlePickFacePhoto}
        onRemove={() => change({ partnerFacePhoto: '' })}
      />
      <Card title="Optional Information">
        <Form onSubmit={handleNext}>
          <BirthDate {...registration} />
          <Field
            label="City/Location (Optional)"
            icon="location-outline"
            placeholder="Enter city name"
            autoCapitalize="words"
            autoComplete="off"
            maxLength={200}
            value={form.partnerCity}
            onChangeText={partnerCity => change({ partnerCity })}
          />
        </Form>
      </Card>
    </>
  )
}

/**
 * Keeps the busy state next to the handler that sets it. The photo itself is not kept here: the
 * result goes straight into the shared form, so it survives leaving the step.
 */
function useFacePhoto({ change }: Registration) {
  const [isUploading, setUploading] = useState(false)

  const handlePickFacePhoto = async () => {
    try {
      // Asks for a square crop. The second text is what the member is told if access to the
      // gallery is refused.
      const photo = await pickMedia({
        crop: [1, 1],
        refused: 'Please grant camera roll permissions to upload a photo',
      })
      // No photo means there is nothing to upload. Leaving here skips the reset at the end, which
      // is fine because the busy state has not been set yet.
      if (!photo) return
      setUploading(true)
      // The time in the name gives a later upload its own path, so replacing a photo does not
      // write over the earlier file.
      const path = `partner-photos/partner-face-${Date.now()}.${photo.extension}`
      // The form changes only after the upload has succeeded. If it fails, whatever photo the form
      // held before stays in place.
      change({ partnerFacePhoto: await uploadMedia(photo, { bucket: 'avatars', path }) })
    } catch (error) {
      console.error('Failed to upload photo:', (error as Error).message)
      // Awaited, so the field stays busy until the alert has been dealt with.
      await alertFailure(reasonOf(error, 'Failed to upload photo. Please try again.'))
    }
    // Stands after the try block so that success and failure both end the busy state.
    setUploading(false)
  }
  return { isUploading, handlePickFacePhoto }
}

/**
 * The placeholder also sets the size of its field: its length is both the maximum number of
 * characters and the flex share. "DD" allows 2 characters and "YYYY" allows 4, so the year gets
 * twice the share of the day. Changing a placeholder therefore changes the input limit too.
 */
const birthFields: { name: BirthField; label: string; placeholder: string }[] = [
  { name: 'partnerDateOfBirthDay', label: 'Day', placeholder: 'DD' },
  { name: 'partnerDateOfBirthMonth', label: 'Month', placeholder: 'MM' },
  { name: 'partnerDateOfBirthYear', label: 'Year', placeholder: 'YYYY' },
]

function BirthDate({ form, change }: Registration) {
  // The opening date is worked out from the form on each render, so it follows what has been
  // typed. The earliest date limits the calendar only; the typed fields pass through typedBirth
  // instead. The returned sheet has to be rendered below, or opening the calendar would show
  // nothing.
  const calendar = useCalendar({
    title: 'Select Date of Birth',
    opensOn: calendarStart(form),
    earliest: '1900-01-01',
    // One choice yields a single change for the form, just as each typed field does through
    // typedBirth.
    onChoose: date => change(chosenBirth(date)),
  })
  return (
    <View style={{ gap: space.s }}>
      <Text variant="label">Date of Birth (Optional)</Text>
      <View style={{ flexDirection: 'row', gap: space.m }}>
        {birthFields.map(({ name, label, placeholder }) => (
          <Field
            key={name}
            label={label}
            placeholder={placeholder}
            keyboardType="number-pad"
            autoComplete="off"
            maxLength={placeholder.length}
            value={form[name]}
            onChangeText={text => change(typedBirth(name, text))}
            style={{ flex: placeholder.length }}
          />
        ))}
      </View>
      <Button
        title="Use Calendar"
        variant="outline"
        size="small"
        icon="calendar-outline"
        onPress={calendar.open}
      />
      <Text variant="small" color="secondary">
        Type the day, month, and year, or use the calendar to select a date
      </Text>
      {calendar.sheet}
    </View>
  )
}
