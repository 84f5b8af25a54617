/*
 * Pins down the plain functions behind the reels: which command a reel gets, when a tap loses its
 * effect, where ads fall, where the member stands after the list has changed, and how counts read.
 * Tables hold the inputs beside the expected results, and small builders cast bare objects to
 * records with just the fields that matter here. Nothing is rendered and no state is shared, so
 * the tests can run in any order.
 */
import { commentCount } from '#/state/comments/commentCount'
import type { Advertisement, Comment, Reel } from '#/state/records'
import { formatCount } from './formatCount'
import { overlayAd, type Page, pagesOf, placeIn } from './pages'
import { commandFor, isDoubleTap, type Playback, playbackIn } from './playback'

/**
 * The ordinary case, in which reel a plays. Each row below states only what differs from it.
 */
const watching: Playback = {
  current: 'a',
  isFocused: true,
  isBlocked: false,
  covered: null,
  tapped: null,
}

test.each<[string, Partial<Playback>, string]>([
  ['the current reel plays', {}, 'play'],
  ['another starts over later', { current: 'b' }, 'stop'],
  ['none plays beside an ad page', { current: null }, 'stop'],
  ['leaving stops it', { isFocused: false }, 'stop'],
  ['leaving stops it also after a tap', { isFocused: false, tapped: 'play' }, 'stop'],
  ['nothing starts by itself while something must be answered', { isBlocked: true }, 'stop'],
  ['but a tap starts it', { isBlocked: true, tapped: 'play' }, 'play'],
  ['a tap pauses it where it is', { tapped: 'pause' }, 'pause'],
  ['it waits under a video ad', { covered: 'a', tapped: 'play' }, 'pause'],
  ['an ad over another reel is no matter', { covered: 'b' }, 'play'],
])('%s', (_what, change, command) => {
  // The question is always about reel a, so a current or covered b makes a the one that isn't
  // meant.
  expect(commandFor('a', { ...watching, ...change })).toBe(command)
})

test('a pause lasts until the member comes to another reel or comes back', () => {
  const paused: Playback = { ...watching, tapped: 'pause' }
  const { tapped: _, ...situation } = watching
  // Identity matters here, not just equality: an unchanged situation must give back the same
  // object.
  expect(playbackIn(paused, situation)).toBe(paused)
  // One field changes at a time, and each alone must be enough to set tapped back to null.
  for (const change of [{ current: 'b' }, { isFocused: false }, { isBlocked: true }, { covered: 'a' }])
    expect(playbackIn(paused, { ...situation, ...change })).toEqual({ ...watching, ...change })
})

// The limit itself is outside: 300 ms after the first tap is already too late.
test.each([
  ['a', 250, true],
  ['a', 300, false],
  ['b', 250, false],
])('a second tap on %s after %d ms', (reelId, at, isDouble) => {
  expect(isDoubleTap({ reelId: 'a', at: 0 }, { reelId, at })).toBe(isDouble)
  expect(isDoubleTap(null, { reelId, at })).toBe(false)
})

/**
 * Ids count from zero, so the fifth reel is r4 and the tenth r9.
 */
const reels = (count: number) => Array.from({ length: count }, (_, id) => ({ id: `r${id}` }) as Reel)
const ads = (...types: string[]) => types.map((type, id) => ({ id: `${id}`, type }) as Advertisement)
/**
 * Maps the index of each reel that gets an overlay to the id of its ad; reels without one are left
 * out.
 */
const slots = (count: number, of: Advertisement[]) =>
  Object.fromEntries(
    reels(count).flatMap((_, index) => {
      const ad = overlayAd(index, count, of)
      return ad ? [[index, ad.id]] : []
    }),
  )
const fullPages = (count: number, of: Advertisement[]) =>
  Object.fromEntries(
    pagesOf(reels(count), of).flatMap(page => ('ad' in page ? [[page.key, page.ad.id]] : [])),
  )

// Six reels have an overlay on every third: index 2 gives slot 0, index 5 slot 1, and with a
// single ad both wrap round to ad 0. Eleven reels go by fives, hence 4 and 9. Without ads the
// remainder by zero is NaN, which finds nothing in the array.
test.each([
  [1, 3, {}, {}],
  [3, 3, { 1: '0' }, {}],
  [6, 1, { 2: '0', 5: '0' }, { 'ad after r4': '0' }],
  [10, 2, { 2: '0', 5: '1', 8: '0' }, { 'ad after r4': '0', 'ad after r9': '1' }],
  [11, 3, { 4: '0', 9: '1' }, { 'ad after r4': '0', 'ad after r9': '1' }],
  [10, 0, {}, {}],
])('ads among %d reels when there are %d', (count, adCount, overlays, pages) => {
  const cards = ads(...Array<string>(adCount).fill('card'))
  expect(slots(count, cards)).toEqual(overlays)
  expect(fullPages(count, cards)).toEqual(pages)
})

test('a video ad has no page, and no other takes its slot', () => {
  // Slot 0 falls to the video and stays empty; slot 1 still gets the banner, after r9, instead of
  // moving up.
  expect(fullPages(10, ads('video', 'banner'))).toEqual({ 'ad after r9': '1' })
})

test('the member stays on a reel while others come and go', () => {
  const pages = (...keys: string[]) => keys.map(key => ({ key }) as Page)
  const place = { key: 'b', index: 1 }
  expect(placeIn(place, pages('a', 'b', 'c'))).toBe(place)
  expect(placeIn(place, pages('new', 'a', 'b'))).toEqual({ key: 'b', index: 2 })
  // With b gone its index is kept, and c now stands there. In the next case index 1 is past the
  // end and is drawn back to 0.
  expect(placeIn(place, pages('a', 'c'))).toEqual({ key: 'c', index: 1 })
  expect(placeIn(place, pages('a'))).toEqual({ key: 'a', index: 0 })
  expect(placeIn(place, [])).toEqual({ key: null, index: 0 })
})

test.each([
  [999, '999'],
  [1000, '1.0K'],
  [12_340, '12.3K'],
  [999_999, '1000.0K'],
  [1_000_000, '1.0M'],
  [2_500_000, '2.5M'],
])('%d reads %s', (count, text) => expect(formatCount(count)).toBe(text))

test('replies count only while not every thread is held', () => {
  const threads = [{ replyCount: 2 }, { replyCount: 0 }] as Comment[]
  // Two threads and their two replies make up the recorded 4, and the 2 threads are what counts;
  // against a recorded 40, that number stands.
  expect(commentCount(threads, { commentCount: 4 })).toBe(2)
  expect(commentCount(threads, { commentCount: 40 })).toBe(40)
  expect(commentCount([], { commentCount: 4 })).toBe(4)
  expect(commentCount([], { commentCount: 0 })).toBe(0)
})
