/*
 * Lets members write their dating profile in one long form and store it with a single save.
 * ProfileSetupScreen loads what is stored and mounts ProfileForm only when an answer is there,
 * because the form makes its draft from it just once. The fields show and change that draft
 * through a few small helpers, and `save` turns it back with fieldsOf. Photos are not in the
 * draft: PhotoStrip stores them at once, whether or not the form is saved.
 */
import { useQuery } from '@tanstack/react-query'
import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Checkbox } from '#/ui/Choices'
import { ErrorState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { goBack } from '#/ui/goBack'
import { IconButton } from '#/ui/IconButton'
import { space } from '#/ui/metrics'
import { PickOne, PickSeveral } from '#/ui/Pick'
import { Screen } from '#/ui/Screen'
import { Text } from '#/ui/Text'
import { CityField } from './CityField'
import { DeleteProfile } from './DeleteProfile'
import {
  createOrUpdateDatingProfile,
  getOwnDatingProfile,
  type OwnDatingProfile,
  useOwnDatingProfile,
} from './datingProfiles'
import { InterestPicker } from './InterestPicker'
import { PhotoStrip } from './PhotoStrip'
import { Prompts } from './Prompts'
import { draftOf, fieldsOf, type ProfileDraft } from './profileDraft'
import * as options from './profileOptions'
import { WaitingWithText } from './WaitingWithText'

/**
 * Pushed on top, so the form stays beneath with its draft. The preview reads the stored profile,
 * so what is typed but not yet saved does not show there.
 */
const preview = () => router.push('/dating/profile-preview')

/** Where members write their dating profile. */
export function ProfileSetupScreen() {
  // Read once each time the form opens: what is typed must not be replaced by what is stored, nor the other way round
  // by a form that never saw it.
  const {
    data: stored,
    isError,
    refetch,
  } = useQuery({
    queryKey: ['dating profile to edit'],
    queryFn: getOwnDatingProfile,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
  // Compared with undefined and not tested for truth, since null is an answer too: no profile yet,
  // which opens the form for a new one. The data is looked at before the error, so an open form,
  // with all that was typed, is not swapped for the error state.
  return (
    <Screen
      title="Dating Profile"
      subtitle="Make yourself stand out"
      actions={<IconButton icon="eye-outline" label="Preview" onPress={preview} />}
    >
      {stored !== undefined ? (
        <ProfileForm stored={stored} />
      ) : isError ? (
        <ErrorState onRetry={refetch} />
      ) : (
        <WaitingWithText text="Loading your profile..." />
      )}
    </Screen>
  )
}

/**
 * `stored` is a starting point only. A later change of this prop would not reach the draft, so the
 * form must not be mounted before the profile has been loaded.
 */
function ProfileForm({ stored }: { stored: OwnDatingProfile | null }) {
  // Passed as a function, so draftOf runs for the first render and not again at each keystroke.
  const [draft, setDraft] = useState(() => draftOf(stored))
  const [isSaving, setSaving] = useState(false)
  // The location button stores at once.
  const { data: current = stored } = useOwnDatingProfile()

  /** What a control takes to show and change one field. */
  const entry = <Key extends keyof ProfileDraft>(key: Key) => ({
    value: draft[key],
    // Builds on the latest draft and not on the one this render saw, so two changes made before
    // the next render both survive. Only the named field is replaced; the others are carried over.
    onChange: (value: ProfileDraft[Key]) => setDraft(now => ({ ...now, [key]: value })),
  })
  // A text field with a limit and a counter: a bio of 12 characters gives the hint '12/500'. It
  // uses `typed`, which is declared further down; that works because `text` is first called in the
  // JSX, when both are set.
  const text = (
    key: 'bio' | 'headline' | 'what_im_looking_for' | 'what_makes_me_different',
    most: number,
  ) => ({
    ...typed(key),
    maxLength: most,
    hint: `${draft[key].length}/${most}`,
  })
  // The type of `key` allows only draft fields that hold text. Each field of another type turns
  // into `never`, which vanishes from the union, so typed('interests') does not compile. Age, age
  // range and distance go through here as well, so the draft holds them as text and not as
  // numbers.
  const typed = (
    key: { [Key in keyof ProfileDraft]: ProfileDraft[Key] extends string ? Key : never }[keyof ProfileDraft],
  ) => ({
    value: draft[key],
    onChangeText: entry(key).onChange,
  })
  // The same as `entry` for list fields, but under the name `values`, which PickSeveral and
  // InterestPicker take.
  const several = (key: 'relationship_goals' | 'interests' | 'values') => ({
    values: draft[key],
    onChange: entry(key).onChange,
  })

  const save = async () => {
    setSaving(true)
    try {
      // `current` goes along with the draft because the profile can change in storage while the
      // form is open. Until that query has data, the copy loaded for the form takes its place; a
      // null from the query is passed on as it is, since the default replaces only undefined.
      await createOrUpdateDatingProfile(fieldsOf(draft, current))
      alert('Success', 'Profile updated successfully!')
      // Left only after the profile has been stored. A failure skips this line and keeps the form
      // open with everything typed.
      goBack()
    } catch (error) {
      alert('Error', reasonOf(error, 'Failed to update profile'))
      // Only a failure ends the loading state, so that saving can be tried again. After a success
      // the button keeps it while the form is being left.
      setSaving(false)
    }
  }

  // Several limits stand here twice, once as a prop and once in words: `most={5}` beside 'Select
  // up to 5', for one. Change them together. `inputMode="numeric"` only asks for a number keyboard
  // and does not check the text, so age, range and distance can still hold something other than
  // digits when the draft is saved.
  return (
    <>
      <Card title="Photos" subtitle="Add up to 9 photos (max 9)">
        <PhotoStrip />
      </Card>
      <Card title="Bio" subtitle="Tell your story">
        <Field
          label="Bio"
          hideLabel
          lines={4}
          placeholder="Tell people about yourself..."
          {...text('bio', 500)}
        />
      </Card>
      <Card title="Age">
        <Field
          label="Age"
          hideLabel
          inputMode="numeric"
          maxLength={3}
          placeholder="Your age"
          hint="Dating is for adults. Without your age nobody is shown your profile."
          {...typed('age')}
        />
      </Card>
      <Card title="Location">
        <CityField {...entry('location_city')} />
      </Card>
      <Card title="Relationship Goals" subtitle="Select up to 5">
        <PickSeveral options={options.goals} most={5} {...several('relationship_goals')} />
      </Card>
      <Card title="Interests" subtitle="What makes you unique">
        <InterestPicker {...several('interests')} />
      </Card>
      <Card title="Headline ✨" subtitle="A short catchy line that captures who you are">
        <Field
          label="Headline"
          hideLabel
          placeholder="e.g., 'Serious about love, fun about life'"
          {...text('headline', 100)}
        />
      </Card>
      <Card title="What I'm Looking For 💬" subtitle="Describe the person you're looking for">
        <Field
          label="What I'm looking for"
          hideLabel
          lines={4}
          placeholder="Describe the kind of person you're looking for..."
          {...text('what_im_looking_for', 500)}
        />
      </Card>
      <Card title="Values ❤️" subtitle="What matters most to you">
        <PickSeveral options={options.values} {...several('values')} />
      </Card>
      <Card title="Mood / Vibe 😊" subtitle="Pick one that best describes you">
        <PickOne label="Mood" options={options.moods} {...entry('mood')} />
      </Card>
      <Card title="What Makes Me Different 🔥" subtitle="Share what makes you unique">
        <Field
          label="What makes me different"
          hideLabel
          lines={3}
          placeholder="e.g., 'I never give up on people I care about'"
          {...text('what_makes_me_different', 200)}
        />
      </Card>
      <Card title="Weekend Style 🕒" subtitle="How do you typically spend your weekends?">
        <PickOne label="Weekend style" options={options.weekendStyles} {...entry('weekend_style')} />
      </Card>
      <Card title="Intention & Safety 🔒" subtitle="What are you here for?">
        <PickOne label="Intention" options={options.intentions} {...entry('intention_tag')} />
        <Checkbox
          title="Respect First Badge"
          checked={draft.respect_first_badge}
          onChange={entry('respect_first_badge').onChange}
        />
      </Card>
      <Card title="Local Flavor 🌍" subtitle="Share your favorite local things">
        <Field
          label="Local food"
          placeholder="Favorite local food (e.g., Sadza & nyama)"
          maxLength={50}
          {...typed('local_food')}
        />
        <Field label="Slang" placeholder="Favorite slang word" maxLength={30} {...typed('local_slang')} />
        <Field label="Local spot" placeholder="Favorite local spot" maxLength={50} {...typed('local_spot')} />
      </Card>
      <Card
        title="Prompts / Short Questions ✍🏽"
        subtitle="Answer fun questions to help others get to know you"
      >
        <Prompts prompts={draft.prompts} onChange={entry('prompts').onChange} />
      </Card>
      <Card title="Lifestyle" subtitle="Tell us about your lifestyle">
        <PickOne label="Kids:" showsLabel options={options.kids} {...entry('kids')} />
        <Field label="Work:" placeholder="What do you do?" maxLength={100} {...typed('work')} />
        <PickOne label="Smoke:" showsLabel options={options.habits} {...entry('smoke')} />
        <PickOne label="Drink:" showsLabel options={options.habits} {...entry('drink')} />
      </Card>
      <Card title="Preferences" subtitle="Your dating preferences">
        <PickOne label="Your Gender:" showsLabel options={options.genders} {...entry('gender')} />
        <PickOne label="Looking for:" showsLabel options={options.lookingFor} {...entry('looking_for')} />
        <Text variant="label">Age range:</Text>
        <View style={styles.range}>
          <Field
            label="Youngest"
            hideLabel
            inputMode="numeric"
            maxLength={3}
            {...typed('age_range_min')}
            style={styles.fill}
          />
          <Text>-</Text>
          <Field
            label="Oldest"
            hideLabel
            inputMode="numeric"
            maxLength={3}
            {...typed('age_range_max')}
            style={styles.fill}
          />
        </View>
        <Field label="Max distance (km):" inputMode="numeric" maxLength={5} {...typed('max_distance_km')} />
      </Card>
      <View style={styles.buttons}>
        <Button title="Preview" variant="outline" onPress={preview} style={styles.fill} />
        <Button title="Save Profile" loading={isSaving} onPress={save} style={styles.fill} />
      </View>
      <DeleteProfile />
    </>
  )
}

/**
 * `fill` gives the two age fields, and likewise the two buttons, equal shares of their row.
 */
const styles = StyleSheet.create({
  range: { flexDirection: 'row', alignItems: 'center', gap: space.m },
  buttons: { flexDirection: 'row', gap: space.m },
  fill: { flex: 1 },
})
