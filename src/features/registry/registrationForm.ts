import { longDate } from '#/lib/dates'
import type { RelationshipType } from '#/state/records'

/** What is typed and picked in the wizard. */
export interface RegistrationForm {
  partnerName: string
  partnerPhone: string
  /** Empty for a partner without an account. */
  partnerUserId: string
  type: RelationshipType
  /** The public address of the uploaded photo. */
  partnerFacePhoto: string
  partnerDateOfBirthDay: string
  partnerDateOfBirthMonth: string
  partnerDateOfBirthYear: string
  partnerCity: string
}

export type FormChange = Partial<RegistrationForm>

export const emptyForm: RegistrationForm = {
  partnerName: '',
  partnerPhone: '',
  partnerUserId: '',
  type: 'serious',
  partnerFacePhoto: '',
  partnerDateOfBirthDay: '',
  partnerDateOfBirthMonth: '',
  partnerDateOfBirthYear: '',
  partnerCity: '',
}

// The partner's date of birth, in three fields of which any may stay empty

const FIRST_YEAR = 1900
const thisYear = () => new Date().getFullYear()
const isYear = (text: string) => Number(text) >= FIRST_YEAR && Number(text) <= thisYear()

/** A year is typed digit by digit: "19" may still become one. */
const mayBecomeYear = (text: string) =>
  text.length <= 4 && Number(text.padEnd(4, '9')) >= FIRST_YEAR && Number(text.padEnd(4, '0')) <= thisYear()

const birthFields = {
  partnerDateOfBirthDay: (text: string) => Number(text) >= 1 && Number(text) <= 31,
  partnerDateOfBirthMonth: (text: string) => Number(text) >= 1 && Number(text) <= 12,
  partnerDateOfBirthYear: mayBecomeYear,
}

export type BirthField = keyof typeof birthFields

/** The change that typing into a field makes: none when the result can't be part of a date. */
export function typedBirth(field: BirthField, text: string): FormChange {
  const digits = text.replace(/\D/g, '')
  return digits === '' || birthFields[field](digits) ? { [field]: digits } : {}
}

/** Drops a year that was left half typed. */
export const finishedBirth = ({ partnerDateOfBirthYear: year }: RegistrationForm): FormChange =>
  year && !isYear(year) ? { partnerDateOfBirthYear: '' } : {}

/** As a calendar date: the day on which the calendar opens. */
export function calendarStart(form: RegistrationForm): string {
  const { partnerDateOfBirthDay: day, partnerDateOfBirthMonth: month, partnerDateOfBirthYear: year } = form
  if (!month || !isYear(year)) return '2000-01-01'
  const longest = new Date(Number(year), Number(month), 0).getDate()
  const shown = Math.min(Number(day || 1), longest)
  return `${year}-${month.padStart(2, '0')}-${String(shown).padStart(2, '0')}`
}

export function chosenBirth(date: string): FormChange {
  const [year, month, day] = date.split('-')
  return { partnerDateOfBirthDay: day, partnerDateOfBirthMonth: month, partnerDateOfBirthYear: year }
}

/** Null when nothing was entered. */
export function birthInReview(form: RegistrationForm): string | null {
  const parts = [form.partnerDateOfBirthDay, form.partnerDateOfBirthMonth, form.partnerDateOfBirthYear]
  if (parts.every(Boolean)) return parts.join('/')
  return parts.some(Boolean) ? 'Partial date provided' : null
}

/** "July 5, 1990": half the world reads "05/07/1990" as a day in May. Empty when there is no such day. */
export function birthInWords(form: RegistrationForm): string {
  const { partnerDateOfBirthDay: day, partnerDateOfBirthMonth: month, partnerDateOfBirthYear: year } = form
  const isWhole = Boolean(day && month) && isYear(year)
  return isWhole && Number(calendarStart(form).slice(-2)) === Number(day) ? longDate(calendarStart(form)) : ''
}
