import { useIsFocused } from 'expo-router'
import { useEffect } from 'react'
import { openChannel } from '#/lib/liveChannel'
import { newId } from '#/lib/newId'
import { useApp } from '#/state/store'
import { idsToWatch, MOST_WATCHED } from './watchPresence'

const REFRESH_MS = 30_000

/**
 * Keeps the presence of these members current in `userStatuses` while the screen is in front. Changes arrive at once;
 * who has fallen silent is found by asking again.
 */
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
    const closeChannel = listenToStrangers(ids.split(','), refresh)
    return () => {
      clearInterval(timer)
      void closeChannel?.()
    }
  }, [isFocused, ids])
}

/** Changes of the others are heard all the time, see `watchPresence`. */
function listenToStrangers(memberIds: string[], refresh: () => void) {
  const state = useApp.getState()
  const me = state.currentUser?.id
  const watched = idsToWatch(me, state)
  const strangers = memberIds.filter(id => id !== me && !watched.includes(id)).slice(0, MOST_WATCHED)
  if (!strangers.length) return
  // The same screen can be open twice, and a channel's name belongs to one listener.
  return openChannel(
    `user_status:${newId()}`,
    [{ table: 'presence_changes', event: '*', filter: `user_id=in.(${strangers})`, hear: refresh }],
    { ready: refresh },
  )
}
