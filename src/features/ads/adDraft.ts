import { decimalNumber } from '#/lib/numbers'
import { firstCharacters } from '#/lib/text'
import type { AdPlacement, Advertisement } from '#/state/records'
import { type Wrong, wrongInContent, wrongInCta } from './adRules'
import { webAddress } from './webAddress'

/** An ad as the wizard holds it: fields as texts, as they are typed. */
export interface AdDraft {
  title: string
  description: string
  imageUrl: string
  ctaType: string
  ctaPhone: string
  ctaMessage: string
  ctaMessengerId: string
  ctaUrl: string
  placement: AdPlacement
  dailyBudget: string
  totalBudget: string
  startDate: string
  endDate: string
  locations: string
  gender: string
  ageMin: string
  ageMax: string
  interests: string
  /** Not chosen yet: the first one offered. Null: none. */
  methodId?: string | null | undefined
  reference: string
  /** The proof's name among the stored ones. */
  proof: string
}

const WEEK_MS = 604_800_000

export const newDraft = (now = Date.now()): AdDraft => ({
  title: '',
  description: '',
  imageUrl: '',
  ctaType: 'whatsapp',
  ctaPhone: '',
  ctaMessage: '',
  ctaMessengerId: '',
  ctaUrl: '',
  placement: 'feed',
  dailyBudget: '5',
  totalBudget: '20',
  startDate: new Date(now).toISOString(),
  endDate: new Date(now + WEEK_MS).toISOString(),
  locations: '',
  gender: 'any',
  ageMin: '18',
  ageMax: '65',
  interests: '',
  reference: '',
  proof: '',
})

/** What an ad takes from the post or reel that it promotes. */
export const creativeOf = (kind: 'post' | 'reel', text: string | null, media: string | null | undefined) => ({
  title: firstCharacters(
    text?.split('\n')[0]?.trim() || firstCharacters(text ?? '', 50).trim() || `Boost ${kind}`,
    500,
  ),
  description: firstCharacters(text ?? '', 5000),
  imageUrl: media ?? '',
})

const textOr = (value: unknown, otherwise = '') => (value ? String(value) : otherwise)

/** A stored ad, to be changed. `reference` is that of its last payment. */
export function draftOf(ad: Advertisement, reference: string | null | undefined): AdDraft {
  const { targeting } = ad
  return {
    title: ad.title,
    description: ad.description,
    imageUrl: ad.imageUrl ?? '',
    ctaType: ad.ctaType ?? '',
    ctaPhone: ad.ctaPhone ?? '',
    ctaMessage: ad.ctaMessage ?? '',
    ctaMessengerId: ad.ctaMessengerId ?? '',
    ctaUrl: ad.ctaUrl ?? '',
    placement: ad.placement ?? 'feed',
    dailyBudget: String(ad.dailyBudget ?? 0),
    totalBudget: String(ad.totalBudget ?? 0),
    startDate: ad.startDate ?? '',
    endDate: ad.endDate ?? '',
    locations: textOr(targeting?.locations),
    gender: textOr(targeting?.gender, 'any'),
    ageMin: textOr(targeting?.ageMin, '18'),
    ageMax: textOr(targeting?.ageMax, '65'),
    interests: textOr(targeting?.interests),
    methodId: targeting ? (targeting.paymentMethod as string | undefined) || null : undefined,
    reference: targeting ? (reference ?? ad.billingTxnId ?? '') : '',
    proof: textOr(targeting?.paymentProofUrl),
  }
}

/** The columns that the wizard writes. What others keep in `targeting` stays. */
export const fieldsOf = (draft: AdDraft, targeting: Advertisement['targeting']): Partial<Advertisement> => ({
  title: draft.title,
  description: draft.description,
  imageUrl: draft.imageUrl,
  // An ad may have none; the backend knows no empty one.
  ...(draft.ctaType && { ctaType: draft.ctaType }),
  ctaPhone: draft.ctaPhone,
  ctaMessage: draft.ctaMessage,
  ctaMessengerId: draft.ctaMessengerId,
  ctaUrl: draft.ctaUrl,
  placement: draft.placement,
  dailyBudget: decimalNumber(draft.dailyBudget),
  totalBudget: decimalNumber(draft.totalBudget),
  startDate: draft.startDate,
  endDate: draft.endDate,
  targeting: {
    ...targeting,
    locations: draft.locations,
    gender: draft.gender,
    ageMin: Number(draft.ageMin) || 18,
    ageMax: Number(draft.ageMax) || 65,
    interests: draft.interests,
    paymentMethod: draft.methodId,
    paymentProofUrl: draft.proof,
  },
})

export const STEPS = 4

/** What is missing or wrong in a step. An ad that can't run is found out before anybody pays for it. */
export function wrongIn(step: number, draft: AdDraft, isBoost: boolean): Wrong {
  const checks: [number, unknown, string, string][] = [
    [1, draft.title && draft.description, 'Add creative', 'Please add a title and description.'],
    [
      1,
      draft.imageUrl,
      'Add media',
      isBoost ? 'An ad needs a photo or a video, and this has none.' : 'Please add an image or video URL.',
    ],
    [2, draft.locations || draft.interests, 'Targeting needed', 'Add at least a location or interests.'],
    [
      3,
      decimalNumber(draft.dailyBudget) > 0 && decimalNumber(draft.totalBudget) > 0,
      'Budget required',
      'Set a daily and total budget.',
    ],
    [3, draft.startDate && draft.endDate, 'Schedule required', 'Set start and end dates.'],
    [
      3,
      new Date(draft.endDate) > new Date(),
      'Schedule',
      'The end date has passed. Please choose a later one.',
    ],
    [
      3,
      draft.endDate > draft.startDate,
      'Schedule',
      'The ad ends before it starts. Please change its dates.',
    ],
    [4, draft.methodId, 'Payment method', 'Select a payment method.'],
    [4, draft.proof, 'Payment proof', 'Upload proof of payment.'],
    [4, draft.reference, 'Payment reference', 'Provide a payment reference/transaction ID.'],
  ]
  const missing = checks.find(([of, isThere]) => of === step && !isThere)
  if (missing) return [missing[2], missing[3]]
  // Members may leave out "https://".
  if (step === 1)
    return wrongInContent(draft) ?? wrongInCta({ ...draft, ctaUrl: webAddress(draft.ctaUrl) || draft.ctaUrl })
}
