import { router, useLocalSearchParams } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { alert } from '#/lib/dialogs'
import { useApp } from '#/state/store'

const families = {
  post: {
    parameter: 'postId',
    isHeld: (id: string) => useApp.getState().posts.some(post => post.id === id),
    read: (id: string) => useApp.getState().receivePostChange({ item_id: id, visible: true }),
  },
  reel: {
    parameter: 'reelId',
    isHeld: (id: string) => useApp.getState().reels.some(reel => reel.id === id),
    read: (id: string) => useApp.getState().receiveReelChange({ item_id: id, visible: true }),
  },
}

/** On a tab: shows the post or reel that the address names, as soon as the tab has anything to show. */
export function useLinkedItem(kind: 'post' | 'reel', isReady: boolean, show: (id: string) => void) {
  const { parameter, isHeld, read } = families[kind]
  const id = useLocalSearchParams<Record<string, string>>()[parameter]?.trim()
  const showHeld = useEffectEvent(show)

  useEffect(() => {
    if (!isReady || !id) return
    let isWanted = true
    const open = async () => {
      // Older ones are not held until somebody asks for them.
      if (!isHeld(id)) await read(id)
      if (!isWanted) return
      // The same link may lead here again.
      router.setParams({ [parameter]: undefined })
      if (isHeld(id)) showHeld(id)
      else alert('Content unavailable', `This ${kind} may have been removed or is no longer available.`)
    }
    void open()
    return () => {
      isWanted = false
    }
  }, [isReady, id, kind, parameter, isHeld, read])
}
