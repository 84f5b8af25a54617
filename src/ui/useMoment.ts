import { useState } from 'react'
import { type CalendarDate, calendarDateOf } from '#/lib/dates'

interface LocalMoment {
  /** "2026-03-05" */
  day: CalendarDate
  /** "18:30" */
  time: string
}

const localMomentOf = (moment: Date): LocalMoment => ({
  day: calendarDateOf(moment),
  time: moment.toTimeString().slice(0, 5),
})

/** The moment at which clocks here show that day and time; null while either is missing. */
function momentAt({ day, time }: LocalMoment): Date | null {
  const moment = new Date(`${day}T${time}:00`)
  return Number.isNaN(moment.getTime()) ? null : moment
}

/** A day and a time of day, chosen one by one. */
export function useMoment(start: Date) {
  const [chosen, setChosen] = useState(() => localMomentOf(start))
  return {
    ...chosen,
    moment: momentAt(chosen),
    setDay: (day: CalendarDate) => setChosen(before => ({ ...before, day })),
    setTime: (time: string) => setChosen(before => ({ ...before, time })),
  }
}
