/*
 * Shows a time of day in a field whose press opens Android's own time dialog. Times come and go as
 * text like "18:30" and are a `Date` only for the dialog and for display.
 */
import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import { useId } from 'react'
import { FieldFrame, type FieldLook } from './FieldFrame'
import { space } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'

export interface TimeFieldProps extends FieldLook {
  /** "18:30" */
  value: string | null | undefined
  onChange: (time: string) => void
  disabled?: boolean
}

/**
 * Without a zone the text is read as local time, and `timeOf` writes local time too, so a time
 * survives the way there and back.
 */
const dateAt = (time: string) => new Date(`2000-01-01T${time}`)
const timeOf = (date: Date) => date.toTimeString().slice(0, 5)

export function TimeField({ value, onChange, disabled = false, ...look }: TimeFieldProps) {
  const noteId = useId()
  // Null or empty stays falsy here, which brings up the placeholder below.
  const shown = value && dateAt(value).toLocaleTimeString(undefined, { hour: 'numeric', minute: '2-digit' })
  const choose = () =>
    DateTimePickerAndroid.open({
      mode: 'time',
      value: dateAt(value || '12:00'),
      onValueChange: (_event, date) => onChange(timeOf(date)),
    })

  return (
    <FieldFrame icon="time-outline" {...look} noteId={noteId} disabled={disabled}>
      <Touchable
        aria-label={`${look.label}, ${shown || 'not chosen'}`}
        disabled={disabled}
        onPress={choose}
        style={{ flex: 1, paddingVertical: space.m }}
      >
        <Text color={value ? 'primary' : 'faint'}>{shown || 'Choose a time'}</Text>
      </Touchable>
    </FieldFrame>
  )
}
