/*
 * Reads the member's own ads in pages and lets them be paused, resumed or deleted. The last ad of
 * a full page tells where the next begins. The handlers change an ad through the store and then
 * invalidate the list, so what is shown comes from the database again, whether or not the change
 * succeeded.
 */
import { type InfiniteData, useInfiniteQuery } from '@tanstack/react-query'
import { alert, confirm } from '#/lib/dialogs'
import { queryClient } from '#/lib/queryClient'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { type Advertisement, toAdvertisement } from '#/state/records'
import { useApp } from '#/state/store'

const PAGE = 20

export interface OwnAd extends Advertisement {
  engagementSummary: { likes: number; comments: number; shares: number }
  receiptId: string | undefined
  /** Where the next page goes on. */
  created_at: string
}

/**
 * The filter on the receipts' user narrows only the embedded receipts; ads without one stay in the
 * list. Of several receipts, the latest issued is kept.
 */
async function readPage(memberId: string, last: OwnAd | null): Promise<OwnAd[]> {
  const rows = await readBehind(
    last,
    'created_at',
    supabase
      .from('advertisements')
      .select('*, receipts:ad_payment_receipts(id)')
      .eq('user_id', memberId)
      .eq('receipts.user_id', memberId)
      .order('issued_at', { referencedTable: 'receipts', ascending: false })
      .limit(1, { referencedTable: 'receipts' }),
    PAGE,
  )
  return rows.map(row => ({
    ...toAdvertisement(row),
    engagementSummary: { likes: row.likes, comments: row.comments, shares: row.shares },
    receiptId: row.receipts[0]?.id,
    created_at: row.created_at,
  }))
}

/**
 * The member's id follows this in the full key, so invalidating the prefix reaches the list of
 * whichever member is loaded.
 */
export const MY_ADS = ['my ads']

/** Newest first. */
export function useMyAds() {
  const memberId = useApp(state => state.currentUser?.id)
  return useInfiniteQuery<OwnAd[], Error, InfiniteData<OwnAd[]>, (string | undefined)[], OwnAd | null>({
    queryKey: [...MY_ADS, memberId],
    queryFn: ({ pageParam }) => readPage(memberId ?? '', pageParam),
    initialPageParam: null,
    enabled: memberId !== undefined,
    // Fewer than 20 ads mean the end. With exactly 40, a third page is asked for and comes back
    // empty.
    getNextPageParam: page => (page.length === PAGE ? page.at(-1) : undefined),
    staleTime: 0,
  })
}

const reload = () => queryClient.invalidateQueries({ queryKey: MY_ADS })

/** An ad that goes on is looked at again first. */
export async function handlePauseResume({ id, status }: Advertisement) {
  const isPaused = status === 'paused'
  // Only a paused ad goes to pending; every other status is turned into paused.
  const changed = await useApp.getState().updateAdvertisement(id, { status: isPaused ? 'pending' : 'paused' })
  if (!changed) alert('Error', `Failed to ${isPaused ? 'resume' : 'pause'} this ad. Please try again.`)
  await reload()
}

export async function handleDelete({ id }: Advertisement) {
  const isSure = await confirm({
    title: 'Delete ad',
    message: 'Are you sure you want to delete this ad?',
    yes: 'Delete',
    destructive: true,
  })
  // Nothing has changed yet, so there is nothing to reload.
  if (!isSure) return
  if (!(await useApp.getState().deleteAdvertisement(id))) {
    alert('Error', 'Failed to delete this ad. Please try again.')
  }
  await reload()
}
