/*
 * Shows the chosen day as text in a field frame and opens Android's date dialog when pressed. The
 * value stays with the caller as a calendar date string; it becomes a `Date` for the dialog and is
 * turned back when the dialog reports one.
 */
import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import { useId } from 'react'
import { type CalendarDate, calendarDateOf, longDate, toDate } from '#/lib/dates'
import { FieldFrame, type FieldLook } from './FieldFrame'
import { space } from './metrics'
import { Text } from './Text'
import { Touchable } from './Touchable'

export interface DateFieldProps extends FieldLook {
  /** "2024-03-05" */
  value: CalendarDate | null | undefined
  onChange: (date: CalendarDate) => void
  earliest?: CalendarDate
  latest?: CalendarDate
  /** The day the calendar opens on while nothing is chosen; today when not given. */
  opensOn?: CalendarDate
  disabled?: boolean
}

export function DateField({
  value,
  onChange,
  earliest,
  latest,
  opensOn,
  disabled = false,
  ...look
}: DateFieldProps) {
  const noteId = useId()
  // The dialog opens on the value, else on `opensOn`, else on today. With no value and `opensOn`
  // at "2000-01-01" it opens on that day, but the field still says that nothing is chosen.
  const choose = () =>
    DateTimePickerAndroid.open({
      mode: 'date',
      value: toDate(value || opensOn || new Date()),
      minimumDate: earliest ? toDate(earliest) : undefined,
      maximumDate: latest ? toDate(latest) : undefined,
      // Hands on the calendar day alone, in the form that `value` has.
      onValueChange: (_event, date) => onChange(calendarDateOf(date)),
    })

  return (
    <FieldFrame icon="calendar-outline" {...look} noteId={noteId} disabled={disabled}>
      <Touchable
        aria-label={`${look.label}, ${longDate(value) || 'not chosen'}`}
        disabled={disabled}
        onPress={choose}
        style={{ flex: 1, paddingVertical: space.m }}
      >
        <Text color={value ? 'primary' : 'faint'}>{longDate(value) || 'Choose a date'}</Text>
      </Touchable>
    </FieldFrame>
  )
}
