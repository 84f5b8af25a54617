/*
 * Reads, writes and deletes the payment methods offered for ads, and lists the known types. The
 * sheet turns its JSON text into details with readAccountDetails and then creates or updates; the
 * toggle and the deletion wrap their write in carryOut with the texts for success and failure.
 * Empty texts are stored as null in both kinds of write.
 */
import { useQuery } from '@tanstack/react-query'
import { carryOut, reasonOr } from '#/features/admin/staffAction'
import { getPaymentMethods, type PaymentMethod } from '#/features/ads/payments'
import { changedRow } from '#/lib/changedRow'
import type { Json } from '#/lib/database.types'
import { confirm } from '#/lib/dialogs'
import { storeOnce } from '#/lib/storeOnce'
import { supabase } from '#/lib/supabase'

/**
 * Colours must stay six-digit hex, because the badge and the type tiles append two alpha digits to
 * them.
 */
export const paymentTypes = [
  { value: 'bank_transfer', label: 'Bank Transfer', icon: '🏦', color: '#3B82F6' },
  { value: 'mobile_money', label: 'Mobile Money', icon: '📱', color: '#10B981' },
  { value: 'cash', label: 'Cash Payment', icon: '💵', color: '#F59E0B' },
  { value: 'crypto', label: 'Cryptocurrency', icon: '₿', color: '#8B5CF6' },
  { value: 'other', label: 'Other', icon: '💳', color: '#6B7280' },
] as const

/**
 * Undefined for a value outside the list, so callers need a fallback.
 */
export const typeOf = (value: string) => paymentTypes.find(type => type.value === value)

interface PaymentMethodInput {
  name: string
  description?: string
  paymentType: string
  /**
   * Null means no details; on an update, leaving it out keeps the stored ones.
   */
  accountDetails?: Record<string, unknown> | null
  instructions?: string
  displayOrder?: number
  iconEmoji?: string
}

export const createPaymentMethod = (input: PaymentMethodInput): Promise<PaymentMethod> =>
  storeOnce('payment_methods', {
    name: input.name,
    payment_type: input.paymentType,
    display_order: input.displayOrder || 0,
    description: input.description || null,
    account_details: (input.accountDetails as Json) || null,
    instructions: input.instructions || null,
    icon_emoji: input.iconEmoji || null,
  })

/** Writes only what is given; what is given empty is emptied. */
export function updatePaymentMethod(
  id: string,
  changes: Partial<PaymentMethodInput> & { isActive?: boolean },
): Promise<PaymentMethod> {
  const { name, paymentType, displayOrder, isActive, accountDetails } = changes
  // Texts are handled apart from the other columns because '' must become null for them.
  const texts = {
    description: changes.description,
    instructions: changes.instructions,
    icon_emoji: changes.iconEmoji,
  }
  // Undefined means "leave alone", and spreading false adds no key. The checks compare with
  // undefined so that false, 0 and null still get written: { isActive: false, description: '' }
  // gives { is_active: false, description: null }.
  const row = {
    ...(name !== undefined && { name }),
    ...(paymentType !== undefined && { payment_type: paymentType }),
    ...(displayOrder !== undefined && { display_order: displayOrder }),
    ...(isActive !== undefined && { is_active: isActive }),
    ...(accountDetails !== undefined && { account_details: accountDetails as Json }),
    ...Object.fromEntries(
      Object.entries(texts)
        .filter(([, text]) => text !== undefined)
        .map(([column, text]) => [column, text || null]),
    ),
  }
  return changedRow(supabase.from('payment_methods').update(row).eq('id', id).select())
}

export const deletePaymentMethod = (id: string) =>
  changedRow(supabase.from('payment_methods').delete().eq('id', id).select('id'))

/** Every method, in the order in which members read them. */
export const usePaymentMethods = () =>
  useQuery({ queryKey: ['staff', 'payment_methods'], queryFn: getPaymentMethods, staleTime: 0 })

export const handleToggleActive = ({ id, is_active }: PaymentMethod) =>
  carryOut(() => updatePaymentMethod(id, { isActive: !is_active }), {
    done: 'Payment method updated',
    failed: reasonOr('Failed to update payment method'),
  })

/**
 * Resolves to false without touching anything when the admin declines.
 */
export const handleDelete = async ({ id, name }: PaymentMethod) =>
  (await confirm({
    title: 'Delete Payment Method',
    message: `Are you sure you want to delete "${name}"?`,
    yes: 'Delete',
    destructive: true,
  })) &&
  carryOut(() => deletePaymentMethod(id), {
    done: 'Payment method deleted',
    failed: reasonOr('Failed to delete payment method'),
  })

/**
 * The lines of an account, typed as a JSON object; null for none. Numbers stay as they were typed: read as numbers,
 * long ones would be rounded. Throws for anything but an object.
 */
export function readAccountDetails(text: string): Record<string, unknown> | null {
  if (!text.trim()) return null
  // Checks the text as typed, before any quoting. The replacement below would otherwise hide
  // mistakes: 01 is invalid JSON, but "01" in quotes would pass.
  JSON.parse(text)
  // Strings are matched first and returned unchanged, so digits inside them, even after an escaped
  // quote, aren't quoted again. What else matches is a number: {"iban": 12345678901234567890}
  // becomes {"iban": "12345678901234567890"}, with all 20 digits kept.
  const numbersAsTexts = text.replace(/"(?:\\.|[^"\\])*"|-?\d[\d.eE+-]*/g, part =>
    part.startsWith('"') ? part : `"${part}"`,
  )
  const details: unknown = JSON.parse(numbersAsTexts)
  if (details === null) return null
  // A bare 5 has become the string "5" by now and is refused here, as are arrays.
  if (typeof details !== 'object' || Array.isArray(details)) throw new Error('The details are no object.')
  // An empty object counts as no details, just like blank text.
  return Object.keys(details).length ? (details as Record<string, unknown>) : null
}
