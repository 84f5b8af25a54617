/*
 * Checks how typed numbers are read, such as "21" giving 21 hours but 20 people.
 */
import { hoursIn, peopleIn } from './dateDraft'

test.each([
  ['1.5', 1, 2],
  ['', 2, 2],
  ['0', 2, 2],
  ['-3', 2, 2],
  ['15 of us', 15, 15],
  ['21', 21, 20],
])('"%s" is %i hours or %i people', (text, hours, people) => {
  expect([hoursIn(text), peopleIn(text)]).toEqual([hours, people])
})
