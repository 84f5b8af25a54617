import { useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Chip, Chips } from '#/ui/Chip'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { MOST_ACTIVITIES } from './dateDraft'

interface Props {
  values: string[]
  onChange: (activities: string[]) => void
}

/** Activities in the member's own words, up to five. Pressing one takes it out again. */
export function ActivitiesField({ values, onChange }: Props) {
  const [typed, setTyped] = useState('')
  const isFull = values.length >= MOST_ACTIVITIES
  const add = () => {
    const activity = typed.trim()
    if (!activity || isFull) return
    onChange([...values, activity])
    setTyped('')
  }
  return (
    <View style={{ gap: space.m }}>
      <Field
        label="Suggested Activities (optional)"
        placeholder="Add activity..."
        maxLength={200}
        value={typed}
        onChangeText={setTyped}
        onSubmitEditing={add}
        submitBehavior="submit"
        trailing={
          <Button
            title="Add"
            accessibilityLabel="Add activity"
            size="small"
            variant="plain"
            disabled={!typed.trim() || isFull}
            onPress={add}
          />
        }
      />
      {values.length > 0 && (
        <View role="group" aria-label="Chosen activities: press one to remove it">
          <Chips>
            {values.map((activity, place) => (
              <Chip
                // The same one can be there twice.
                // biome-ignore lint/suspicious/noArrayIndexKey: they have no other
                key={place}
                title={activity}
                icon="close"
                onPress={() => onChange(values.filter((_, other) => other !== place))}
              />
            ))}
          </Chips>
        </View>
      )}
    </View>
  )
}
