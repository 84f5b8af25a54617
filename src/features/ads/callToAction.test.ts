/*
 * Checks where an ad's button leads and how its two labels differ.
 */
import { buildAdCta, buildFeedAdCta } from './callToAction'

// The functions tested here never read the store, so an empty one spares loading the real one.
jest.mock('#/state/store', () => ({}))

const page = 'https://shop.example'

// Without a number or Messenger id the ad falls back to its web address, ctaUrl before linkUrl.
// Only then do the labels differ, as the feed still names the chat.
test.each([
  [{ ctaType: 'whatsapp', ctaPhone: '15550100' }, 'https://wa.me/15550100', 'WhatsApp', 'WhatsApp'],
  [
    { ctaType: 'whatsapp', ctaPhone: '15550100', ctaMessage: 'Hi there' },
    'https://wa.me/15550100?text=Hi%20there',
    'WhatsApp',
    'WhatsApp',
  ],
  [{ ctaType: 'messenger', ctaMessengerId: 'rings' }, 'https://m.me/rings', 'Message', 'Message'],
  [{ ctaType: 'whatsapp', ctaUrl: page }, page, 'Learn More', 'Message on WhatsApp'],
  [{ ctaType: 'messenger', linkUrl: page }, page, 'Learn More', 'Message on Messenger'],
  [{ ctaType: 'website', ctaUrl: page, linkUrl: 'https://other.example' }, page, 'Learn More', 'Learn More'],
  [
    { ctaType: 'website', ctaUrl: ' shop.example:80/rings ' },
    'https://shop.example:80/rings',
    'Learn More',
    'Learn More',
  ],
  [{ ctaType: 'website', ctaUrl: 'javascript:alert(1.5)' }, '', 'Learn More', 'Learn More'],
  [{ ctaType: '' }, '', 'Learn More', 'Learn More'],
])('%j leads to "%s"', (ad, url, label, feedLabel) => {
  expect(buildAdCta(ad)).toEqual({ url, label })
  expect(buildFeedAdCta(ad)).toEqual({ url, label: feedLabel })
})
