/*
 * Renders a settings row that shows the title of the option now held and, when pressed, opens a
 * sheet with the full set. The row keeps only whether the sheet is open; the value belongs to the
 * caller, which gets the pick through `onChange` and must pass the new `value` back for the
 * subtitle to change.
 */
import { useState } from 'react'
import { Button } from '#/ui/Button'
import { Choices } from '#/ui/Choices'
import type { IconName } from '#/ui/iconProps'
import { ListRow } from '#/ui/ListRow'
import { Sheet } from '#/ui/Sheet'
import { Text } from '#/ui/Text'
import { useLanguage } from '#/ui/theme'

interface Props<Value> {
  icon: IconName
  title: string
  /** Heads the choice. */
  question: string
  message?: string
  options: readonly { value: Value; title: string }[]
  /**
   * Undefined means the value isn't known yet: the row is then disabled and has no subtitle, so
   * the sheet can't be opened from it.
   */
  value: Value | undefined
  onChange: (value: Value) => void
}

/** A setting with a few values: shows the one that holds, and opens the others. */
export function ChoiceRow<Value extends string>({
  icon,
  title,
  question,
  message,
  options,
  value,
  onChange,
}: Props<Value>) {
  const { t } = useLanguage()
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      <ListRow
        icon={icon}
        title={title}
        subtitle={options.find(option => option.value === value)?.title}
        disabled={value === undefined}
        onPress={() => setOpen(true)}
      />
      <Sheet
        visible={isOpen}
        title={question}
        onClose={close}
        footer={
          <Button title={t('cancel')} variant="tinted" tone="neutral" onPress={close} style={{ flex: 1 }} />
        }
      >
        {message && <Text color="secondary">{message}</Text>}
        <Choices
          label={question}
          options={options}
          value={value}
          onChange={chosen => {
            // Closes before reporting, so the sheet doesn't wait for whatever the caller does with
            // the choice.
            close()
            onChange(chosen)
          }}
        />
      </Sheet>
    </>
  )
}
