import type { AdPlacement, Advertisement, Post } from '#/state/records'

/** The ads that may show in a placement now, in the order given. */
export function runningIn(placement: AdPlacement, ads: Advertisement[]) {
  const now = Date.now()
  return ads.filter(
    ad =>
      ad.active &&
      ad.status === 'approved' &&
      ad.billingStatus === 'paid' &&
      (ad.placement === placement || ad.placement === 'all') &&
      (!ad.startDate || Date.parse(ad.startDate) <= now) &&
      (!ad.endDate || Date.parse(ad.endDate) >= now),
  )
}

/** Whether the house made an ad, and how often the member saw it in the last 24 hours. */
export interface Standing {
  byStaff: boolean
  seen: number
}

const STAFF_SHARE = 0.4

/** The house's best ads first, up to their share, then members' ads, then the rest of the house's. */
export function rankAds(ads: Advertisement[], standing: (adId: string) => Standing, limit: number) {
  const scored = ads.map(ad => {
    const { byStaff, seen } = standing(ad.id)
    const clickRate = ad.impressions > 0 ? ad.clicks / ad.impressions : 0
    const score = byStaff ? 100 - 25 * seen : 50 + 50 * clickRate - 15 * seen
    return { ad, byStaff, score: score + Math.random() * 20 }
  })
  const best = (byStaff: boolean) =>
    scored
      .filter(one => one.byStaff === byStaff)
      .sort((one, other) => other.score - one.score)
      .map(one => one.ad)

  const staffAds = best(true)
  const share = Math.ceil(STAFF_SHARE * limit)
  return [...staffAds.slice(0, share), ...best(false), ...staffAds.slice(share)].slice(0, Math.max(0, limit))
}

const engagementScore = (post: Post) => post.likeCount + 2 * post.commentCount

/** Two posts of followed members, one of others, and so on; each group by its engagement, then newest first. */
export function rankPosts(posts: Post[], followed: Set<string>, limit: number) {
  const ranked = [...posts].sort(
    (one, other) =>
      engagementScore(other) - engagementScore(one) ||
      Date.parse(other.createdAt) - Date.parse(one.createdAt),
  )
  const known = ranked.filter(post => followed.has(post.userId))
  const others = ranked.filter(post => !followed.has(post.userId))
  const feed: Post[] = []
  while (feed.length < limit && known.length + others.length > 0) {
    const next = feed.length % 3 === 2 ? (others.shift() ?? known.shift()) : (known.shift() ?? others.shift())
    if (next) feed.push(next)
  }
  return feed
}
