/*
 * Converts an ad into the texts and switches of the admin's form and turns an edited form back
 * into the changes to store. adFormOf fills every gap so that the inputs never receive null, and
 * changesOf parses the prices and budgets again. Both fall back on the same built-in prices, so an
 * ad without its own shows the prices that saving it would write.
 */
import { webAddress } from '#/features/ads/webAddress'
import { isVideo } from '#/lib/isVideo'
import { decimalNumber } from '#/lib/numbers'
import type { Advertisement } from '#/state/records'

/** What an ad's own prices are while it has none. */
const builtIn = { cpm: 0.5, cpc: 0.05, cpe: 0.1, maxMultiplier: 2 }

/**
 * The bid texts repeat the values of builtIn, so change them together.
 */
export const newAdForm = {
  title: '',
  description: '',
  imageUrl: '',
  linkUrl: '',
  type: 'card',
  placement: 'feed' as Advertisement['placement'],
  ctaType: 'whatsapp',
  ctaPhone: '',
  ctaMessage: '',
  ctaMessengerId: '',
  ctaUrl: '',
  sponsorName: '',
  sponsorVerified: false,
  active: true,
  status: 'pending',
  rejectionReason: '',
  billingStatus: 'unpaid',
  dailyBudget: '',
  totalBudget: '',
  bidCpm: '0.50',
  bidCpc: '0.05',
  bidCpe: '0.10',
  bidMaxMultiplier: '2.0',
  bidNiche: '',
}
export type AdForm = typeof newAdForm

/**
 * A price of 0 is shown as "0", since only a missing one is replaced here; changesOf then replaces
 * the 0 when the form is saved.
 */
export function adFormOf(ad: Advertisement): AdForm {
  const bidding = (ad.targeting?.bidding ?? {}) as Partial<typeof builtIn> & { niche?: string }
  return {
    title: ad.title ?? '',
    description: ad.description ?? '',
    imageUrl: ad.imageUrl ?? '',
    linkUrl: ad.linkUrl ?? '',
    type: ad.type,
    placement: ad.placement,
    ctaType: ad.ctaType || 'whatsapp',
    ctaPhone: ad.ctaPhone ?? '',
    ctaMessage: ad.ctaMessage ?? '',
    ctaMessengerId: ad.ctaMessengerId ?? '',
    // Members may leave out "https://".
    ctaUrl: webAddress(ad.ctaUrl) || (ad.ctaUrl ?? ''),
    sponsorName: ad.sponsorName ?? '',
    sponsorVerified: ad.sponsorVerified,
    active: ad.active,
    status: ad.status || 'pending',
    rejectionReason: ad.rejectionReason ?? '',
    billingStatus: ad.billingStatus || 'unpaid',
    dailyBudget: String(ad.dailyBudget ?? ''),
    totalBudget: String(ad.totalBudget ?? ''),
    bidCpm: String(bidding.cpm ?? builtIn.cpm),
    bidCpc: String(bidding.cpc ?? builtIn.cpc),
    bidCpe: String(bidding.cpe ?? builtIn.cpe),
    bidMaxMultiplier: String(bidding.maxMultiplier ?? builtIn.maxMultiplier),
    bidNiche: bidding.niche ?? '',
  }
}

/** What is written of a form. An emptied budget stays as it was, and what others keep in `targeting` too. */
export function changesOf(form: AdForm, targeting: Advertisement['targeting']): Partial<Advertisement> {
  // Prices and budgets are taken out because they need parsing; the remaining fields are written
  // under their own names. The prices end up inside targeting.bidding, not beside the title.
  const { bidCpm, bidCpc, bidCpe, bidMaxMultiplier, bidNiche, dailyBudget, totalBudget, ...fields } = form
  // Gives an object to spread: '' has no number and gives {}, so the key is absent and the stored
  // budget isn't touched, while "25" gives the key with the parsed number.
  const budget = (key: 'dailyBudget' | 'totalBudget') =>
    Number.isNaN(Number.parseFloat(form[key])) ? {} : { [key]: decimalNumber(form[key]) }
  return {
    ...fields,
    ...budget('dailyBudget'),
    ...budget('totalBudget'),
    targeting: {
      ...targeting,
      bidding: {
        cpm: decimalNumber(bidCpm) || builtIn.cpm,
        cpc: decimalNumber(bidCpc) || builtIn.cpc,
        cpe: decimalNumber(bidCpe) || builtIn.cpe,
        maxMultiplier: decimalNumber(bidMaxMultiplier) || builtIn.maxMultiplier,
        niche: bidNiche.trim() || null,
      },
    },
  }
}

/**
 * The ending may stand anywhere and in either case, so "clip.MP4?size=2" counts as a video too.
 */
export const looksLikeVideo = (url: string) => isVideo(url) || /\.(mp4|mov|avi|webm|mkv|m3u8)/i.test(url)
