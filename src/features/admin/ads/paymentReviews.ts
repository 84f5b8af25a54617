/*
 * Reads the payments submitted for ads and carries out the admin's verdict on them. Pages of
 * submissions are joined with the member, the method and the ad, and then completed with the
 * member's email. Both verdicts first ask the admin, then go through handleVerify to one backend
 * function. Opening a proof is separate: it fetches an address for the stored path and moves to
 * the viewer.
 */
import { useQuery } from '@tanstack/react-query'
import { type Href, router } from 'expo-router'
import { readMembers } from '#/features/admin/readMembers'
import { askForReason, carryOut, reasonOr } from '#/features/admin/staffAction'
import { PAGE, useStaffPages } from '#/features/admin/staffPages'
import { signedProof } from '#/features/ads/payments'
import { alert, confirm } from '#/lib/dialogs'
import { readBehind } from '#/lib/readBehind'
import { supabase } from '#/lib/supabase'

export const paymentFilters = ['all', 'pending', 'approved', 'rejected'] as const
export type PaymentFilter = (typeof paymentFilters)[number]

/**
 * A function, so that each read starts from a fresh query to which a status can be added. The
 * foreign keys are named to fix which relation each join follows, and submissions without an ad
 * are left out.
 */
const submissions = () =>
  supabase
    .from('payment_submissions')
    .select(
      `*,
      user:users!payment_submissions_user_id_fkey(id, full_name, profile_picture),
      payment_method:payment_methods!payment_submissions_payment_method_id_fkey(id, name, icon_emoji),
      advertisement:advertisements!payment_submissions_advertisement_id_fkey(*)`,
    )
    .not('advertisement_id', 'is', null)

/**
 * Derived from the query itself, so a change to the select above changes this type too.
 */
type Submission = NonNullable<Awaited<ReturnType<typeof submissions>>['data']>[number]
export type PaymentReview = Submission & { email: string }

/** A page of them, newest first. */
async function getAdPaymentSubmissions(
  status: PaymentFilter,
  last: PaymentReview | null,
): Promise<PaymentReview[]> {
  const rows = await readBehind(
    last,
    'created_at',
    status === 'all' ? submissions() : submissions().eq('status', status),
    PAGE,
  )
  // The joined user carries no email, so the emails are read for the whole page at once. A member
  // who isn't found gets '', and the order of the rows stays.
  const members = await readMembers(rows.map(({ user_id }) => user_id))
  return rows.map(row => ({ ...row, email: members.find(({ id }) => id === row.user_id)?.email ?? '' }))
}

export const usePaymentReviews = (status: PaymentFilter) =>
  useStaffPages<PaymentReview>(['payment_submissions', status], last => getAdPaymentSubmissions(status, last))

/** How many wait for a decision. */
export const usePendingPayments = (enabled: boolean) =>
  useQuery({
    queryKey: ['staff', 'payment_submissions', 'waiting'],
    // Asks for the count alone, without rows. Its conditions match those of the 'pending' list, so
    // change them in both places.
    queryFn: async () => {
      const { count } = await supabase
        .from('payment_submissions')
        .select('id', { count: 'exact', head: true })
        .eq('status', 'pending')
        .not('advertisement_id', 'is', null)
        .throwOnError()
      return count ?? 0
    },
    enabled,
    staleTime: 0,
  })

/** The backend decides all that hangs on it at once: the payment, its ad, the receipt and the member's notice. */
async function verifyAdPayment(
  { id, advertisement }: PaymentReview,
  verdict: 'approved' | 'rejected',
  reason?: string,
) {
  // The ad's updated_at goes along as the state the admin saw. An approval has no reason, and an
  // undefined one is dropped from the request.
  const { data } = await supabase
    .rpc('verify_ad_payment', { submission: id, verdict, reason, seen: advertisement?.updated_at })
    .throwOnError()
  return data
}

/**
 * Shared by both verdicts, which differ only in their texts and the reason.
 */
async function handleVerify(
  review: PaymentReview,
  verdict: 'approved' | 'rejected',
  told: { done: string; failed: string },
  reason?: string,
) {
  await carryOut(() => verifyAdPayment(review, verdict, reason), {
    done: told.done,
    failed: reasonOr(told.failed),
  })
}

export async function approvePayment(review: PaymentReview) {
  const isSure = await confirm({
    title: 'Approve Payment',
    message: 'Are you sure you want to approve this payment?',
    yes: 'Approve',
  })
  if (!isSure) return
  await handleVerify(review, 'approved', {
    done: 'Payment approved and ad activated',
    failed: 'Failed to approve payment',
  })
}

export async function rejectPayment(review: PaymentReview) {
  const reason = await askForReason('Reject Payment', 'Please provide a reason for rejection:')
  // Null is a cancelled dialog and stops here; an empty answer goes on with the standard reason
  // below.
  if (reason === null) return
  const told = { done: 'Payment rejected', failed: 'Failed to reject payment' }
  await handleVerify(review, 'rejected', told, reason || 'Payment verification failed')
}

export async function viewProof(path: string) {
  try {
    // The address must be ready before moving on, since the viewer gets nothing but this
    // parameter. If fetching it fails, the admin stays on the list and sees the message.
    const imageUrl = await signedProof(path)
    router.push({ pathname: '/admin/payment-proof-viewer', params: { imageUrl } } as unknown as Href)
  } catch (error) {
    console.warn('Failed to open payment proof:', error)
    alert('Error', "The payment proof can't be opened. It may have been deleted with the member's account.")
  }
}
