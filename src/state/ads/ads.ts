/*
 * Holds the advertisements of the store and carries what members do with them to Supabase.
 * `loadAds` fills the list, `getActiveAds` picks from it what may run in a placement, and
 * `getSmartAds` ranks that pick by what the database knows about the member. Changes pass
 * `mayChange` and `toColumns`, which decide who may write which fields, and the list follows only
 * after the database has answered. The current user and the follows are read from the shared store
 * at the time of each call.
 */
import { attempt } from '#/lib/attempt'
import { changedRow } from '#/lib/changedRow'
import type { Row } from '#/lib/database.types'
import { isDuplicate } from '#/lib/isDuplicate'
import { supabase } from '#/lib/supabase'
import { type AdPlacement, type Advertisement, type Post, toAdvertisement } from '#/state/records'
import { isSignedInNow, type Slice } from '#/state/slice'
import { rankAds, rankPosts, runningIn } from './adRanking'

export type AdEngagement = 'like' | 'comment' | 'share'

const held = {
  /** Running advertisements, newest first, and those that the member just created. */
  advertisements: [] as Advertisement[],
}

interface Actions {
  loadAds(): Promise<void>
  /** With an id that the device made, a repeated call completes the ad that the first one left. */
  createAdvertisement(ad: Partial<Advertisement>): Promise<Advertisement | null>
  /** The ad as it is then; null when nothing was changed. `seen` is the `updatedAt` that the change is about. */
  updateAdvertisement(
    adId: string,
    changes: Partial<Advertisement>,
    seen?: string,
  ): Promise<Advertisement | null>
  /** Whether it is gone. */
  deleteAdvertisement(adId: string): Promise<boolean>
  recordAdImpression(adId: string): Promise<void>
  recordAdClick(adId: string): Promise<void>
  recordAdEngagement(
    adId: string,
    type: AdEngagement,
    relatedPostId?: string | null,
    relatedReelId?: string | null,
  ): Promise<void>
  getActiveAds(placement: AdPlacement): Advertisement[]
  getSmartAds(placement: AdPlacement, excludeIds?: string[], limit?: number): Promise<Advertisement[]>
  getPersonalizedFeed(posts: Post[], limit?: number): Post[]
}

export type AdsSlice = typeof held & Actions

type Field = keyof Advertisement

/**
 * What an owner may change later. A field that is in none of these lists never reaches the
 * database through `toColumns`.
 */
const CONTENT: Field[] = [
  ...(['title', 'description', 'imageUrl', 'linkUrl', 'type', 'placement', 'targeting'] as const),
  ...(['ctaType', 'ctaPhone', 'ctaMessage', 'ctaMessengerId', 'ctaUrl'] as const),
  ...(['dailyBudget', 'totalBudget', 'startDate', 'endDate'] as const),
]
/**
 * `updateAdvertisement` takes these from admins alone. Sent by an owner, they are dropped without
 * an error, and the other fields are still saved.
 */
const ADMINS_ONLY: Field[] = [
  ...(['active', 'rejectionReason', 'billingStatus', 'billingProvider', 'billingTxnId', 'spend'] as const),
  ...(['sponsorName', 'sponsorVerified'] as const),
]
/**
 * Written at creation only: no update includes them, so an ad goes on promoting the same post or
 * reel.
 */
const PROMOTED: Field[] = ['promotedPostId', 'promotedReelId']
/**
 * An owner can pause an ad or hand it in again, but can't set it to `approved`.
 */
const OWNERS_STATUSES = ['pending', 'paused', 'draft']

/** The given fields that are present, under their columns' names. Forms leave a date empty that is not set. */
function toColumns(ad: Partial<Advertisement>, fields: Field[]): Partial<Row<'advertisements'>> {
  // Only `undefined` counts as absent. A null is kept and clears its column.
  const present = fields.filter(field => ad[field] !== undefined)
  // `promotedPostId` becomes `promoted_post_id`. An empty `startDate` or `endDate` becomes null,
  // since an empty string is no date.
  return Object.fromEntries(
    present.map(field => [
      field.replace(/[A-Z]/g, capital => `_${capital.toLowerCase()}`),
      field.endsWith('Date') ? ad[field] || null : ad[field],
    ]),
  )
}

export const adsSlice: Slice<AdsSlice> = (set, get) => {
  const isAdmin = () => ['admin', 'super_admin'].includes(get().currentUser?.role ?? '')

  // Owner and creator may both change an ad, since an ad can be created for somebody else. The
  // database is asked only about ads that aren't held, such as one that no longer runs; a row that
  // isn't found means no.
  const mayChange = async (adId: string) => {
    const me = get().currentUser
    if (!me) return false
    if (isAdmin()) return true
    const ad = get().advertisements.find(({ id }) => id === adId)
    if (ad) return [ad.userId, ad.createdBy].includes(me.id)
    const { data } = await supabase
      .from('advertisements')
      .select('user_id, created_by')
      .eq('id', adId)
      .maybeSingle()
    return data !== null && [data.user_id, data.created_by].includes(me.id)
  }

  /** Stores what a member saw or did. A repeated engagement counts once and is no failure. */
  const record = (log: string, write: (userId: string) => PromiseLike<{ error: { code: string } | null }>) =>
    attempt(log, undefined, async () => {
      const me = get().currentUser
      if (!me) return
      const { error } = await write(me.id)
      // A duplicate means that the same thing was stored before, so it passes as done.
      if (error && !isDuplicate(error)) throw error
    })

  // The copy of `held` is shallow, so its array is shared. Each `set` below puts a new array in
  // place and never changes the old one.
  return {
    ...held,

    loadAds: async () => {
      const me = get().currentUser
      if (!me) return
      const { data } = await supabase.rpc('running_ads')
      // The member may have signed out or changed during the request, and the answer belongs to
      // the one who asked. Without data the old list stays.
      if (!data || !isSignedInNow(get)(me.id)) return
      const newestFirst = data.sort((one, other) => Date.parse(other.created_at) - Date.parse(one.created_at))
      // Replaces the whole list: an ad that was just created stays only if `running_ads` returns
      // it too.
      set({ advertisements: newestFirst.map(toAdvertisement) })
    },

    createAdvertisement: ad =>
      attempt('Create advertisement error:', null, async () => {
        const me = get().currentUser
        if (!me) return null
        // `created_by` is always the member who is signed in, while `user_id` may name another
        // owner. Without an id the row leaves it out.
        const row = {
          ...(ad.id && { id: ad.id }),
          ...toColumns(ad, [...CONTENT, ...ADMINS_ONLY, ...PROMOTED]),
          status: ad.status || 'pending',
          user_id: ad.userId || me.id,
          created_by: me.id,
        }
        const { data, error } = await supabase.from('advertisements').insert(row).select().single()
        // The first call stored the row but its answer may have been lost. The repeated insert
        // then meets its own id, and the same values are written as an update, under the rules for
        // updates.
        if (error && ad.id && isDuplicate(error)) return get().updateAdvertisement(ad.id, ad)
        if (error) throw error
        const created = toAdvertisement(data)
        set(state => ({ advertisements: [created, ...state.advertisements] }))
        return created
      }),

    updateAdvertisement: (adId, changes, seen) =>
      attempt('Update advertisement error:', null, async () => {
        if (!(await mayChange(adId))) return null
        const row = toColumns(changes, isAdmin() ? [...CONTENT, ...ADMINS_ONLY] : CONTENT)
        // Status is in neither list because it depends on the value as well as on the role. A
        // status that an owner may not set is left out.
        if (changes.status && (isAdmin() || OWNERS_STATUSES.includes(changes.status)))
          row.status = changes.status
        // An owner who sends only `approved` ends here, before any request is made.
        if (Object.keys(row).length === 0) return null
        // The query is sent only when it is awaited, so a condition can still be added. With
        // `seen`, a row that was changed in the meantime no longer matches and is not overwritten.
        const update = supabase.from('advertisements').update(row).eq('id', adId)
        const changed = toAdvertisement(
          await changedRow((seen ? update.eq('updated_at', seen) : update).select()),
        )
        // Replaces an ad that is held but adds none: one outside the list is only returned.
        set(state => ({ advertisements: state.advertisements.map(ad => (ad.id === adId ? changed : ad)) }))
        return changed
      }),

    deleteAdvertisement: adId =>
      attempt('Delete advertisement error:', false, async () => {
        if (!(await mayChange(adId))) return false
        // `select` makes the delete return the row it removed, so that `changedRow` has something
        // to go by. The list is touched only afterwards.
        await changedRow(supabase.from('advertisements').delete().eq('id', adId).select('id'))
        set(state => ({ advertisements: state.advertisements.filter(ad => ad.id !== adId) }))
        return true
      }),

    // The counts of the held ad don't move with this or with a click; they are as fresh as the
    // last answer from the database.
    recordAdImpression: adId =>
      record('Record ad impression error:', userId =>
        supabase.from('advertisement_impressions').insert({ advertisement_id: adId, user_id: userId }),
      ),

    recordAdClick: adId =>
      record('Record ad click error:', userId =>
        supabase.from('advertisement_clicks').insert({ advertisement_id: adId, user_id: userId }),
      ),

    recordAdEngagement: (adId, type, relatedPostId, relatedReelId) =>
      record('Record ad engagement error:', userId =>
        supabase.from('ad_engagements').insert({
          advertisement_id: adId,
          user_id: userId,
          engagement_type: type,
          related_post_id: relatedPostId || null,
          related_reel_id: relatedReelId || null,
        }),
      ),

    // Dates are compared at each call, so an ad whose end passes drops out without being loaded
    // again.
    getActiveAds: placement => runningIn(placement, get().advertisements),

    getSmartAds: async (placement, excludeIds = [], limit = 10) => {
      const active = get().getActiveAds(placement)
      // What was seen is known per member, so without one the ads come in the order they are held,
      // and `excludeIds` plays no part.
      if (!get().currentUser) return active.slice(0, limit)
      const candidates = active.filter(ad => !excludeIds.includes(ad.id))
      // The second argument is the fallback: the same candidates, cut to the limit but not ranked.
      return attempt('Error getting smart ads:', candidates.slice(0, limit), async () => {
        if (candidates.length === 0) return []
        const { data, error } = await supabase.rpc('ad_standing', { of_ads: candidates.map(ad => ad.id) })
        if (error) throw error
        const standing = new Map(
          data.map(row => [row.advertisement_id, { byStaff: row.by_staff, seen: row.seen }]),
        )
        // An ad without a row is ranked as a member's ad that was never seen.
        return rankAds(candidates, adId => standing.get(adId) ?? { byStaff: false, seen: 0 }, limit)
      })
    },

    // With nobody signed in no follow matches, so the posts are ordered by engagement and age
    // alone.
    getPersonalizedFeed: (posts, limit = 50) => {
      const me = get().currentUser
      const followed = get().follows.filter(follow => follow.followerId === me?.id)
      return rankPosts(posts, new Set(followed.map(follow => follow.followingId)), limit)
    },
  }
}
