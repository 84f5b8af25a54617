/*
 * Edits the list of activities in a draft that the parent owns. Text from the field and pressed
 * suggestions end up in the same list of titles, and each change goes out through onChange. Chosen
 * chips are removed by position, so with 'Walk' there twice, pressing the second leaves the first.
 */
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Chip, Chips } from '#/ui/Chip'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { activitiesOf, type DateDraft, MOST_ACTIVITIES } from './dateDraft'
import type { Option } from './dateOptions'

type Draft = Pick<DateDraft, 'activities' | 'activity'>

interface Props {
  draft: Draft
  /** What staff propose. */
  suggestions: Option[]
  /**
   * Gets only the fields that changed, so the parent has to merge them into the draft: typing
   * sends `activity` alone, and removing a chip sends `activities` alone.
   */
  onChange: (fields: Partial<Draft>) => void
}

/** Up to five activities, in the member's own words or out of the suggestions. Pressing one takes it out again. */
export function ActivitiesField({ draft, suggestions, onChange }: Props) {
  const { activities, activity } = draft
  // Counts the chosen ones alone, and locks the field and its Add button.
  const isFull = activities.length >= MOST_ACTIVITIES
  // Judged by activitiesOf, which is given the typed text along with the chosen ones. It governs
  // the suggestions only; those already chosen under exactly the same title are left out.
  const hasRoom = activitiesOf(draft).length < MOST_ACTIVITIES
  const add = () => {
    // List and field change in one call, so the text can't be in both. The button is disabled for
    // a blank text but the keyboard's submit key is not, so a blank one gets here too;
    // activitiesOf then decides what the list is, and the field is emptied.
    if (!isFull) onChange({ activities: activitiesOf(draft), activity: '' })
  }
  return (
    <View style={{ gap: space.m }}>
      <Field
        label="Suggested Activities (optional)"
        placeholder="Add activity..."
        maxLength={200}
        editable={!isFull}
        value={activity}
        onChangeText={text => onChange({ activity: text })}
        onSubmitEditing={add}
        submitBehavior="submit"
        trailing={
          <Button
            title="Add"
            accessibilityLabel="Add activity"
            size="small"
            variant="plain"
            disabled={!activity.trim() || isFull}
            onPress={add}
          />
        }
      />
      {activities.length > 0 && (
        <View role="group" aria-label="Chosen activities: press one to remove it">
          <Chips>
            {activities.map((chosen, place) => (
              <Chip
                // The same one can be there twice.
                // biome-ignore lint/suspicious/noArrayIndexKey: they have no other
                key={place}
                title={chosen}
                icon="close"
                onPress={() => onChange({ activities: activities.filter((_, other) => other !== place) })}
              />
            ))}
          </Chips>
        </View>
      )}
      {hasRoom && suggestions.length > 0 && (
        <View role="group" aria-label="Suggestions: press one to add it">
          <Chips>
            {suggestions
              .filter(({ title }) => !activities.includes(title))
              .map(({ value, title }) => (
                <Chip
                  key={value}
                  title={title}
                  icon="add"
                  onPress={() => onChange({ activities: [...activities, title] })}
                />
              ))}
          </Chips>
        </View>
      )}
    </View>
  )
}
