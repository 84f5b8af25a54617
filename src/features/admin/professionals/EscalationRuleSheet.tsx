/*
 * Edits one escalation rule, or a new one, in a form held as a single draft. Every field writes
 * through change, and nothing reaches the database until handleSave passes the draft to saveRule.
 * The edition decides how choices are worded, whether the fallback switches appear and where the
 * confirmation switch stands. After a successful save the sheet closes and the staff lists are
 * reloaded.
 */
import { useState } from 'react'
import { View } from 'react-native'
import { FormSheet } from '#/features/admin/FormSheet'
import { NumberField } from '#/features/admin/NumberField'
import { reloadStaffLists } from '#/features/admin/staffPages'
import { alert } from '#/lib/dialogs'
import { wholeNumber } from '#/lib/numbers'
import { Field } from '#/ui/Field'
import { PickOne } from '#/ui/Pick'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import {
  DEFAULT_TIMEOUT,
  type Edition,
  type EscalationRule,
  newRule,
  saveRule,
  strategies,
  triggerTypes,
} from './escalationRules'

interface Props {
  /** None for a new one. */
  rule?: EscalationRule | undefined
  /**
   * Should be the edition whose mapRule made the rule, since the two fill missing columns
   * differently.
   */
  edition: Edition
  onClose: () => void
}

export function EscalationRuleSheet({ rule, edition, onClose }: Props) {
  // Read on the first render only. When editing, the object also carries the id at run time, which
  // does no harm because saveRule copies named fields and takes the id separately.
  const [draft, setDraft] = useState<Omit<EscalationRule, 'id'>>(rule ?? newRule)
  // Merges into the latest draft, so changes made in quick succession keep each other. The merge
  // is shallow: fallbackRules is replaced whole, which is why its switches spread the previous
  // object first and so keep keys that have no switch here.
  const change = (fields: Partial<EscalationRule>) => setDraft(before => ({ ...before, ...fields }))

  // A failed save leaves the sheet open with the draft intact, so staff can try again.
  const handleSave = async () => {
    // A name of spaces alone counts as missing, because saveRule trims it before writing.
    if (!draft.name.trim()) return alert('Error', 'Rule name is required')
    try {
      await saveRule(rule?.id, draft)
      onClose()
      // The rule prop, not the draft, tells an update from a creation, the same test that saveRule
      // makes on the id.
      alert('Success', rule ? 'Escalation rule updated successfully' : 'Escalation rule created successfully')
      // Not awaited: the save counts as done without waiting for the lists to be read again.
      void reloadStaffLists()
    } catch (error) {
      console.warn('Error saving escalation rule:', error)
      alert('Error', 'Failed to save escalation rule')
    }
  }

  // Builds a picker for values kept as plain strings. The stored value stays as it is and only its
  // title goes through edition.label, so 'user_request' is saved whatever the edition shows. A
  // null value selects none of the options.
  const choice = (
    title: string,
    values: readonly string[],
    value: string | null,
    onChange: (value: string) => void,
  ) => (
    <PickOne
      label={title}
      showsLabel
      options={values.map(one => ({ value: one, title: edition.label(one) }))}
      value={value ?? ''}
      onChange={onChange}
    />
  )
  // Shared by the three number fields. Nine digits allow at most 999999999, which stays below the
  // 32-bit integer limit of 2147483647.
  const number = {
    keyboardType: 'number-pad',
    maxLength: 9,
    // A null from wholeNumber is handed to the field as undefined; a 0 passes through, since ??
    // replaces only null and undefined.
    read: (text: string) => wholeNumber(text) ?? undefined,
  } as const
  // Made once and placed in one of two spots: before the attempts when the edition has fallback
  // rules, after the priority when it has not. The two conditions are opposites, so it appears
  // exactly once.
  const confirmation = (
    <SwitchRow
      title="Require User Confirmation"
      value={draft.requireUserConfirmation}
      onValueChange={requireUserConfirmation => change({ requireUserConfirmation })}
    />
  )

  return (
    <FormSheet
      title={rule ? 'Edit Escalation Rule' : 'New Escalation Rule'}
      button="Save Rule"
      buttonIcon="save-outline"
      onClose={onClose}
      onSave={handleSave}
    >
      <Field
        label="Rule Name *"
        placeholder="e.g., Default Timeout Rule"
        autoComplete="off"
        maxLength={200}
        value={draft.name}
        onChangeText={name => change({ name })}
      />
      <Field
        label="Description"
        placeholder={edition.hasFallbackRules ? 'Optional description for this rule' : 'Optional description'}
        lines={3}
        maxLength={5000}
        value={draft.description}
        onChangeText={description => change({ description })}
      />
      {choice('Trigger Type', triggerTypes, draft.triggerType, triggerType => change({ triggerType }))}
      {draft.triggerType === 'timeout' && (
        <NumberField
          {...number}
          label="Timeout (seconds)"
          placeholder="300"
          value={draft.timeoutSeconds ?? DEFAULT_TIMEOUT}
          onChange={timeoutSeconds => change({ timeoutSeconds })}
        />
      )}
      {choice('Escalation Strategy', strategies, draft.escalationStrategy, escalationStrategy =>
        change({ escalationStrategy }),
      )}
      {edition.hasFallbackRules && confirmation}
      <NumberField
        {...number}
        label="Max Escalation Attempts"
        placeholder="3"
        value={draft.maxEscalationAttempts}
        onChange={maxEscalationAttempts => change({ maxEscalationAttempts })}
      />
      <NumberField
        {...number}
        label="Priority (lower = higher priority)"
        placeholder="0"
        value={draft.priority}
        onChange={priority => change({ priority })}
      />
      {!edition.hasFallbackRules && confirmation}
      {edition.hasFallbackRules && (
        <View>
          <Text variant="label">Fallback Rules</Text>
          {[
            { key: 'local_to_online', title: 'Local → Online' },
            { key: 'role_expansion', title: 'Role Expansion' },
          ].map(({ key, title }) => (
            <SwitchRow
              key={key}
              title={title}
              value={draft.fallbackRules[key] === true}
              onValueChange={on => change({ fallbackRules: { ...draft.fallbackRules, [key]: on } })}
            />
          ))}
        </View>
      )}
      <SwitchRow title="Enabled" value={draft.isActive} onValueChange={isActive => change({ isActive })} />
    </FormSheet>
  )
}
