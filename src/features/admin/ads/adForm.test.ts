import { wrongInContent, wrongInCta } from '#/features/ads/adRules'
import { type AdForm, adFormOf, changesOf, newAdForm } from './adForm'

const good = { ...newAdForm, title: 'Ad', description: 'Text', imageUrl: 'https://a.example/b.png' }

test.each<[Partial<AdForm>, string | undefined]>([
  [{}, undefined],
  [{ title: '' }, 'Please fill in all required fields'],
  [{ imageUrl: 'ftp://a.example' }, 'Please enter a valid HTTP or HTTPS URL for the image/video'],
  [{ linkUrl: 'a.example' }, 'Please enter a valid HTTP or HTTPS URL for the link'],
  [{ linkUrl: '  ' }, undefined],
])('the content with %j: %s', (changes, text) => {
  expect(wrongInContent({ ...good, ...changes })?.[1]).toBe(text)
})

test.each<[Partial<AdForm>, string | undefined]>([
  [{}, 'Please provide a WhatsApp phone number.'],
  [{ ctaType: 'messenger' }, 'Please provide a Messenger page/user ID.'],
  [{ ctaType: 'website' }, 'Please provide a website URL.'],
  [{ ctaType: 'website', linkUrl: 'https://a.example' }, undefined],
  [{ ctaType: 'website', ctaUrl: 'javascript:1' }, 'Please enter a valid website URL for the CTA.'],
])('where it leads with %j: %s', (changes, text) => {
  expect(wrongInCta({ ...good, ...changes })?.[1]).toBe(text)
})

test('prices of 0 become the usual ones, an emptied budget is left out, and the audience stays', () => {
  const changes = changesOf({ ...good, bidCpm: '0', bidCpc: '0.2', bidNiche: ' rings ' }, { gender: 'any' })
  expect(changes).not.toHaveProperty('dailyBudget')
  expect(changes).not.toHaveProperty('bidCpm')
  expect(changes.targeting).toEqual({
    gender: 'any',
    bidding: { cpm: 0.5, cpc: 0.2, cpe: 0.1, maxMultiplier: 2, niche: 'rings' },
  })
  expect(adFormOf(changes as Parameters<typeof adFormOf>[0])).toMatchObject({
    bidCpc: '0.2',
    bidNiche: 'rings',
  })
})

test('an ad whose owner left out "https://" can be saved as it is', () => {
  const ad = { ...good, ctaType: 'website', ctaUrl: 'rings.example' } as unknown as Parameters<
    typeof adFormOf
  >[0]
  expect(wrongInCta(adFormOf(ad))).toBeUndefined()
})
