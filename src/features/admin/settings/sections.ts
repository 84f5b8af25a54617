/** The settings screen's sections, in their order. They are found by key and keywords, not by title. */
export const sections = [
  { title: 'General', key: 'general', keywords: ['maintenance', 'registration', 'app name'] },
  { title: 'OpenAI', key: 'openai', keywords: ['openai', 'api key', 'chatgpt', 'ai'] },
  { title: 'Messaging Providers', key: 'messaging', keywords: ['twilio', 'sms', 'resend', 'email'] },
  {
    title: 'Tethervow AI',
    key: 'tethervow ai',
    keywords: ['system prompt', 'rollout', 'suggestion', 'ai'],
  },
  {
    title: 'Verification',
    key: 'verification',
    keywords: ['email verification', 'phone verification', 'id verification'],
  },
  { title: 'Relationships', key: 'relationships', keywords: ['disputes', 'cheating', 'resolve'] },
  { title: 'Content Limits', key: 'content limits', keywords: ['posts', 'reels', 'limits'] },
  { title: 'Features', key: 'features', keywords: ['notifications', 'features'] },
] as const

/**
 * A union of the literal keys, thanks to `as const`; without that it would be plain string.
 */
export type SectionKey = (typeof sections)[number]['key']

/**
 * Matches parts of words and ignores case. An empty search, or one of spaces, is part of every
 * word and so shows every section.
 */
export function shouldShowSection(search: string, key: string, keywords: readonly string[]): boolean {
  const wanted = search.trim().toLowerCase()
  // ' AI ' becomes 'ai', which is also inside 'maintenance' and 'email': General, Messaging
  // Providers and Verification show besides the two AI sections.
  return [key, ...keywords].some(word => word.toLowerCase().includes(wanted))
}
