import { useEffect, useRef, useState } from 'react'
import type { Advertisement, Reel } from '#/state/records'
import { overlayAd } from './pages'

/** An ad that came up over a reel. */
export interface ReelAdOverlay {
  reelId: string
  ad: Advertisement
  /** From then on it can be skipped after a while, also if the member looks at other reels meanwhile. */
  openedAt: number
  /** On its way out of sight. */
  isLeaving?: boolean
}

export const SKIP_AFTER_MS = 15_000
const STAY_MS = 20_000
export const SLIDE_MS = 300

const leaving = (overlay: ReelAdOverlay | null) => overlay && { ...overlay, isLeaving: true }

/** Which ads stand over which reels: at most one video and one banner or card. */
export function useOverlayAds(reels: Reel[], currentReelId: string | null, ads: Advertisement[]) {
  const [videoAd, setVideoAd] = useState<ReelAdOverlay | null>(null)
  const [cardAd, setCardAd] = useState<ReelAdOverlay | null>(null)
  // An ad comes once a visit: skipped, it doesn't return to the reel that the member is still watching.
  const visited = useRef<string | null>(null)

  useEffect(() => {
    if (visited.current !== currentReelId) visited.current = null
    const index = reels.findIndex(({ id }) => id === currentReelId)
    if (!currentReelId || index < 0) return

    const ad = overlayAd(index, reels.length, ads)
    if (!ad) {
      setCardAd(overlay => (overlay?.reelId === currentReelId ? leaving(overlay) : overlay))
      return
    }
    if (visited.current) return
    visited.current = currentReelId
    const open = (overlay: ReelAdOverlay | null) =>
      overlay?.reelId === currentReelId ? overlay : { reelId: currentReelId, ad, openedAt: Date.now() }
    if (ad.type === 'video') setVideoAd(open)
    if (ad.type === 'banner' || ad.type === 'card') setCardAd(open)
  }, [reels, currentReelId, ads])

  useEffect(() => {
    if (!cardAd) return
    const timer = cardAd.isLeaving
      ? setTimeout(setCardAd, SLIDE_MS, null)
      : setTimeout(setCardAd, cardAd.openedAt + STAY_MS - Date.now(), leaving)
    return () => clearTimeout(timer)
  }, [cardAd])

  return {
    videoAd,
    cardAd,
    closeVideo: () => setVideoAd(null),
    dismissCard: () => setCardAd(leaving),
  }
}
