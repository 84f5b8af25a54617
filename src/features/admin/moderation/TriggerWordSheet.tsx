/*
 * Shows the form for one trigger word, both for adding and for editing. It holds no state of its
 * own: each change goes to the parent through onChange as a whole new draft, and comes back as the
 * word prop. Saving runs saveWord, whose callback empties the draft and closes the sheet.
 */
import { View } from 'react-native'
import { FormSheet } from '#/features/admin/FormSheet'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { PickOne } from '#/ui/Pick'
import { Segmented } from '#/ui/Segmented'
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
  // A new word gets no status switch, because saveWord does not pass active on when it adds one.
  const isNew = !word.id
  const save = async () => {
    await saveWord(word, () => {
      // Must come before onClose. When a word is edited, both calls set the same state in the
      // parent: emptyWord first, then null, which closes the sheet. The other way round emptyWord
      // would win and the sheet would stay open as an empty "Add" form.
      onChange(emptyWord)
      onClose()
    })
  }
  return (
    <FormSheet
      title={isNew ? 'Add Trigger Word' : 'Edit Trigger Word'}
      button={isNew ? 'Add' : 'Save'}
      buttonIcon="save-outline"
      onClose={onClose}
      onSave={save}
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
      <PickOne
        label="Category"
        showsLabel
        options={categories.map(({ value }) => ({ value, title: value }))}
        value={word.category}
        onChange={category => onChange({ ...word, category })}
      />
      {!isNew && (
        <SwitchRow
          title="Status"
          subtitle={word.active ? 'Active' : 'Inactive'}
          value={word.active}
          onValueChange={active => onChange({ ...word, active })}
        />
      )}
    </FormSheet>
  )
}
