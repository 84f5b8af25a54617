import { useState } from 'react'
import { View } from 'react-native'
import { FormSheet } from '#/features/admin/FormSheet'
import { NumberField } from '#/features/admin/NumberField'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'
import { Choices } from '#/ui/Choices'
import { Field } from '#/ui/Field'
import { space } from '#/ui/metrics'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import {
  draftOf,
  type FaceProvider,
  type ProviderDraft,
  providerTypes,
  saveProvider,
  toRow,
} from './faceProviders'

interface Props {
  /** None for a new one. */
  provider?: FaceProvider | undefined
  onClose: () => void
}

/** A face-matching provider, with what its service needs to be called. */
export function FaceProviderSheet({ provider, onClose }: Props) {
  const [draft, setDraft] = useState(() => draftOf(provider))
  const userId = useApp(state => state.currentUser?.id)
  const change = (fields: Partial<ProviderDraft>) => setDraft(before => ({ ...before, ...fields }))
  const { fields = [] } = providerTypes.find(({ value }) => value === draft.type) ?? {}

  const handleSaveProvider = async () => {
    if (!userId) return
    let row: ReturnType<typeof toRow>
    try {
      row = toRow(draft, provider)
    } catch (error) {
      return alert('Error', (error as Error).message)
    }
    await carryOut(() => saveProvider(row, provider?.id, userId), {
      done: provider ? 'Provider updated successfully' : 'Provider created successfully',
      close: onClose,
      failed: reasonOr('Failed to save provider'),
    })
  }

  return (
    <FormSheet
      title={provider ? 'Edit Provider' : 'Add Provider'}
      button="Save"
      onClose={onClose}
      onSave={handleSaveProvider}
    >
      <Field
        label="Provider Name *"
        placeholder="e.g., AWS Production"
        autoComplete="off"
        value={draft.name}
        onChangeText={name => change({ name })}
      />
      <View style={{ gap: space.s }}>
        <Text variant="label">Provider Type *</Text>
        <Choices
          label="Provider Type"
          options={providerTypes}
          value={draft.type}
          onChange={type => change({ type })}
        />
      </View>
      {fields.map(({ column, label, placeholder, credential, lines }) => (
        <Field
          key={column}
          label={label}
          placeholder={placeholder}
          {...(lines && { lines })}
          secureTextEntry={Boolean(credential && !lines)}
          hint={
            credential && provider?.provider_type === draft.type
              ? 'One is stored. Leave this empty to keep it.'
              : undefined
          }
          autoCapitalize="none"
          autoCorrect={false}
          autoComplete="off"
          value={draft.texts[column] ?? ''}
          onChangeText={text => change({ texts: { ...draft.texts, [column]: text } })}
        />
      ))}
      <NumberField
        label="Similarity Threshold"
        placeholder="0.70"
        hint="Value between 0 and 1 (e.g., 0.70 = 70%)"
        keyboardType="decimal-pad"
        value={draft.similarityThreshold}
        read={text => {
          const typed = Number.parseFloat(text)
          return typed >= 0 && typed <= 1 ? typed : undefined
        }}
        onChange={similarityThreshold => change({ similarityThreshold })}
      />
      <NumberField
        label="Max Results"
        placeholder="10"
        keyboardType="number-pad"
        value={draft.maxResults}
        read={text => {
          const typed = Number.parseInt(text, 10)
          return typed > 0 ? typed : undefined
        }}
        onChange={maxResults => change({ maxResults })}
      />
      <SwitchRow title="Enabled" value={draft.enabled} onValueChange={enabled => change({ enabled })} />
    </FormSheet>
  )
}
