/*
 * Wraps the fields it gets as children in a sheet with a Cancel and an add button. Sheet and
 * buttons are busy from the tap until the promise of onAdd resolves. Nothing here closes the sheet
 * after adding, so that is up to the caller.
 */
import { type ReactNode, useState } from 'react'
import { Button } from '#/ui/Button'
import { Sheet } from '#/ui/Sheet'

interface Props {
  title: string
  button: string
  /** Keeps what was typed for the next time. */
  onClose: () => void
  /**
   * Called by the Cancel button, which is disabled while adding.
   */
  onCancel: () => void
  onAdd: () => Promise<unknown>
  children: ReactNode
}

/** Where staff write a new entry of a catalogue. */
export function AddEntrySheet({ title, button, onClose, onCancel, onAdd, children }: Props) {
  const [isBusy, setBusy] = useState(false)
  const add = async () => {
    setBusy(true)
    await onAdd()
    setBusy(false)
  }
  return (
    <Sheet
      visible
      title={title}
      onClose={onClose}
      busy={isBusy}
      footer={
        <>
          <Button title="Cancel" variant="tinted" tone="neutral" disabled={isBusy} onPress={onCancel} />
          <Button title={button} loading={isBusy} onPress={add} style={{ flex: 1 }} />
        </>
      }
    >
      {children}
    </Sheet>
  )
}
