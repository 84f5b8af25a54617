/*
 * Reads ad receipts, as a member's list or one by its id, each with some fields of the ad it paid
 * for. Failed requests throw, so they show up as the query's error and not as an empty result.
 */
import { useQuery } from '@tanstack/react-query'
import { isId } from '#/lib/newId'
import { supabase } from '#/lib/supabase'
import { useApp } from '#/state/store'

/** All of the member's, newest first; the ad is null when it is gone. */
export function useReceipts() {
  const memberId = useApp(state => state.currentUser?.id)
  // The member's id is part of the key, so two accounts on one device don't share a cached list.
  return useQuery({
    queryKey: ['ad receipts', memberId],
    queryFn: async () => {
      const { data } = await supabase
        .from('ad_payment_receipts')
        .select(
          'id, receipt_number, amount, currency, issued_at, advertisement:advertisements!ad_payment_receipts_advertisement_id_fkey(id, title, placement)',
        )
        .eq('user_id', memberId ?? '')
        .order('issued_at', { ascending: false })
        .throwOnError()
      return data
    },
    enabled: memberId !== undefined,
    staleTime: 0,
  })
}

async function readReceipt(id: string) {
  // An id of the wrong form gives the same null as a receipt that isn't found, without a request.
  if (!isId(id)) return null
  const { data } = await supabase
    .from('ad_payment_receipts')
    .select(
      '*, advertisement:advertisements!ad_payment_receipts_advertisement_id_fkey(title, placement, billing_status)',
    )
    .eq('id', id)
    .maybeSingle()
    .throwOnError()
  return data
}

/**
 * Follows from the columns selected above, so a change there changes this type too.
 */
export type Receipt = NonNullable<Awaited<ReturnType<typeof readReceipt>>>

/** Null when there is none that the member may see. */
export const useReceipt = (id: string) =>
  useQuery({ queryKey: ['ad receipt', id], queryFn: () => readReceipt(id) })
