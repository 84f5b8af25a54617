import { useApp } from '#/state/store'
import { useFirstLoad } from '#/state/useFirstLoad'

/** The member's current relationship. After a reload it comes a moment later, so "none" is only said once looked for. */
export function useOwnRelationship() {
  const me = useApp(state => state.currentUser)
  const relationship = useApp(state => state.getCurrentUserRelationship())
  const isOnItsWay = useFirstLoad('loadRelationships')
  return { me, relationship, isLoading: !relationship && isOnItsWay }
}
