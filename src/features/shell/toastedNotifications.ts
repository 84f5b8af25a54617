import AsyncStorage from '@react-native-async-storage/async-storage'
import { attempt } from '#/lib/attempt'

const KEY = '@tethervow/toasted_notifications'
/** As many as a member can have unread and held at the start. */
const REMEMBERED = 50

/** Ids of the notifications that had their card on this device, so that starting again doesn't show it again. */
export async function recallToasted() {
  const stored = await attempt('Recall toasted notifications error:', null, () => AsyncStorage.getItem(KEY))
  const toasted = new Set<string>(stored ? JSON.parse(stored) : [])
  return {
    has: (id: string) => toasted.has(id),
    add: (id: string) => {
      toasted.add(id)
      const newest = JSON.stringify([...toasted].slice(-REMEMBERED))
      void attempt('Remember toasted notifications error:', undefined, () =>
        AsyncStorage.setItem(KEY, newest),
      )
    },
  }
}

export type Toasted = Awaited<ReturnType<typeof recallToasted>>
