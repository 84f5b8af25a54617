/*
 * Supplies the admin's ad list, its totals and the default prices, and carries out the decisions
 * on single ads. Pages of ads are joined with their computed costs before they reach the screen.
 * Approving, rejecting, paying and toggling all go through change(), which sends the version the
 * admin saw and then reloads the staff lists. Deleting goes to the store directly but ends with
 * the same reload. The settings at the end are a separate record with its own read and write.
 */
import { useQuery } from '@tanstack/react-query'
import { askForReason, carryOut } from '#/features/admin/staffAction'
import { PAGE, reloadStaffLists, useStaffPages } from '#/features/admin/staffPages'
import { alert, confirm } from '#/lib/dialogs'
import { reasonOf } from '#/lib/failure'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'
import { type Advertisement, toAdvertisement } from '#/state/records'
import { useApp } from '#/state/store'

/**
 * An ad together with its reactions and computed costs. created_at is kept under its column name
 * because readBehind continues from that column of the last entry.
 */
export interface AdReviewEntry extends Advertisement {
  effectiveCpm: number
  effectiveCpc: number
  effectiveCpe: number
  likes: number
  comments: number
  shares: number
  bidMultiplier: number
  /** Where the next page goes on. */
  created_at: string
}

export type AdFilter = 'all' | 'waiting'

/** What ads cost depends on one another, so the backend computes and stores it for all before a page is read. */
async function loadAdvertisements(filter: AdFilter, last: AdReviewEntry | null): Promise<AdReviewEntry[]> {
  // Without a filter this reads ads of every status; 'waiting' narrows it to those stored as
  // 'pending'.
  const ads = supabase.from('advertisements').select()
  const rows = await readBehind(
    last,
    'created_at',
    filter === 'all' ? ads : ads.eq('status', 'pending'),
    PAGE,
  )
  // Ends here on an empty page, so the costs aren't asked for with an empty list of ids.
  if (!rows.length) return []
  // Only the cost rows for the ads of this page are asked for.
  const { data: costs } = await supabase
    .rpc('compute_ad_spend')
    .in(
      'advertisement_id',
      rows.map(({ id }) => id),
    )
    .throwOnError()
  // Keyed by ad, since the cost rows need not come in the order of the page.
  const costOf = new Map(costs.map(cost => [cost.advertisement_id, cost]))
  return rows.map(row => {
    // An ad without a cost row keeps its stored spend and gets a multiplier of 1 and effective
    // prices of 0.
    const cost = costOf.get(row.id)
    return {
      ...toAdvertisement(row),
      likes: row.likes,
      comments: row.comments,
      shares: row.shares,
      created_at: row.created_at,
      spend: cost?.spend ?? row.spend,
      bidMultiplier: cost?.bid_multiplier ?? 1,
      effectiveCpm: cost?.effective_cpm ?? 0,
      effectiveCpc: cost?.effective_cpc ?? 0,
      effectiveCpe: cost?.effective_cpe ?? 0,
    }
  })
}

export const useAdReviews = (filter: AdFilter) =>
  useStaffPages<AdReviewEntry>(['advertisements', filter], last => loadAdvertisements(filter, last))

/**
 * Totals come from the backend because the list holds only the pages loaded so far.
 */
export const useAdTotals = () =>
  useQuery({
    queryKey: ['staff', 'advertisements', 'totals'],
    queryFn: async () => (await supabase.rpc('ad_totals').single().throwOnError()).data,
    staleTime: 0,
  })

const CHANGED = 'Nothing was changed. The ad may have been edited or deleted since you opened the list.'

/** Changes the version that the admin saw. The card shows what is stored then, whether that went well or not. */
async function change({ id, updatedAt }: AdReviewEntry, changes: Partial<Advertisement>) {
  // The updatedAt is that of the entry on the card, so a decision is tied to what the admin was
  // looking at. A falsy result is reported as nothing changed.
  const changed = await useApp.getState().updateAdvertisement(id, changes, updatedAt)
  if (!changed) alert('Error', CHANGED)
  await reloadStaffLists()
}

/**
 * Approval also settles the bill: the ad becomes active and paid, and an earlier rejection reason
 * is cleared. A billing provider already set is kept.
 */
export const handleApprove = (ad: AdReviewEntry) =>
  change(ad, {
    status: 'approved',
    rejectionReason: '',
    active: true,
    billingStatus: 'paid',
    billingProvider: ad.billingProvider || 'manual',
  })

export async function handleReject(ad: AdReviewEntry) {
  const reason = await askForReason('Reject ad', 'Add a rejection reason')
  // Null means the admin backed out. An empty reason is still a rejection and gets the standard
  // text below.
  if (reason === null) return
  await change(ad, {
    status: 'rejected',
    active: false,
    rejectionReason: reason || 'Rejected by admin',
    billingStatus: 'unpaid',
  })
}

/**
 * Leaves the review status alone: only billing and the active switch change, unlike in
 * handleApprove.
 */
export async function handleMarkPaid(ad: AdReviewEntry) {
  const isSure = await confirm({
    title: 'Mark as paid',
    message: 'Confirm payment received (manual/transfer).',
    yes: 'Mark paid',
  })
  if (!isSure) return
  await change(ad, {
    billingStatus: 'paid',
    billingProvider: ad.billingProvider || 'manual',
    active: true,
  })
}

export const handleMarkUnpaid = (ad: AdReviewEntry) => change(ad, { billingStatus: 'unpaid', active: false })

/**
 * Flips the state shown on the card.
 */
export const handleToggleActive = (ad: AdReviewEntry) => change(ad, { active: !ad.active })

/**
 * Works by id alone, without the updatedAt that change() sends. The lists are reloaded after a
 * failure as well.
 */
export async function handleDeleteAd({ id }: AdReviewEntry) {
  const isSure = await confirm({
    title: 'Delete Advertisement',
    message: 'Are you sure you want to delete this advertisement?',
    yes: 'Delete',
    destructive: true,
  })
  if (!isSure) return
  if (!(await useApp.getState().deleteAdvertisement(id))) {
    alert('Error', 'Failed to delete this advertisement. Please try again.')
  }
  await reloadStaffLists()
}

/* What ads cost unless they have prices of their own */

export const bidSettings = {
  defaultCpm: 0.5,
  defaultCpc: 0.05,
  defaultCpe: 0.1,
  defaultMaxMultiplier: 2,
  competitorStep: 0.1,
}
export type BidSettings = typeof bidSettings

export const useSystemSettings = () =>
  useQuery({
    queryKey: ['staff', 'ad_system_settings'],
    queryFn: async (): Promise<BidSettings> => {
      const { data } = await supabase
        .from('ad_system_settings')
        .select('id, settings')
        .eq('id', 'default')
        .maybeSingle()
        .throwOnError()
      // Both the row and its bidding part may be missing. Stored values win over the defaults one
      // by one: with only defaultCpm stored as 0.8, the result has 0.8 and the four other
      // defaults.
      const stored = (data?.settings as { bidding?: Partial<BidSettings> } | undefined)?.bidding
      return { ...bidSettings, ...stored }
    },
    staleTime: 0,
  })

/**
 * Writes the one row with the id 'default', creating it if needed. The settings column is replaced
 * as a whole, with bidding as its only key, and groupBy comes last so that it overrides one read
 * from storage.
 */
export const saveSystemSettings = (bidding: BidSettings, close: () => void) =>
  carryOut(
    () =>
      supabase
        .from('ad_system_settings')
        .upsert({ id: 'default', settings: { bidding: { ...bidding, groupBy: 'placement+niche' } } })
        .throwOnError(),
    {
      title: 'Saved',
      done: 'Ad system settings updated.',
      close,
      failed: error => reasonOf(error, 'Failed to save settings'),
    },
  )
