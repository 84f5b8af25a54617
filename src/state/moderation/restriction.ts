import { attempt } from '#/lib/attempt'
import { supabase } from '#/lib/supabase'
import type { Slice } from '#/state/slice'

/** What staff can restrict a member from. */
export type Feature = keyof typeof FEATURES

const FEATURES = {
  posts: 'creating posts',
  comments: 'commenting',
  messages: 'sending messages',
  reels: 'creating reels',
  reel_comments: 'commenting on reels',
}

/** What the restriction message tells, and what an appeal against it names. */
export interface Restriction {
  reason: string
  /** `unconfirmed` is no verdict: the member has yet to open the mailed link. */
  restrictionType: 'full_ban' | 'feature_restriction' | 'unconfirmed'
  /** Both absent for a ban of the account. */
  restrictedFeature?: string
  restrictionId?: string
}

const held = {
  banModalVisible: false,
  /** The last restriction met. */
  banModalData: null as Restriction | null,
}

interface Actions {
  setBanModalVisible(visible: boolean): void
  /** Asked before a write. When the answer is true, the restriction message is open and the write must not happen. */
  isRestrictedFrom(feature: Feature | 'all'): Promise<boolean>
}

export type RestrictionSlice = typeof held & Actions

export const restrictionSlice: Slice<RestrictionSlice> = (set, get) => ({
  ...held,

  setBanModalVisible: banModalVisible => set({ banModalVisible }),

  async isRestrictedFrom(feature) {
    const memberId = get().currentUser?.id
    if (!memberId) return false
    // The backend refuses the write anyway; a failed check must not stop members who may.
    const restriction = await attempt('Check restriction error:', null, () =>
      findRestriction(memberId, feature),
    )
    if (!restriction) return false
    if (get().currentUser?.id === memberId) set({ banModalVisible: true, banModalData: restriction })
    return true
  },
})

async function findRestriction(userId: string, feature: Feature | 'all'): Promise<Restriction | null> {
  // Mostly asked when something failed. Without a connection, repeating this would only delay what the member reads.
  const [{ data: account }, { data: profile }, { data: restrictions }] = await Promise.all([
    supabase.from('accounts').select('banned_at, ban_reason').eq('id', userId).maybeSingle().retry(false),
    supabase.from('profiles').select('is_verified').eq('id', userId).maybeSingle().retry(false),
    supabase
      .from('user_restrictions')
      .select('id, restricted_feature, reason')
      .eq('user_id', userId)
      .eq('is_active', true)
      .in('restricted_feature', [feature, 'all'])
      .or(`expires_at.is.null,expires_at.gt.${new Date().toISOString()}`)
      // "all" sorts before every feature, and weighs more.
      .order('restricted_feature')
      .limit(1)
      .retry(false),
  ])
  if (account?.banned_at) {
    return { reason: account.ban_reason || SUSPENDED, restrictionType: 'full_ban' }
  }
  if (profile?.is_verified === false) return { reason: UNCONFIRMED, restrictionType: 'unconfirmed' }
  const found = restrictions?.[0]
  if (!found) return null
  const isBan = found.restricted_feature === 'all' || feature === 'all'
  return {
    reason: found.reason || (isBan ? SUSPENDED : restrictedFrom(feature)),
    restrictionType: isBan ? 'full_ban' : 'feature_restriction',
    restrictedFeature: found.restricted_feature,
    restrictionId: found.id,
  }
}

const UNCONFIRMED =
  'Others can see and hear from you as soon as you have opened the link that we mailed to you.'
const APPEAL =
  'due to a violation of our community guidelines. If you believe this is an error, you may submit an appeal.'
const SUSPENDED = `Your account has been suspended ${APPEAL}`
const restrictedFrom = (feature: Feature) =>
  `You are currently restricted from ${FEATURES[feature]} ${APPEAL}`
