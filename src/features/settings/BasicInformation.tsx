/*
 * Shows the member's own details and lets them be edited in place. `useProfileForm` keeps the
 * stored values apart from a copy that exists only during editing, and the presence of that copy
 * decides between rows and fields. Fields and calendar both write through `change`. Saving goes
 * through the checks, a question about age where needed, and the request; success drops the copy,
 * failure leaves it for another attempt.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { ProfilePhoto } from '#/features/profiles/ProfilePhoto'
import type { PhotoPlace } from '#/features/profiles/useProfilePhoto'
import { isUnder18, longDate } from '#/lib/dates'
import { alert, confirm } from '#/lib/dialogs'
import { isRefusal, reasonOf } from '#/lib/failure'
import { formatPhoneNumberForDisplay } from '#/lib/phoneNumbers'
import { alertFailure } from '#/state/alertFailure'
import type { User } from '#/state/records'
import { Button } from '#/ui/Button'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { IconButton } from '#/ui/IconButton'
import { ListRow } from '#/ui/ListRow'
import { space } from '#/ui/metrics'
import { useLanguage } from '#/ui/theme'
import { useCalendar } from '#/ui/useCalendar'
import {
  calendarStart,
  type ProfileForm,
  problemsOf,
  saveProfileForm,
  usePersonalDetails,
} from './profileDetails'
import { Section } from './Section'

const photoPlace: PhotoPlace = {
  bucket: 'avatars',
  // The beginning of the file's name, such as "profile-pictures/ana-" for the member "ana".
  name: memberId => `profile-pictures/${memberId}-`,
  updated: 'Profile photo updated!',
  failed: 'Failed to update profile photo',
}

/**
 * Stands below the number while reading and as the field's hint while editing. There it also
 * appears as soon as the typed number differs from the verified one.
 */
const VERIFY_NUMBER = 'Verify this number, so that a partner who registers you by it can reach you'

const EmailRow = ({ email }: { email: string }) => (
  <ListRow icon="mail-outline" title="Email Address" subtitle={`${email}\nEmail cannot be changed`} />
)

/** As long as nothing is being changed. */
function Details({ me, stored, edit }: { me: User; stored: ProfileForm; edit: () => void }) {
  const { fullName, phoneNumber, gender, dateOfBirth } = stored
  // The fallback also covers an empty result, so a member without a number sees "Not given" and no
  // blank line.
  const number = formatPhoneNumberForDisplay(phoneNumber) || NOTHING
  return (
    <>
      <ListRow icon="person-outline" title="Full Name" subtitle={fullName || NOTHING} />
      <ListRow
        icon="call-outline"
        title="Phone Number"
        subtitle={me.verifications.phone ? number : `${number}\n${VERIFY_NUMBER}`}
      />
      <EmailRow email={me.email} />
      <ListRow icon="male-female-outline" title="Gender" subtitle={gender || NOTHING} />
      <ListRow icon="gift-outline" title="Date of Birth" subtitle={longDate(dateOfBirth) || NOTHING} />
      <Button
        title="Edit Profile"
        variant="tinted"
        icon="create-outline"
        onPress={edit}
        style={{ marginTop: space.m }}
      />
    </>
  )
}

/**
 * May stand below `Details`, which reads it when it is drawn, after the whole module has been
 * evaluated.
 */
const NOTHING = 'Not given'

/** Who the member says they are. */
export function BasicInformation({ me }: { me: User }) {
  const { t } = useLanguage()
  const { stored, form, change, problems, busy, edit, cancel, handleSaveProfile } = useProfileForm(me)
  // While nothing is edited the calendar still needs a date to open on, so it takes the stored
  // one.
  const shown = form ?? stored
  const calendar = useCalendar({
    title: 'Select Date of Birth',
    opensOn: calendarStart(shown.dateOfBirth),
    earliest: '1900-01-01',
    // Takes the same way as typing, so a chosen date is checked and saved like a typed one.
    onChoose: dateOfBirth => change({ dateOfBirth }),
  })

  return (
    <Section icon="person-outline" title="Basic Information">
      <View style={{ alignItems: 'center', paddingBottom: space.l }}>
        <ProfilePhoto me={me} size={100} place={photoPlace} />
      </View>
      {!form ? (
        <Details me={me} stored={stored} edit={edit} />
      ) : (
        <Form onSubmit={handleSaveProfile}>
          <Field
            label="Full Name"
            placeholder="Enter your full name"
            autoComplete="name"
            maxLength={200}
            error={problems.fullName}
            hint={me.verifications.id ? 'With a new name, your ID has to be verified again' : undefined}
            value={shown.fullName}
            onChangeText={fullName => change({ fullName })}
          />
          <Field
            label="Phone Number"
            placeholder="Enter your phone number"
            hint={me.verifications.phone && shown.phoneNumber === me.phoneNumber ? undefined : VERIFY_NUMBER}
            keyboardType="phone-pad"
            autoComplete="tel"
            error={problems.phoneNumber}
            value={shown.phoneNumber}
            onChangeText={phoneNumber => change({ phoneNumber })}
          />
          <EmailRow email={me.email} />
          <Field
            label="Gender (Optional)"
            placeholder="Male, Female, Other"
            autoComplete="off"
            maxLength={50}
            value={shown.gender}
            onChangeText={gender => change({ gender })}
          />
          <View style={{ flexDirection: 'row', alignItems: 'flex-start', gap: space.s }}>
            <Field
              label="Date of Birth (Optional)"
              placeholder="YYYY-MM-DD"
              hint="Type the date (YYYY-MM-DD) or use the calendar icon"
              autoComplete="off"
              maxLength={10}
              error={problems.dateOfBirth}
              value={shown.dateOfBirth}
              onChangeText={dateOfBirth => change({ dateOfBirth })}
              style={{ flex: 1 }}
            />
            <IconButton
              icon="calendar-outline"
              label="Open calendar"
              onPress={calendar.open}
              style={{ marginTop: 29 }}
            />
          </View>
          <View style={{ flexDirection: 'row', gap: space.m }}>
            <Button
              title={t('cancel')}
              variant="tinted"
              tone="neutral"
              disabled={busy}
              onPress={cancel}
              style={{ flex: 1 }}
            />
            <Button
              title="Save Changes"
              submit
              loading={busy}
              style={{ flex: 1.4, paddingHorizontal: space.s }}
            />
          </View>
        </Form>
      )}
      {calendar.sheet}
    </Section>
  )
}

/** `form` holds what is being typed; there is none while the member only reads. */
function useProfileForm(me: User) {
  // Undefined until the details have been read; gender and date of birth are empty strings for
  // that time.
  const details = usePersonalDetails(me.id).data
  // Built anew on each render from the member and their details, so the rows follow any news of
  // them. What is being typed lives in `form` and isn't touched by that.
  const stored: ProfileForm = {
    fullName: me.fullName,
    phoneNumber: me.phoneNumber,
    gender: details?.gender ?? '',
    dateOfBirth: details?.dateOfBirth ?? '',
  }
  const [form, setForm] = useState<ProfileForm>()
  // Keeps the fields free of complaints until the first attempt to save.
  const [hasTried, setTried] = useState(false)
  const [busy, setBusy] = useState(false)
  // Worked out from the current text on each render, so after a first attempt a complaint goes
  // away as soon as its field is put right.
  const problems = form && hasTried ? problemsOf(form) : {}

  // Also closes the form after a successful save. Forgetting the attempt matters: otherwise the
  // next edit would show complaints from the start.
  const cancel = () => {
    setForm(undefined)
    setTried(false)
  }
  const handleSaveProfile = async () => {
    if (!form) return
    setTried(true)
    // Checks the form directly, because `problems` of this render was still empty if this is the
    // first attempt.
    if (Object.keys(problemsOf(form)).length) return
    // Asks only when the date is another than the stored one, so somebody under 18 who just
    // corrects their name isn't asked again.
    if (form.dateOfBirth !== stored.dateOfBirth && isUnder18(form.dateOfBirth)) {
      const isRight = await confirm({
        title: 'Is your date of birth right?',
        message: `${longDate(form.dateOfBirth)} means that you are under 18. You can't change it yourself afterwards.`,
        yes: "It's Right",
      })
      // The form stays open with everything typed, so the date can be corrected.
      if (!isRight) return
    }
    // Set after the question, so the button doesn't show a running request while the member is
    // still deciding.
    setBusy(true)
    try {
      await saveProfileForm(me, form)
      cancel()
      alert('Success', 'Profile updated successfully!')
    } catch (error) {
      // Logs the code alone, which keeps the member's details out of the console.
      console.error('Failed to update profile:', (error as { code?: string }).code)
      const failed = 'Failed to update profile'
      // A refusal may be told by its own reason, with the general sentence as the fallback; other
      // failures get just the general one. The form isn't closed on this path.
      await alertFailure(isRefusal(error) ? reasonOf(error, failed) : failed)
    }
    setBusy(false)
  }
  return {
    stored,
    form,
    // Merges into the latest form, so two changes in a row don't undo each other. Without an open
    // form it does nothing, and a late choice in the calendar can't open one.
    change: (fields: Partial<ProfileForm>) => setForm(typed => typed && { ...typed, ...fields }),
    problems,
    busy,
    // Starts from the values stored at this moment; later news doesn't flow into the copy.
    edit: () => setForm(stored),
    cancel,
    handleSaveProfile,
  }
}
