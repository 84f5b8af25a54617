/*
 * Lets a member choose a date in a sheet and hands it on only when the button is pressed. One
 * state drives it all: opening fills in `opensOn`, the field changes it, and closing drops it.
 */
import { useState } from 'react'
import { calendarDateOf } from '#/lib/dates'
import { Button } from './Button'
import { DateField } from './DateField'
import { Sheet } from './Sheet'
import type { CalendarOptions } from './useCalendar'

/** A date is typed into the browser's picker part by part, so a button says when it is whole. */
export function useCalendar({ title, opensOn, earliest, onChoose }: CalendarOptions) {
  // Null means closed, so the sheet needs no flag of its own.
  const [date, setDate] = useState<string | null>(null)
  const today = calendarDateOf(new Date())
  // Compared as text, which follows the calendar for dates written like "2026-03-05"; both ends
  // count.
  const isPossible = date !== null && date >= earliest && date <= today
  const close = () => setDate(null)
  const choose = () => {
    if (!isPossible) return
    onChoose(date)
    close()
  }

  const sheet = (
    <Sheet
      visible={date !== null}
      title={title}
      onClose={close}
      footer={<Button title="Choose Date" disabled={!isPossible} onPress={choose} style={{ flex: 1 }} />}
    >
      <DateField label="Date" value={date} onChange={setDate} earliest={earliest} latest={today} />
    </Sheet>
  )
  return { open: () => setDate(opensOn), sheet }
}
