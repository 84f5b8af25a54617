/*
 * Checks the way from form to stored changes and back.
 */
import { wrongInCta } from '#/features/ads/adRules'
import { adFormOf, changesOf, newAdForm } from './adForm'

/**
 * Its budgets are empty and its prices are the starting ones.
 */
const good = { ...newAdForm, title: 'Ad', description: 'Text', imageUrl: 'https://a.example/b.png' }

test('prices of 0 become the usual ones, an emptied budget is left out, and the audience stays', () => {
  const changes = changesOf({ ...good, bidCpm: '0', bidCpc: '0.2', bidNiche: ' rings ' }, { gender: 'any' })
  expect(changes).not.toHaveProperty('dailyBudget')
  expect(changes).not.toHaveProperty('bidCpm')
  expect(changes.targeting).toEqual({
    gender: 'any',
    bidding: { cpm: 0.5, cpc: 0.2, cpe: 0.1, maxMultiplier: 2, niche: 'rings' },
  })
  // The changes are read back as if they were a stored ad, to show that price and niche survive
  // the round trip.
  expect(adFormOf(changes as Parameters<typeof adFormOf>[0])).toMatchObject({
    bidCpc: '0.2',
    bidNiche: 'rings',
  })
})

test('an ad whose owner left out "https://" can be saved as it is', () => {
  const ad = { ...good, ctaType: 'website', ctaUrl: 'rings.example' } as unknown as Parameters<
    typeof adFormOf
  >[0]
  // Passes because adFormOf has completed the address before the rule sees it.
  expect(wrongInCta(adFormOf(ad))).toBeUndefined()
})
