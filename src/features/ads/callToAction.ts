import { normalizePhoneNumber } from '#/lib/phoneNumbers'
import { settings } from '#/lib/settings'
import type { Advertisement } from '#/state/records'
import { useApp } from '#/state/store'
import { openExternal } from '#/ui/externalLink'
import { webAddress } from './webAddress'

export interface AdCta {
  /** Empty when the ad leads nowhere. */
  url: string
  label: string
}

type Target = Pick<
  Advertisement,
  'ctaType' | 'ctaPhone' | 'ctaMessage' | 'ctaMessengerId' | 'ctaUrl' | 'linkUrl'
>

/** Straight into a chat with the advertiser, where the ad says with whom. */
function chatWith(ad: Target): AdCta | null {
  if (ad.ctaType === 'whatsapp' && ad.ctaPhone) {
    const message = encodeURIComponent(ad.ctaMessage ?? '')
    const query = message && `?text=${message}`
    const number = normalizePhoneNumber(ad.ctaPhone)?.slice(1) ?? ad.ctaPhone
    return { url: `${settings.whatsAppChatUrl}/${number}${query}`, label: 'WhatsApp' }
  }
  if (ad.ctaType === 'messenger' && ad.ctaMessengerId)
    return { url: `${settings.messengerChatUrl}/${ad.ctaMessengerId}`, label: 'Message' }
  return null
}

/** Where an ad leads, and what the link to there says. */
export const buildAdCta = (ad: Target): AdCta =>
  chatWith(ad) ?? { url: webAddress(ad.ctaUrl) || webAddress(ad.linkUrl), label: 'Learn More' }

const feedLabels = new Map([
  ['whatsapp', 'Message on WhatsApp'],
  ['messenger', 'Message on Messenger'],
])

/** The same as the feed words it. */
export const buildFeedAdCta = (ad: Target): AdCta =>
  chatWith(ad) ?? { ...buildAdCta(ad), label: feedLabels.get(ad.ctaType) ?? 'Learn More' }

/** Counts the press and follows the ad. The browser opens at once: one that has to wait is taken for a pop-up. */
export async function handleAdPress(ad: Advertisement) {
  const recorded = useApp.getState().recordAdClick(ad.id)
  await openExternal(buildAdCta(ad).url)
  await recorded
}
