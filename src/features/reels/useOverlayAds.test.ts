/*
 * Runs the hook under fake timers and moves the member between reels by rendering with another
 * current id. Among three reels only the one at index 1 gets an overlay, so b is where ads come
 * up. The fake clock moves Date.now along with the timers, and the hook needs both to agree on how
 * long a card may stay.
 */
import { act, renderHook } from '@testing-library/react-native'
import type { Advertisement, Reel } from '#/state/records'
import { useOverlayAds } from './useOverlayAds'

const reels = ['a', 'b', 'c'].map(id => ({ id }) as Reel)
const ad = (type: string) => [{ id: type, type } as Advertisement]

interface Watching {
  current: string
  ads: Advertisement[]
}

const watch = (ads: Advertisement[]) =>
  renderHook(({ current, ads }: Watching) => useOverlayAds(reels, current, ads), {
    initialProps: { current: 'a', ads },
  })

beforeEach(() => jest.useFakeTimers())
afterEach(() => jest.useRealTimers())

test('a card comes over its reel, stays while others are watched, and leaves after 20 seconds', () => {
  const card = ad('card')
  const { result, rerender } = watch(card)
  expect(result.current.cardAd).toBeNull()
  rerender({ current: 'b', ads: card })
  const opened = result.current.cardAd
  expect(opened).toMatchObject({ reelId: 'b', ad: { id: 'card' } })

  act(() => jest.advanceTimersByTime(10_000))
  rerender({ current: 'c', ads: card })
  rerender({ current: 'b', ads: card })
  // The same object means that openedAt was kept, so visits to other reels don't begin the 20
  // seconds anew.
  expect(result.current.cardAd).toBe(opened)
  // This makes 19,999 ms in all; the next one starts the way out, which takes another 300.
  act(() => jest.advanceTimersByTime(9_999))
  expect(result.current.cardAd).toBe(opened)
  act(() => jest.advanceTimersByTime(1))
  expect(result.current.cardAd?.isLeaving).toBe(true)
  act(() => jest.advanceTimersByTime(300))
  expect(result.current.cardAd).toBeNull()
})

test('a video that was skipped comes back only with the next visit', () => {
  const { result, rerender } = watch(ad('video'))
  rerender({ current: 'b', ads: ad('video') })
  expect(result.current.videoAd?.reelId).toBe('b')
  act(() => result.current.closeVideo())
  // The fresh array makes the effect run again on the same reel, where only the remembered visit
  // keeps the ad from reopening.
  rerender({ current: 'b', ads: ad('video') })
  expect(result.current.videoAd).toBeNull()
  rerender({ current: 'c', ads: ad('video') })
  rerender({ current: 'b', ads: ad('video') })
  expect(result.current.videoAd?.reelId).toBe('b')
})

test('a card leaves when its reel has no place for ads any more', () => {
  const { result, rerender } = watch(ad('banner'))
  rerender({ current: 'b', ads: ad('banner') })
  // Without ads the reel's slot finds nothing, and the card is sent out before its time.
  rerender({ current: 'b', ads: [] })
  expect(result.current.cardAd?.isLeaving).toBe(true)
})
