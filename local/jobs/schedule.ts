/** Answers whether a job is due in the second (or, for the five-field form, the minute) that begins now. */
export type Schedule = (now: Date) => boolean

const FIELDS: { from: number; to: number; of: (time: Date) => number }[] = [
  { from: 0, to: 59, of: time => time.getUTCMinutes() },
  { from: 0, to: 23, of: time => time.getUTCHours() },
  { from: 1, to: 31, of: time => time.getUTCDate() },
  { from: 1, to: 12, of: time => time.getUTCMonth() + 1 },
  // Sunday is 0 and 7.
  { from: 0, to: 7, of: time => time.getUTCDay() },
]

/** Reads "30 seconds" and the five fields of cron, in UTC. */
export function readSchedule(text: string): Schedule {
  const seconds = Number(text.match(/^\s*(\d+)\s+seconds?\s*$/i)?.[1])
  if (seconds >= 1 && seconds <= 59) return now => Math.floor(now.getTime() / 1000) % seconds === 0

  const parts = text.trim().split(/\s+/)
  if (parts.length !== FIELDS.length) throw new Error(`Schedule not understood: ${text}`)
  const allowed = FIELDS.map(({ from, to }, i) => readField(parts[i] ?? '', from, to))
  if (allowed[4]?.has(7)) allowed[4].add(0)
  const eitherDay = !parts[2]?.startsWith('*') && !parts[4]?.startsWith('*')

  return now => {
    if (now.getUTCSeconds() !== 0) return false
    const [minute, hour, day, month, weekday] = FIELDS.map(({ of }, i) => allowed[i]?.has(of(now)))
    // With both kinds of day given, one of them is enough.
    return Boolean(minute && hour && month && (eitherDay ? day || weekday : day && weekday))
  }
}

function readField(field: string, from: number, to: number): Set<number> {
  const values = new Set<number>()
  for (const part of field.split(',')) {
    const [, range = '', step = '1'] = part.match(/^(\*|\d+(?:-\d+)?)(?:\/(\d+))?$/) ?? []
    const [first, last] = range === '*' ? [from, to] : range.split('-').map(Number)
    const end = last ?? (part.includes('/') ? to : first)
    if (
      first === undefined ||
      end === undefined ||
      !range ||
      first < from ||
      end > to ||
      first > end ||
      step === '0'
    ) {
      throw new Error(`Schedule not understood: ${field}`)
    }
    for (let value = first; value <= end; value += Number(step)) values.add(value)
  }
  return values
}
