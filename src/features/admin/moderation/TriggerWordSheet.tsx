import { useState } from 'react'
import { View } from 'react-native'
import { Button } from '#/ui/Button'
import { Chip, Chips } from '#/ui/Chip'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { Segmented } from '#/ui/Segmented'
import { Sheet } from '#/ui/Sheet'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { categories, emptyWord, saveWord, severities, type WordDraft } from './triggerWords'

interface Props {
  word: WordDraft
  onChange: (word: WordDraft) => void
  onClose: () => void
}

/** Where a word is added, or changed if it has an id. */
export function TriggerWordSheet({ word, onChange, onClose }: Props) {
  const [isBusy, setBusy] = useState(false)
  const isNew = !word.id
  const save = async () => {
    setBusy(true)
    await saveWord(word, () => {
      onChange(emptyWord)
      onClose()
    })
    setBusy(false)
  }
  return (
    <Sheet
      visible
      title={isNew ? 'Add Trigger Word' : 'Edit Trigger Word'}
      onClose={onClose}
      busy={isBusy}
      footer={
        <>
          <Button title="Cancel" variant="tinted" tone="neutral" disabled={isBusy} onPress={onClose} />
          <Button
            title={isNew ? 'Add' : 'Save'}
            icon="save-outline"
            loading={isBusy}
            onPress={save}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <Field
        label="Word or Phrase"
        placeholder="e.g., i love you"
        maxLength={200}
        value={word.wordPhrase}
        onChangeText={wordPhrase => onChange({ ...word, wordPhrase })}
      />
      <View style={{ gap: space.s }}>
        <Text variant="label">Severity</Text>
        <Segmented
          label="Severity"
          value={word.severity}
          onChange={severity => onChange({ ...word, severity })}
          options={severities.map(value => ({ value, title: value.toUpperCase() }))}
        />
      </View>
      <View role="radiogroup" aria-label="Category" style={{ gap: space.s }}>
        <Text variant="label">Category</Text>
        <Chips>
          {categories.map(({ value }) => (
            <Chip
              key={value}
              role="radio"
              title={value}
              selected={word.category === value}
              onPress={() => onChange({ ...word, category: value })}
            />
          ))}
        </Chips>
      </View>
      {!isNew && (
        <SwitchRow
          title="Status"
          subtitle={word.active ? 'Active' : 'Inactive'}
          value={word.active}
          onValueChange={active => onChange({ ...word, active })}
        />
      )}
    </Sheet>
  )
}
