/*
 * Creates or edits a professional role through one local draft. draftOf fills the draft from the
 * role or from defaults, the fields change it by way of change, and handleSave checks it and
 * passes it to saveRole. Success closes the form and reloads the staff lists; failure keeps the
 * form open and shows what failureText finds in the error.
 */
import { useState } from 'react'
import { FormSheet } from '#/features/admin/FormSheet'
import { NumberField } from '#/features/admin/NumberField'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert } from '#/lib/dialogs'
import type { ProfessionalRole } from '#/state/professionals/roles'
import { Field } from '#/ui/Field'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { draftOf, failureText, type RoleDraft, saveRole } from './roles'

interface Props {
  /** None for a new one. */
  role?: ProfessionalRole | undefined
  /** How many there are: a new one comes last. */
  count: number
  /**
   * Called after a successful save as well as when the form is dismissed.
   */
  onClose: () => void
}

/**
 * Each entry is a draft key, a title and a subtitle. The const assertion keeps the keys as literal
 * types, so draft[column] is known to be a boolean; a new entry must therefore name a boolean
 * field of RoleDraft, and draftOf must give it a starting value.
 */
const switches = [
  ['requires_credentials', 'Requires Credentials', 'Professionals must provide credentials'],
  ['requires_verification', 'Requires Verification', 'Credentials must be verified by admin'],
  ['eligible_for_live_chat', 'Eligible for Live Chat', 'Can join live conversations with users'],
  ['approval_required', 'Approval Required', 'Admin must approve professionals'],
  ['is_active', 'Active', 'Role is visible and available'],
] as const

export function RoleEditor({ role, count, onClose }: Props) {
  // Runs draftOf on the first render only. A role or count that changes while the editor is open
  // does not overwrite what staff have typed.
  const [draft, setDraft] = useState(() => draftOf(role, count))
  // Builds on the latest draft instead of the one from the last render, so two updates in a row
  // both survive.
  const change = (fields: Partial<RoleDraft>) => setDraft(before => ({ ...before, ...fields }))

  // The order matters: the form closes only after saveRole has resolved, so an error leaves the
  // draft on screen.
  const handleSave = async () => {
    // Tested trimmed because saveRole stores both trimmed; a category of three spaces would
    // otherwise be saved empty.
    if (!draft.name.trim() || !draft.category.trim()) return alert('Error', 'Name and category are required')
    try {
      await saveRole(role?.id, draft)
      onClose()
      // Chosen by the role prop: with a role the save was an update, without one an insert.
      alert('Success', role ? 'Role updated successfully' : 'Role created successfully')
      // Started without waiting, so a slow reload does not hold up the end of the save.
      void reloadStaffLists()
    } catch (error) {
      console.warn('Error saving role:', error)
      // Shows the error's own words where it has some, unlike a fixed message, so staff can see
      // what was refused.
      alert('Error Saving Role', failureText(error))
    }
  }

  return (
    <FormSheet
      title={role ? 'Edit Role' : 'Create Role'}
      button="Save"
      buttonIcon="save-outline"
      onClose={onClose}
      onSave={handleSave}
    >
      <Text variant="heading">Basic Information</Text>
      <Field
        label="Name *"
        placeholder="e.g., Counselor, Relationship Therapist"
        autoComplete="off"
        maxLength={200}
        value={draft.name}
        onChangeText={name => change({ name })}
      />
      <Field
        label="Category *"
        placeholder="e.g., Therapy, Coaching, Legal"
        autoComplete="off"
        maxLength={200}
        value={draft.category}
        onChangeText={category => change({ category })}
      />
      <Field
        label="Description"
        placeholder="Describe this professional role"
        lines={4}
        maxLength={5000}
        value={draft.description}
        onChangeText={description => change({ description })}
      />

      <Text variant="heading">Additional Information</Text>
      <Field
        label="Disclaimer Text"
        placeholder="Role-specific disclaimer shown to users"
        lines={4}
        maxLength={5000}
        value={draft.disclaimer_text}
        onChangeText={disclaimer_text => change({ disclaimer_text })}
      />
      <NumberField
        label="Display Order"
        hint="Lower numbers appear first in lists"
        placeholder="0"
        keyboardType="number-pad"
        maxLength={9}
        value={draft.display_order}
        onChange={display_order => change({ display_order })}
      />

      <Text variant="heading">Settings</Text>
      {switches.map(([column, title, subtitle]) => (
        <SwitchRow
          key={column}
          title={title}
          subtitle={subtitle}
          value={draft[column]}
          onValueChange={value => change({ [column]: value })}
        />
      ))}
    </FormSheet>
  )
}
