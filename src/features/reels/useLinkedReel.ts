import { router, useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { alert } from '#/lib/dialogs'
import type { Reel } from '#/state/records'
import { useApp } from '#/state/store'

const isHeld = (reelId: string) => useApp.getState().reels.some(({ id }) => id === reelId)

/** Shows the reel that the address names, once there are reels at all. */
export function useLinkedReel(reels: Reel[], show: (reelId: string) => void) {
  const reelId = useLocalSearchParams<{ reelId?: string }>().reelId?.trim()
  const isWaiting = Boolean(reelId) && reels.length > 0
  const showHeld = useEffectEvent(show)

  useEffect(() => {
    if (!isWaiting || !reelId) return
    let isWanted = true
    const open = async () => {
      // Older ones are not held until somebody asks for them.
      if (!isHeld(reelId)) {
        await useApp.getState().receiveReelChange({ item_id: reelId, visible: true })
      }
      if (!isWanted) return
      // The same link may lead here again.
      router.setParams({ reelId: undefined })
      if (isHeld(reelId)) showHeld(reelId)
      else alert('Content unavailable', 'This reel may have been removed or is no longer available.')
    }
    void open()
    return () => {
      isWanted = false
    }
  }, [isWaiting, reelId])
}
