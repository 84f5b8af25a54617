/*
 * Draws the form for one verification service and saves what is changed on it. A ServiceForm says
 * which fields to show, the stored row gives their starting values, and edits lie in local state
 * on top of both. Submitting sends the edits alone through useSaveService, and the answer to that
 * save then tells whether a secret is stored.
 */
import { useState } from 'react'
import type { TextInputProps } from 'react-native'
import { alert } from '#/lib/dialogs'
import { Button } from '#/ui/Button'
import { Card } from '#/ui/Card'
import { Field } from '#/ui/Field'
import { Form } from '#/ui/Form'
import { Icon } from '#/ui/Icon'
import type { IconName } from '#/ui/iconProps'
import { SwitchRow } from '#/ui/SwitchRow'
import { Text } from '#/ui/Text'
import { useTheme } from '#/ui/theme'
import { type ServiceChanges, type StoredService, useIsSaving, useSaveService } from './verificationServices'

/**
 * The text input props taken over here are spread onto the Field after its defaults, so a field
 * that names autoCapitalize overrides the "none" set for the rest.
 */
interface ServiceField extends Pick<TextInputProps, 'placeholder' | 'keyboardType' | 'autoCapitalize'> {
  /** In the service's configuration. */
  key: string
  label: string
  isSecret?: boolean
}

export interface ServiceForm {
  service: 'sms' | 'email'
  provider: string
  name: string
  heading: string
  icon: IconName
  text: string
  fields: ServiceField[]
}

interface Props {
  form: ServiceForm
  /** Nothing when there is none, or it could not be read. */
  stored: StoredService | undefined
}

/** One service's account with its provider. */
export function ServiceSection({ form, stored }: Props) {
  const { tones } = useTheme()
  // Stays undefined until the first edit, which is how handleSave tells an untouched form from a
  // changed one. Values are read with ??, so a field that was emptied stays empty and does not
  // fall back to the stored text.
  const [changes, setChanges] = useState<ServiceChanges>()
  const { mutateAsync: save, data: saved } = useSaveService(form.service, form.provider)
  const isSaving = useIsSaving()
  // The answer to a save goes before the loaded row, because a save does not make the query load
  // again and that row would still tell the old state.
  const hasSecret = (saved ?? stored)?.credential_stored ?? false

  // Earlier edits are kept and the new one laid over them: switching on and then typing "AC1" as
  // account_sid gives { config: { account_sid: 'AC1' }, enabled: true }. The empty config comes
  // first so that a switch alone still makes a complete ServiceChanges.
  const change = (next: Partial<ServiceChanges>) => setChanges({ config: {}, ...changes, ...next })

  const handleSave = async () => {
    // With nothing stored and nothing edited there is nothing to write. An untouched form over a
    // stored row goes on and sends an empty config.
    if (!changes && !stored) return
    try {
      await save({ config: {}, ...changes })
      alert('Success', `${form.name} service configuration saved`)
    } catch (error) {
      console.error(`Failed to save ${form.service} config:`, (error as Error).message)
      alert('Error', `Failed to save ${form.name === 'SMS' ? 'SMS' : 'email'} configuration`)
    }
  }

  return (
    <Card title={form.heading} action={<Icon name={form.icon} color={tones.primary.text} />}>
      <Text variant="small" color="secondary">
        {form.text}
      </Text>
      <Form onSubmit={handleSave}>
        <SwitchRow
          title={`Enable ${form.name} Service`}
          value={changes?.enabled ?? stored?.enabled ?? false}
          onValueChange={enabled => change({ enabled })}
        />
        {form.fields.map(({ key, isSecret = false, ...field }) => (
          <Field
            key={key}
            autoCapitalize="none"
            autoCorrect={false}
            autoComplete="off"
            {...field}
            secureTextEntry={isSecret}
            hint={isSecret && hasSecret ? 'One is stored. Leave this empty to keep it.' : undefined}
            value={changes?.config[key] ?? stored?.config[key] ?? ''}
            onChangeText={text => change({ config: { ...changes?.config, [key]: text } })}
          />
        ))}
        <Button title={`Save ${form.name} Config`} icon="save-outline" submit loading={isSaving} />
      </Form>
    </Card>
  )
}
