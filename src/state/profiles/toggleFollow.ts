import { useApp } from '#/state/store'

/** Follows a member, or no longer. False when nothing came of it. */
export async function toggleFollow(userId: string): Promise<boolean> {
  const { followUser, unfollowUser, isFollowing, loadFollows } = useApp.getState()
  const wasFollowing = isFollowing(userId)
  await (wasFollowing ? unfollowUser(userId) : followUser(userId))
  // Another device may have done it already.
  if (isFollowing(userId) === wasFollowing) await loadFollows()
  return isFollowing(userId) !== wasFollowing
}
