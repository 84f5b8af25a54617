/*
 * Checks the draft's way through the wizard: taken from a post, checked step by step, turned into
 * stored columns and read back.
 */
import { type AdDraft, creativeOf, draftOf, fieldsOf, newDraft, wrongIn } from './adDraft'

// The title is the trimmed first line. When that is empty, as in the second row, the start of the
// whole text serves, and without text the fixed words do.
test.each([
  [' Rings \nby hand', 'Rings'],
  ['\n Late start', 'Late start'],
  ['', 'Boost post'],
  [null, 'Boost post'],
])('a post that says %j is advertised as "%s"', (text, title) => {
  expect(creativeOf('post', text, null)).toEqual({ title, description: text ?? '', imageUrl: '' })
})

/**
 * Passes all four steps; newDraft adds the budgets and a schedule that ends in a week.
 */
const whole = {
  ...newDraft(),
  title: 'Rings',
  description: 'By hand',
  imageUrl: 'https://a.example/b.png',
  ctaPhone: '+351 900 000 000',
  locations: 'Lisbon',
  methodId: 'bank',
  proof: 'proof.jpg',
  reference: 'TX',
}

// Each row spoils the complete draft and names the title of the first check that fails. Dates are
// compared as ISO texts, so a start in 2099 comes after the end. A reference of one space passes,
// since only an empty one is missing.
test.each<[number, Partial<AdDraft>, string | undefined]>([
  [1, {}, undefined],
  [1, { description: '' }, 'Add creative'],
  [1, { imageUrl: '' }, 'Add media'],
  [1, { imageUrl: 'a picture' }, 'Invalid URL'],
  [1, { ctaPhone: '' }, 'Error'],
  [1, { ctaType: 'website', ctaUrl: 'rings.example' }, undefined],
  [1, { ctaType: 'website', ctaUrl: 'my shop' }, 'Invalid URL'],
  [2, { locations: '' }, 'Targeting needed'],
  [2, { locations: '', interests: 'rings' }, undefined],
  [3, { dailyBudget: '-5' }, 'Budget required'],
  [3, { totalBudget: 'much' }, 'Budget required'],
  [3, { endDate: '' }, 'Schedule required'],
  [3, { startDate: '2020-01-01T10:00:00.000Z', endDate: '2020-01-02T10:00:00.000Z' }, 'Schedule'],
  [3, { startDate: '2099-01-01T10:00:00.000Z' }, 'Schedule'],
  [4, { methodId: null }, 'Payment method'],
  [4, { proof: '' }, 'Payment proof'],
  [4, { reference: '' }, 'Payment reference'],
  [4, { reference: ' ' }, undefined],
])('step %i with %j lacks %s', (step, changes, title) => {
  expect(wrongIn(step, { ...whole, ...changes }, false)?.[0]).toBe(title)
})

test('a post without a picture is refused before anybody pays', () => {
  expect(wrongIn(1, { ...whole, imageUrl: '' }, true)).toEqual([
    'Add media',
    expect.stringContaining('this has none'),
  ])
})

test('an ad is read back as it was written, and keeps the prices that admins gave it', () => {
  // Ages "0" and "" both fall back, to 18 and 65, which are the ages in the complete draft, so
  // reading back can equal it.
  const fields = fieldsOf({ ...whole, ageMin: '0', ageMax: '' }, { bidding: { cpm: 3 } })
  expect(fields.targeting).toMatchObject({ ageMin: 18, ageMax: 65, bidding: { cpm: 3 } })
  expect(draftOf(fields as Parameters<typeof draftOf>[0], 'TX')).toEqual(whole)
})
