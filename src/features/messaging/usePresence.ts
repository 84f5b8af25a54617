import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { useApp } from '#/state/store'

const REFRESH_MS = 30_000

/** Keeps the presence of these members current in `userStatuses` while the screen is in front. */
export function usePresence(memberIds: string[]) {
  const isFocused = useIsFocused()
  const ids = memberIds.join()

  useEffect(() => {
    if (!isFocused || !ids) return
    const refresh = () => {
      for (const id of ids.split(',')) void useApp.getState().getUserStatus(id)
    }
    refresh()
    const timer = setInterval(refresh, REFRESH_MS)
    return () => clearInterval(timer)
  }, [isFocused, ids])
}
