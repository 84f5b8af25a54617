import type { Row } from '#/lib/database.types'
import { openChannel } from '#/lib/liveChannel'
import { type AppState, useApp } from '#/state/store'

/** As many as one filter takes. The presence of others is read when a screen shows them. */
export const MOST_WATCHED = 100

/** Follows who comes and goes among those the member writes with and follows. Returns a function that ends it. */
export function watchPresence(me: string) {
  let watched = ''
  let close: (() => Promise<void>) | undefined
  let turn = Promise.resolve()

  const open = async () => {
    await close?.()
    close = undefined
    if (!watched) return
    const ids = watched.split(',')
    const { getUserStatus } = useApp.getState()
    close = openChannel(
      'user_status_updates',
      [
        {
          table: 'presence_changes',
          event: '*',
          filter: `user_id=in.(${watched})`,
          hear: change => void getUserStatus((change.new as Row<'presence_changes'>).user_id),
        },
      ],
      { ready: () => void Promise.all(ids.map(getUserStatus)) },
    )
  }

  const watch = (ids: string) => {
    if (ids === watched) return turn
    watched = ids
    turn = turn.then(open)
    return turn
  }

  void watch(idsToWatch(me, useApp.getState()).join())
  const unsubscribe = useApp.subscribe((state, before) => {
    if (state.conversations !== before.conversations || state.follows !== before.follows)
      void watch(idsToWatch(me, state).join())
  })
  return () => {
    unsubscribe()
    return watch('')
  }
}

export function idsToWatch(me: string | undefined, { conversations, follows }: AppState) {
  const ids = new Set([
    ...conversations.flatMap(({ participants }) => participants),
    ...follows.map(({ followingId }) => followingId),
  ])
  if (me) ids.delete(me)
  return [...ids].slice(0, MOST_WATCHED).sort()
}
