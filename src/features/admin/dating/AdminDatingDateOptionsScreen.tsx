/*
 * Shows the date options of one kind at a time and lets admins add, switch and delete them. A
 * single query loads the options of all kinds, and the list filters them by the kind picked in the
 * header. The draft of a new option lives in Options and not in the sheet, so it outlasts a closed
 * sheet until it is cancelled or saved. The functions from catalogues report how a write went and
 * reload the lists, so the loaded data is not touched here.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { StaffGate } from '#/features/admin/StaffGate'
import { StaffList } from '#/features/admin/StaffList'
import { alert } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { wholeNumber } from '#/lib/numbers'
import { Button } from '#/ui/Button'
import { EmptyState } from '#/ui/EmptyState'
import { Field } from '#/ui/Field'
import { PickOne } from '#/ui/Pick'
import { CatalogueCard } from './CatalogueCard'
import { addOption, deleteOption, switchOption, useAllDateOptions } from './catalogues'

const TITLE = 'Date Options'

/** Where admins say what members can choose for a date. */
export const AdminDatingDateOptionsScreen = () => (
  <StaffGate title={TITLE} atLeast="admin">
    <Options />
  </StaffGate>
)

/**
 * The value is compared with option_type and written to it, while the title is what admins read.
 * Because of "as const" the values stay literals, so an entry added here widens OptionType too.
 */
const types = [
  { value: 'dress_code', title: 'Dress Codes' },
  { value: 'budget_range', title: 'Budget Ranges' },
  { value: 'expense_handling', title: 'Expense Handling' },
  { value: 'suggested_activity', title: 'Suggested Activities' },
  { value: 'date_duration', title: 'Date Duration' },
  { value: 'group_size', title: 'Group Size' },
  { value: 'time_of_day', title: 'Time of Day' },
] as const
type OptionType = (typeof types)[number]['value']

/**
 * The order is text as well, because each of these is bound straight to a text field. They are
 * converted when the option is added.
 */
const EMPTY = { value: '', label: '', order: '0', description: '', icon: '' }

function Options() {
  const options = useAllDateOptions()
  const [type, setType] = useState<OptionType>('dress_code')
  const [isAdding, setAdding] = useState(false)
  const [draft, setDraft] = useState(EMPTY)
  // Merges into the latest draft, so that typing in one field keeps what is in the others.
  const change = (fields: Partial<typeof EMPTY>) => setDraft(before => ({ ...before, ...fields }))
  // Used for the empty list: 'budget_range' gives "budget ranges", which reads "No budget ranges
  // found".
  const kind = types.find(({ value }) => value === type)?.title.toLowerCase()

  // Throws the draft away as well. The sheet's onClose just hides the sheet, so there the draft is
  // back when Add Option is tapped again.
  const cancel = () => {
    setAdding(false)
    setDraft(EMPTY)
  }
  const add = async () => {
    const value = draft.value.trim()
    const label = draft.label.trim()
    // Trimming comes first, so a value of mere spaces counts as missing. The draft stays as it is
    // and nothing is written.
    if (!value || !label) return alert('Error', 'Please fill in value and label')
    // The kind comes from the picker in the header, as the form has no field for it. An order that
    // wholeNumber gives null or undefined for is stored as 0, and a blank description or icon as
    // null.
    const isAdded = await addOption({
      option_type: type,
      option_value: value,
      display_label: label,
      display_order: wholeNumber(draft.order) ?? 0,
      description: draft.description.trim() || null,
      icon_emoji: draft.icon.trim() || null,
    })
    // After a failure, which addOption has already reported, the sheet and its draft stay for
    // another try.
    if (isAdded) cancel()
  }

  return (
    <StaffList
      title={TITLE}
      query={{ ...options, data: options.data?.filter(option => option.option_type === type) }}
      onFailure={error => alert('Error', reasonOf(error, 'Failed to load options'))}
      header={
        <>
          <PickOne label="Kind of option" options={types} value={type} onChange={setType} />
          <Button title="Add Option" icon="add" onPress={() => setAdding(true)} />
        </>
      }
      empty={
        <EmptyState
          icon="calendar-outline"
          title={`No ${kind} found`}
          text="Tap the + button to add a new option"
        />
      }
      renderItem={option => (
        <CatalogueCard
          title={option.display_label || option.option_value}
          text={`${option.option_value}\nOrder: ${option.display_order}`}
          isActive={option.is_active}
          onToggle={() => switchOption(option)}
          onDelete={() => deleteOption(option)}
        />
      )}
    >
      {isAdding && (
        <FormSheet
          title="Add New Option"
          button="Add Option"
          onClose={() => setAdding(false)}
          onCancel={cancel}
          onSave={add}
        >
          <Field
            label="Option Value *"
            hint={'Internal value (e.g., "casual", "low", "coffee")'}
            placeholder="e.g., casual"
            autoCapitalize="none"
            maxLength={100}
            value={draft.value}
            onChangeText={value => change({ value })}
          />
          <Field
            label="Display Label *"
            hint={'What users will see (e.g., "Casual", "Low Budget", "Coffee & Conversation")'}
            placeholder="e.g., Casual"
            maxLength={100}
            value={draft.label}
            onChangeText={label => change({ label })}
          />
          <Field
            label="Display Order"
            placeholder="0"
            keyboardType="number-pad"
            maxLength={9}
            value={draft.order}
            onChangeText={order => change({ order })}
          />
          <Field
            label="Description (optional)"
            placeholder="e.g., Under $50"
            maxLength={500}
            value={draft.description}
            onChangeText={description => change({ description })}
          />
          <Field
            label="Icon Emoji (optional)"
            placeholder="e.g., ☕"
            // Some are written with many characters.
            maxLength={20}
            value={draft.icon}
            onChangeText={icon => change({ icon })}
          />
        </FormSheet>
      )}
    </StaffList>
  )
}
