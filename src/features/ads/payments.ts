import { useQuery } from '@tanstack/react-query'
import type { Row } from '#/lib/database.types'
import { type Media, uploadMedia } from '#/lib/media'
import { supabase } from '#/lib/supabase'
import { inTitleCase } from '#/lib/text'

export type PaymentMethod = Row<'payment_methods'>

/** Members are given the active ones, admins all. */
export async function getPaymentMethods(): Promise<PaymentMethod[]> {
  const { data } = await supabase.from('payment_methods').select().order('display_order').throwOnError()
  return data
}

/** What members can pay by now. */
export const useOfferedMethods = () =>
  useQuery({
    queryKey: ['payment methods'],
    queryFn: getPaymentMethods,
    select: methods => methods.filter(method => method.is_active),
  })

/** The lines of an account: "Bank Name" and what it is. */
export const accountLines = (details: PaymentMethod['account_details']) =>
  Object.entries((details ?? {}) as Record<string, unknown>).map(([key, value]) => ({
    label: inTitleCase(key),
    value: typeof value === 'object' ? JSON.stringify(value) : String(value),
  }))

/** The notices that tell a member of them. */
export const PAYMENT_DECISIONS = ['payment_approved', 'payment_rejected']

const BUCKET = 'payment-proofs'
const SIGNED_FOR_S = 600

/** Stores the photo where only the member and admins see it, and gives its name there. */
export async function uploadProof(photo: Media, memberId: string) {
  const path = `payment_proof_${memberId}_${Date.now()}.jpg`
  await uploadMedia({ uri: photo.uri, type: 'image/jpeg' }, { bucket: BUCKET, path })
  return path
}

/** An address at which a proof can be seen for ten minutes. */
export async function signedProof(path: string) {
  const { data, error } = await supabase.storage.from(BUCKET).createSignedUrl(path, SIGNED_FOR_S)
  if (error) throw error
  return data.signedUrl
}
