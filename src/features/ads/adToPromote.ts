import { useQuery } from '@tanstack/react-query'
import { isVideo } from '#/lib/isVideo'
import { newId } from '#/lib/newId'
import { queryClient } from '#/lib/queryClient'
import { supabase } from '#/lib/supabase'
import { type Advertisement, toAdvertisement, type User } from '#/state/records'
import { useApp } from '#/state/store'
import { type AdDraft, creativeOf, draftOf, fieldsOf, newDraft } from './adDraft'
import type { PaymentMethod } from './payments'

/** What the wizard was opened for; an ad of its own when nothing is given. */
export interface Subject {
  adId?: string | undefined
  postId?: string | undefined
  reelId?: string | undefined
}

interface Start {
  draft: AdDraft
  /** The ad that is edited, as it is stored. */
  stored?: Advertisement
}

async function readStart({ adId, postId, reelId }: Subject): Promise<Start> {
  if (adId) {
    const { data } = await supabase
      .from('advertisements')
      .select('*, payments:payment_submissions(transaction_reference)')
      .eq('id', adId)
      .order('created_at', { referencedTable: 'payments', ascending: false })
      .limit(1, { referencedTable: 'payments' })
      .single()
      .throwOnError()
    const stored = toAdvertisement(data)
    return { stored, draft: draftOf(stored, data.payments[0]?.transaction_reference) }
  }
  if (postId) {
    const { data } = await supabase
      .from('posts')
      .select('id, content, media_urls, created_at')
      .eq('id', postId)
      .single()
      .throwOnError()
    return { draft: { ...newDraft(), ...creativeOf('post', data.content, data.media_urls?.[0]) } }
  }
  if (reelId) {
    const { data } = await supabase
      .from('reels')
      .select('id, caption, video_url, thumbnail_url, created_at')
      .eq('id', reelId)
      .single()
      .throwOnError()
    const media = data.video_url || data.thumbnail_url
    return { draft: { ...newDraft(), ...creativeOf('reel', data.caption, media) } }
  }
  return { draft: newDraft() }
}

/** Read once for each opening: what is typed builds on it. */
export function useStart(subject: Subject, opening: string) {
  const memberId = useApp(state => state.currentUser?.id)
  return useQuery({
    queryKey: ['ad to promote', opening, subject],
    queryFn: () => readStart(subject),
    enabled: memberId !== undefined,
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
}

/** The ids of a new ad and its payment are made once: submitting again completes the same two. */
export const newSubmission = () => ({ adId: newId(), paymentId: newId() })

function typeOf(draft: AdDraft, { postId, reelId }: Subject, stored: Advertisement | undefined) {
  if (reelId) return 'video'
  // Whoever made the ad may know better what an address holds.
  if (stored && !postId && stored.imageUrl === draft.imageUrl) return stored.type
  if (isVideo(draft.imageUrl)) return 'video'
  return stored?.type === 'banner' ? 'banner' : 'card'
}

interface Submission {
  me: User
  subject: Subject
  draft: AdDraft
  method: PaymentMethod
  stored: Advertisement | undefined
  ids: ReturnType<typeof newSubmission>
}

/** Saves the ad, then hands in its payment. Throws what the backend says, and has submitted nothing then. */
export async function submitAd({ me, subject, draft, method, stored, ids }: Submission) {
  const { createAdvertisement, updateAdvertisement } = useApp.getState()
  const fields = {
    ...fieldsOf({ ...draft, methodId: method.id }, stored?.targeting),
    type: typeOf(draft, subject, stored),
  }
  const isBoost = Boolean(subject.postId || subject.reelId)
  const saved = stored
    ? await updateAdvertisement(stored.id, fields)
    : await createAdvertisement({
        ...fields,
        id: ids.adId,
        active: true,
        billingStatus: 'pending',
        billingProvider: method.payment_type,
        billingTxnId: draft.reference,
        ...(subject.postId && { promotedPostId: subject.postId }),
        ...(subject.reelId && { promotedReelId: subject.reelId }),
        ...(isBoost && { sponsorName: me.fullName, sponsorVerified: false }),
      })
  if (!saved) throw new Error('Failed to save ad')
  await supabase
    .rpc('submit_ad_payment', {
      ad: saved.id,
      method: method.id,
      proof: draft.proof,
      reference: draft.reference,
      new_id: ids.paymentId,
    })
    .throwOnError()
  void queryClient.invalidateQueries({ queryKey: ['my ads'] })
  void queryClient.invalidateQueries({ queryKey: ['boosted posts'] })
}
