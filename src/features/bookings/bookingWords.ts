import { asSentence } from '#/lib/text'
import type { IconName } from '#/ui/iconProps'
import type { ToneName } from '#/ui/theme'

/** How bookings are written, the same on every screen and on every device. */

export const locations = [
  { value: 'online', title: 'Online', icon: 'videocam-outline' },
  { value: 'in_person', title: 'In-Person', icon: 'location-outline' },
  { value: 'phone', title: 'Phone Call', icon: 'call-outline' },
  { value: 'video', title: 'Video Call', icon: 'videocam-outline' },
] as const satisfies { value: string; title: string; icon: IconName }[]
export type LocationType = (typeof locations)[number]['value']

interface Look {
  tone: ToneName
  icon: IconName
}

const looks = new Map<string, Look>([
  ['scheduled', { tone: 'primary', icon: 'alert-circle-outline' }],
  ['confirmed', { tone: 'success', icon: 'checkmark-circle-outline' }],
  ['completed', { tone: 'success', icon: 'checkmark-circle-outline' }],
  ['cancelled', { tone: 'danger', icon: 'close-circle-outline' }],
])
const otherLook: Look = { tone: 'neutral', icon: 'alert-circle-outline' }

/** "Scheduled", with its colour and icon. */
export const statusBadge = (status: string) => ({
  ...(looks.get(status) ?? otherLook),
  title: asSentence(status),
})

const write =
  (options: Intl.DateTimeFormatOptions) =>
  (moment: Date): string =>
    moment.toLocaleString('en-US', options)

const time = { hour: 'numeric', minute: '2-digit' } as const
const day = { month: 'short', day: 'numeric', year: 'numeric' } as const

/** "Mon, Jan 5, 2026, 3:30 PM", in the time zone of whoever reads it. */
export const momentInWords = write({ weekday: 'short', ...day, ...time })
/** Empty for a zone that this device doesn't know. */
function momentInZone(moment: Date, timeZone: string) {
  try {
    return write({ weekday: 'short', ...day, ...time, timeZone })(moment)
  } catch {
    return ''
  }
}

/** The moment in words, and whose time that is where the other person's clock shows another. */
export function momentForBoth(
  moment: Date,
  othersTimeZone: string | null,
  other: string,
  words = momentInWords(moment),
) {
  const theirs = othersTimeZone && momentInZone(moment, othersTimeZone)
  const mine = momentInWords(moment)
  if (!theirs || theirs === mine) return words
  const today = `${mine.slice(0, mine.lastIndexOf(','))}, `
  return `${words} your time (${theirs.replace(today, '')} for ${other})`
}

/** "Monday, January 5, 2026" */
export const dayInWords = write({ weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' })
/** "3:30 PM" */
export const timeInWords = write(time)
