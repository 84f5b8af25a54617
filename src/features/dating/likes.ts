import type { Row } from '#/lib/database.types'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'
import { readMatchesAnew } from './matches'

/** `isMatch` only where this very like made the match. Both members are then greeted, whichever screen it was. */
export async function likeUser(member: string, isSuperLike = false) {
  const { data } = await supabase
    .rpc('like_dating_profile', { member, super_like: isSuperLike })
    .throwOnError()
  const answer = data as unknown as { isMatch: boolean; like: Row<'dating_likes'> }
  // The greeting comes with the notice, which need not wait for the live changes.
  if (answer.isMatch) {
    void useApp.getState().loadNewNotifications()
    void readMatchesAnew()
  }
  return answer
}
