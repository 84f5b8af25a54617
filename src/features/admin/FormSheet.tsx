import { type ReactNode, useState } from 'react'
import { Button } from '#/ui/Button'
import { Form } from '#/ui/Form'
import type { IconName } from '#/ui/iconProps'
import { Sheet } from '#/ui/Sheet'
import type { ToneName } from '#/ui/theme'

interface Props {
  title: string
  /** What saves. */
  button: string
  buttonIcon?: IconName
  buttonTone?: ToneName
  icon?: ReactNode
  /** There is nothing to save yet. */
  disabled?: boolean
  onClose: () => void
  /** Where the button does more than closing. */
  onCancel?: () => void
  /** Nothing can be pressed until it ends. It tells how it went, and closes the sheet. */
  onSave: () => unknown
  children: ReactNode
}

/** Where staff fill in something new, or change what there is. */
export function FormSheet({
  title,
  button,
  buttonIcon,
  buttonTone,
  icon,
  disabled = false,
  onClose,
  onCancel = onClose,
  onSave,
  children,
}: Props) {
  const [isSaving, setSaving] = useState(false)

  const save = async () => {
    if (disabled || isSaving) return
    setSaving(true)
    await onSave()
    setSaving(false)
  }

  return (
    <Sheet
      visible
      title={title}
      icon={icon}
      onClose={onClose}
      busy={isSaving}
      footer={
        <>
          <Button title="Cancel" variant="tinted" tone="neutral" disabled={isSaving} onPress={onCancel} />
          <Button
            title={button}
            icon={buttonIcon}
            tone={buttonTone}
            loading={isSaving}
            disabled={disabled}
            onPress={save}
            style={{ flex: 1 }}
          />
        </>
      }
    >
      <Form onSubmit={save}>{children}</Form>
    </Sheet>
  )
}
