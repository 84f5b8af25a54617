/*
 * Gives the field the same props in a browser, where the date input works with date strings
 * directly, so nothing is converted.
 */
import { useId } from 'react'
import { BrowserPicker } from './BrowserPicker'
import type { DateFieldProps } from './DateField'
import { FieldFrame } from './FieldFrame'

/**
 * `opensOn` has no use here and is taken out by name, or it would travel on to `FieldFrame` within
 * `look`.
 */
export function DateField({
  value,
  onChange,
  earliest,
  latest,
  opensOn: _opensOn,
  disabled = false,
  ...look
}: DateFieldProps) {
  const noteId = useId()
  return (
    <FieldFrame {...look} noteId={noteId} disabled={disabled}>
      <BrowserPicker
        type="date"
        label={look.label}
        value={value}
        onChange={onChange}
        min={earliest}
        max={latest}
        disabled={disabled}
      />
    </FieldFrame>
  )
}
