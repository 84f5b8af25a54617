/*
 * Tests the way from a stored profile to the form's draft and back to columns: untouched, partly
 * cleared, and with numbers that aren't whole or aren't numbers.
 */
import type { OwnDatingProfile } from './datingProfiles'
import { draftOf, fieldsOf } from './profileDraft'

const stored = {
  age: 31,
  headline: 'Up every hill',
  location_city: 'Harare',
  prompts: [{ question: 'What makes you laugh?', answer: 'Goats' }],
  interests: ['No longer in the catalogue'],
} as OwnDatingProfile

test('an untouched form stores what was there', () => {
  // Only the columns that `stored` names are compared; the others come from the draft's defaults.
  expect(fieldsOf(draftOf(stored), stored)).toMatchObject(stored)
})

test('what a member clears is cleared, and a new city leaves the country of the old one', () => {
  const draft = { ...draftOf(stored), age: '', headline: ' ', prompts: [], location_city: 'Lusaka' }
  expect(fieldsOf(draft, stored)).toMatchObject({
    age: null,
    headline: null,
    prompts: null,
    location_city: 'Lusaka',
    location_country: null,
  })
})

test('numbers are read as far as they go', () => {
  const draft = { ...draftOf(null), age: '25.7', max_distance_km: 'far' }
  expect(fieldsOf(draft, null)).toMatchObject({ age: 25, max_distance_km: null, age_range_min: 18 })
})
