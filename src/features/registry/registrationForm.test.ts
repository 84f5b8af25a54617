/*
 * Checks the date of birth helpers: which typing is accepted, what becomes of a half typed year,
 * and what the calendar and the review make of the three fields.
 */
import {
  type BirthField,
  birthInReview,
  birthInWords,
  calendarStart,
  chosenBirth,
  emptyForm,
  finishedBirth,
  typedBirth,
} from './registrationForm'

const formWith = (day: string, month: string, year: string) => ({
  ...emptyForm,
  partnerDateOfBirthDay: day,
  partnerDateOfBirthMonth: month,
  partnerDateOfBirthYear: year,
})

test.each([
  ['Day', '31', '31'],
  ['Day', '32', undefined],
  ['Day', '0', undefined],
  ['Day', 'x7', '7'],
  ['Day', '', ''],
  ['Month', '13', undefined],
  // Digit by digit, as people type it.
  ['Year', '1', '1'],
  ['Year', '19', '19'],
  ['Year', '1990', '1990'],
  ['Year', '3', undefined],
  ['Year', '18', undefined],
  ['Year', '2999', undefined],
])('typing into %s gives "%s" -> %s', (name, text, expected) => {
  // "Year" completes the key to partnerDateOfBirthYear. The cast is needed because TypeScript sees
  // a plain string here.
  const field = `partnerDateOfBirth${name}` as BirthField
  // An expected undefined stands for an empty change, which leaves the field as it was. An empty
  // string differs: it is a real change that clears the field.
  expect(typedBirth(field, text)).toEqual(expected === undefined ? {} : { [field]: expected })
})

test('a year left half typed is dropped, a whole one stays', () => {
  expect(finishedBirth(formWith('', '', '19'))).toEqual({ partnerDateOfBirthYear: '' })
  expect(finishedBirth(formWith('', '', '1990'))).toEqual({})
})

// For 31 February 1990 the calendar falls back to the 28th, the last day of that month. The review
// repeats what was typed, and the words stay empty because 28 is not 31.
test.each([
  ['', '', '', '2000-01-01', null, ''],
  ['', '7', '1990', '1990-07-01', 'Partial date provided', ''],
  ['5', '7', '1990', '1990-07-05', '5/7/1990', 'July 5, 1990'],
  ['31', '2', '1990', '1990-02-28', '31/2/1990', ''],
  ['5', '7', '19', '2000-01-01', '5/7/19', ''],
])('day "%s", month "%s", year "%s": the calendar opens on %s, the review says %s %s', (...row) => {
  const [day, month, year, start, review, words] = row
  expect(calendarStart(formWith(day, month, year))).toBe(start)
  expect(birthInReview(formWith(day, month, year))).toBe(review)
  expect(birthInWords(formWith(day, month, year))).toBe(words)
})

test('a day chosen in the calendar fills all three fields', () => {
  // Comparing whole forms also shows that no other entry is touched. The leading zeros of the date
  // are kept.
  expect({ ...emptyForm, ...chosenBirth('1990-07-05') }).toEqual(formWith('05', '07', '1990'))
})
