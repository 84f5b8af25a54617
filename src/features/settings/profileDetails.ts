/*
 * Reads, checks and saves the personal details that a member edits. The form holds plain strings,
 * with '' for what is not given. Run problemsOf before saveProfileForm and save only if it returns
 * no entries: saving checks nothing itself and would store a number that can't be normalized as an
 * empty one. After saving, the cached details and the proofs are refreshed together.
 */
import { useQuery } from '@tanstack/react-query'
import { changedRow } from '#/lib/changedRow'
import { calendarDateOf, toDate } from '#/lib/dates'
import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { INVALID_PHONE } from '#/state/profiles/profile'
import type { User } from '#/state/records'
import { refreshProofs } from '#/state/verification/refreshProofs'

export interface ProfileForm {
  fullName: string
  phoneNumber: string
  gender: string
  /** "1990-07-05" */
  dateOfBirth: string
}

const EARLIEST = '1900-01-01'

const isCalendarDate = (text: string) => {
  const date = toDate(text)
  // The pattern alone would let 2023-02-30 through. Writing the parsed date out again and
  // comparing catches a day that parsing moved into the next month.
  return /^\d{4}-\d\d-\d\d$/.test(text) && !Number.isNaN(date.getTime()) && calendarDateOf(date) === text
}

export function problemsOf({ fullName, phoneNumber, dateOfBirth }: ProfileForm) {
  const problems: Partial<Record<keyof ProfileForm, string>> = {}
  if (!fullName.trim()) problems.fullName = 'Please enter your full name'
  else if (fullName.length > 100) problems.fullName = 'A name can have at most 100 characters'
  if (phoneNumber.trim() && !normalizePhoneNumber(phoneNumber)) problems.phoneNumber = INVALID_PHONE
  // Comparing dates as text works only because the first check has ensured the form YYYY-MM-DD, in
  // which the order of the letters is the order of time: '1899-12-31' comes before EARLIEST and is
  // refused. Today itself is still allowed.
  if (dateOfBirth && !isCalendarDate(dateOfBirth)) problems.dateOfBirth = 'Please enter a date as YYYY-MM-DD'
  else if (dateOfBirth && (dateOfBirth < EARLIEST || dateOfBirth > calendarDateOf(new Date()))) {
    problems.dateOfBirth = 'Please check the year'
  }
  return problems
}

/** Where the calendar opens: on the typed day, on today for what is no date. */
export const calendarStart = (typed: string) =>
  typed ? (isCalendarDate(typed) ? typed : calendarDateOf(new Date())) : '2000-01-01'

const keyOf = (userId: string) => ['personal details', userId]

/** What only the member sees of themselves. */
export const usePersonalDetails = (userId: string) =>
  useQuery({
    queryKey: keyOf(userId),
    queryFn: async () => {
      const { data } = await supabase
        .from('accounts')
        .select('gender, date_of_birth')
        .eq('id', userId)
        .single()
        .throwOnError()
      return { gender: data.gender ?? '', dateOfBirth: data.date_of_birth ?? '' }
    },
  })

/** An empty gender or date of birth leaves what is stored. */
export async function saveProfileForm(me: User, form: ProfileForm) {
  // Undefined fields are left out of the JSON sent, so an empty gender or date changes nothing,
  // whereas an empty phone number is written as '' and clears the stored one.
  await changedRow(
    supabase
      .from('users')
      .update({
        full_name: form.fullName.trim(),
        phone_number: normalizePhoneNumber(form.phoneNumber) ?? '',
        gender: form.gender.trim() || undefined,
        date_of_birth: form.dateOfBirth || undefined,
      })
      .eq('id', me.id)
      .select('id'),
  )
  // A changed number has to be proven anew, and is written as the backend writes numbers.
  await Promise.all([refreshProofs(), queryClient.invalidateQueries({ queryKey: keyOf(me.id) })])
}
