/**
 * Turns raw platform counts into display strings, as percentages or averages per user.
 */
export interface PlatformCounts {
  users: number
  verified_users: number
  relationships: number
  verified_relationships: number
  posts: number
  reels: number
  messages: number
}

/** How the counts relate to the number of members. */
export function ratesOf({ users, verified_users, relationships, posts, reels }: PlatformCounts) {
  // 6 relationships among 4 users give 150%, so there is no cap at 100. Zero users give 0% instead
  // of a division by zero.
  const percent = (count: number) => `${users ? Math.round((count / users) * 100) : 0}%`
  const average = (count: number) => (users ? (count / users).toFixed(2) : '0')
  return {
    verification: percent(verified_users),
    relationship: percent(relationships),
    posts: average(posts),
    reels: average(reels),
  }
}
