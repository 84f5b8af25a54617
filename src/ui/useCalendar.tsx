import { DateTimePickerAndroid } from '@react-native-community/datetimepicker'
import type { ReactNode } from 'react'
import { type CalendarDate, calendarDateOf, toDate } from '#/lib/dates'

export interface CalendarOptions {
  title: string
  opensOn: CalendarDate
  earliest: CalendarDate
  onChoose: (date: CalendarDate) => void
}

/** A calendar that a button opens: `open` for the button, `sheet` to be drawn somewhere beside it. */
export function useCalendar({ opensOn, earliest, onChoose }: CalendarOptions): {
  open: () => void
  sheet: ReactNode
} {
  const open = () =>
    DateTimePickerAndroid.open({
      mode: 'date',
      value: toDate(opensOn),
      minimumDate: toDate(earliest),
      maximumDate: new Date(),
      onValueChange: (_event, date) => onChoose(calendarDateOf(date)),
    })
  return { open, sheet: null }
}
