import type { Advertisement, Reel } from '#/state/records'

/** One reel, or an ad that has the screen to itself. */
export type Page = { key: string; reel: Reel } | { key: string; ad: Advertisement }

const ADS_EVERY = 5

/** After every fifth reel comes an ad, unless it is a video: those have a place of their own. */
export const pagesOf = (reels: Reel[], ads: Advertisement[]): Page[] =>
  reels.flatMap((reel, index): Page[] => {
    const page = { key: reel.id, reel }
    const slot = (index + 1) / ADS_EVERY - 1
    const ad = Number.isInteger(slot) ? ads[slot % ads.length] : undefined
    return ad && ad.type !== 'video' ? [page, { key: `ad after ${reel.id}`, ad }] : [page]
  })

/** The ad that comes up over a reel: the more reels there are, the rarer. */
export function overlayAd(index: number, reelCount: number, ads: Advertisement[]) {
  if (reelCount <= 3) return index === 1 ? ads[0] : undefined
  const slot = (index + 1) / (reelCount <= 10 ? 3 : 5) - 1
  return Number.isInteger(slot) ? ads[slot % ads.length] : undefined
}

export interface Place {
  key: string | null
  index: number
}

/** Stays on the member's page when others come or go around it; when it went itself, on the one in its place. */
export function placeIn(before: Place, pages: Page[]): Place {
  const found = pages.findIndex(({ key }) => key === before.key)
  const index = found >= 0 ? found : Math.max(0, Math.min(before.index, pages.length - 1))
  const key = pages[index]?.key ?? null
  return key === before.key && index === before.index ? before : { key, index }
}
