import { useIsFocused } from 'expo-router'
import { useEffect, useState } from 'react'
import { AppState } from 'react-native'
import type { AdPlacement, Advertisement } from '#/state/records'
import { useApp } from '#/state/store'

const REFRESH_MS = 30_000

/** Counts each ad of one list the first time it is shown. */
function countedOnce() {
  const counted = new Set<string>()
  return (adId: string) => {
    if (counted.has(adId)) return
    counted.add(adId)
    void useApp.getState().recordAdImpression(adId)
  }
}

/**
 * The best ads for a placement, chosen anew while somebody looks: out of sight, nothing is asked and nothing counts
 * as seen. Each card that draws an ad calls `countImpression` from an effect.
 */
export function useSmartAds(placement: AdPlacement, limit: number) {
  const isFocused = useIsFocused()
  const memberId = useApp(state => state.currentUser?.id)
  const advertisements = useApp(state => state.advertisements)
  const [list, setList] = useState(() => ({ ads: [] as Advertisement[], countImpression: countedOnce() }))

  // biome-ignore lint/correctness/useExhaustiveDependencies: other ads are a reason to choose again
  useEffect(() => {
    if (!memberId || !isFocused) return
    let isCurrent = true
    const choose = async () => {
      const ads = await useApp.getState().getSmartAds(placement, [], limit)
      // Nothing before and nothing now: nobody need draw again.
      if (isCurrent) {
        setList(before =>
          before.ads.length || ads.length ? { ads, countImpression: countedOnce() } : before,
        )
      }
    }
    void choose()
    const timer = setInterval(() => {
      // A browser's timers go on behind other tabs.
      if (AppState.currentState !== 'background') void choose()
    }, REFRESH_MS)
    return () => {
      isCurrent = false
      clearInterval(timer)
    }
  }, [memberId, advertisements, isFocused, placement, limit])

  return list
}
