/*
 * Hands the time to `BrowserPicker` inside the usual frame. It takes the same props as the other
 * `TimeField`, so callers can use either.
 */
import { useId } from 'react'
import { BrowserPicker } from './BrowserPicker'
import { FieldFrame } from './FieldFrame'
import type { TimeFieldProps } from './TimeField'

export function TimeField({ value, onChange, disabled = false, ...look }: TimeFieldProps) {
  const noteId = useId()
  return (
    <FieldFrame {...look} noteId={noteId} disabled={disabled}>
      <BrowserPicker type="time" label={look.label} value={value} onChange={onChange} disabled={disabled} />
    </FieldFrame>
  )
}
