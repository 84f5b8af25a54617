/*
 * Checks which ads may run, how house and member ads share the places, and how posts are ordered.
 * The first letter of an id tells its kind or author, so an expected order can be written as a
 * short string.
 */
import type { Advertisement, Post } from '#/state/records'
import { rankAds, rankPosts, runningIn, type Standing } from './adRanking'

/**
 * The defaults pass every condition of `runningIn`, so a test names only the field it is about.
 */
const ad = (id: string, more: Partial<Advertisement> = {}) =>
  ({
    id,
    active: true,
    status: 'approved',
    billingStatus: 'paid',
    placement: 'feed',
    impressions: 0,
    clicks: 0,
    ...more,
  }) as Advertisement

const numbered = (kind: string, count: number) =>
  Array.from({ length: count }, (_, index) => `${kind}${index}`)

const kindsOf = (ads: Advertisement[]) => ads.map(({ id }) => id[0]).join('')
const standing = (adId: string): Standing => ({ byStaff: adId.startsWith('s'), seen: 0 })

// The house's share is 40 percent, rounded up: 8 of 20 in the first row. In the third, 2 house ads
// lead, the single member ad follows, and the house fills the rest up to 5.
test.each([
  [12, 20, 20, 'ssssssssmmmmmmmmmmmm'],
  [1, 3, 10, 'smmm'],
  [5, 1, 5, 'ssmss'],
  [3, 3, 0, ''],
])('%i house ads and %i of members, %i wanted', (house, members, limit, expected) => {
  const ads = [...numbered('m', members), ...numbered('s', house)].map(id => ad(id))
  expect(kindsOf(rankAds(ads, standing, limit))).toBe(expected)
})

test('what was seen often or is clicked seldom comes later', () => {
  // Luck now adds 10 to each score: `liked` gets 50 + 25 + 10 = 85, `fresh` 60 and `seen` 50 - 30
  // + 10 = 30.
  const luck = jest.spyOn(Math, 'random').mockReturnValue(0.5)
  const ads = [ad('seen'), ad('fresh'), ad('liked', { impressions: 10, clicks: 5 })]
  const ranked = rankAds(ads, id => ({ byStaff: false, seen: id === 'seen' ? 2 : 0 }), 3)
  expect(ranked.map(({ id }) => id)).toEqual(['liked', 'fresh', 'seen'])
  luck.mockRestore()
})

test.each([
  [{}, true],
  [{ placement: 'all' }, true],
  [{ placement: 'reels' }, false],
  [{ active: false }, false],
  [{ status: 'paused' }, false],
  [{ billingStatus: 'unpaid' }, false],
  [{ endDate: '2020-01-01T00:00:00Z' }, false],
  [{ startDate: '2999-01-01T00:00:00Z' }, false],
  [{ startDate: '2020-01-01T00:00:00Z', endDate: '2999-01-01T00:00:00Z' }, true],
] as [Partial<Advertisement>, boolean][])('an ad with %j runs in the feed: %s', (fields, runs) => {
  expect(runningIn('feed', [ad('a', fields)])).toHaveLength(runs ? 1 : 0)
})

const post = (id: string, likeCount: number, commentCount = 0, day = 1) =>
  ({ id, userId: id[0], likeCount, commentCount, createdAt: `2026-01-0${day}T00:00:00Z` }) as Post

test('two posts of followed members go before each other post', () => {
  // All posts have equal engagement and time, so only the pattern shows. Once the third followed
  // post is used up, the others fill every place.
  const posts = [...numbered('o', 10), ...numbered('f', 3)].map(id => post(id, 0))
  const feed = rankPosts(posts, new Set(['f']), 50)
  expect(feed.map(({ id }) => id[0]).join('')).toBe('ffofooooooooo')
  expect(rankPosts(posts, new Set(['f']), 0)).toEqual([])
})

test('a comment weighs two likes, and of equals the newer comes first', () => {
  // `b` reaches 2 × 2 = 4 and ties with `c`, which is a day newer; `a` has 3.
  const posts = [post('a', 3), post('b', 0, 2), post('c', 4, 0, 2)]
  expect(rankPosts(posts, new Set(), 50).map(({ id }) => id)).toEqual(['c', 'b', 'a'])
})
