/*
 * Checks the sentences members read when an ad's content or its target is refused.
 */
import { wrongInContent, wrongInCta } from './adRules'

const content = { title: 'Ad', description: 'Text', imageUrl: 'https://a.example/b.png' }

// Each row changes valid content. A link of blanks counts as none, while another scheme or a
// missing one is refused.
test.each<[Partial<Parameters<typeof wrongInContent>[0]>, string | undefined]>([
  [{}, undefined],
  [{ title: '' }, 'Please fill in all required fields'],
  [{ imageUrl: 'ftp://a.example' }, 'Please enter a valid HTTP or HTTPS URL for the image/video'],
  [{ linkUrl: 'a.example' }, 'Please enter a valid HTTP or HTTPS URL for the link'],
  [{ linkUrl: '  ' }, undefined],
])('the content with %j: %s', (changes, text) => {
  expect(wrongInContent({ ...content, ...changes })?.[1]).toBe(text)
})

/**
 * A target with nothing filled in, so each row shows what its chosen way asks for. For a website,
 * linkUrl stands in when ctaUrl is empty.
 */
const nowhere = { ctaType: 'whatsapp', ctaPhone: '', ctaMessengerId: '', ctaUrl: '' }

test.each<[Partial<Parameters<typeof wrongInCta>[0]>, string | undefined]>([
  [{}, 'Please provide a WhatsApp phone number.'],
  [{ ctaType: 'messenger' }, 'Please provide a Messenger page/user ID.'],
  [{ ctaType: 'website' }, 'Please provide a website URL.'],
  [{ ctaType: 'website', linkUrl: 'https://a.example' }, undefined],
  [{ ctaType: 'website', ctaUrl: 'javascript:1' }, 'Please enter a valid website URL for the CTA.'],
])('where it leads with %j: %s', (changes, text) => {
  expect(wrongInCta({ ...nowhere, ...changes })?.[1]).toBe(text)
})
