import type { Advertisement } from '#/state/records'

/** A title and a sentence for a dialog; nothing where all is well. */
export type Wrong = [title: string, text: string] | undefined

type Content = Pick<Advertisement, 'title' | 'description'> & { imageUrl: string; linkUrl?: string }
type Target = { ctaType: string; ctaPhone: string; ctaMessengerId: string; ctaUrl: string; linkUrl?: string }

const INVALID = 'Invalid URL'

export function validateURL(text: string) {
  try {
    return /^https?:$/.test(new URL(text).protocol)
  } catch {
    return false
  }
}

/** What keeps an ad from being shown. */
export function wrongInContent({ title, description, imageUrl, linkUrl = '' }: Content): Wrong {
  if (!title || !description || !imageUrl) return ['Error', 'Please fill in all required fields']
  if (!validateURL(imageUrl)) return [INVALID, 'Please enter a valid HTTP or HTTPS URL for the image/video']
  if (linkUrl.trim() && !validateURL(linkUrl))
    return [INVALID, 'Please enter a valid HTTP or HTTPS URL for the link']
}

/** The same for where it leads; only the chosen way counts. */
export function wrongInCta({ ctaType, ctaPhone, ctaMessengerId, ctaUrl, linkUrl }: Target): Wrong {
  if (ctaType === 'whatsapp' && !ctaPhone) return ['Error', 'Please provide a WhatsApp phone number.']
  if (ctaType === 'messenger' && !ctaMessengerId) return ['Error', 'Please provide a Messenger page/user ID.']
  if (ctaType !== 'website') return
  const page = ctaUrl || linkUrl
  if (!page) return ['Error', 'Please provide a website URL.']
  if (!validateURL(page)) return [INVALID, 'Please enter a valid website URL for the CTA.']
}
