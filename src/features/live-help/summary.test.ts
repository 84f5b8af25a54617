/*
 * Pins down the limits of the summary helpers: when a conversation holds enough, which text the
 * professional gets, and which role wins when several could.
 */
import {
  saysEnough,
  suggestProfessionalRole,
  summarizeConversationForProfessional,
  type Turn,
} from './summary'

const said = (...texts: string[]): Turn[] => texts.map(content => ({ role: 'user', content }))
/**
 * One short of the five that are required, so the message added to them decides the result.
 */
const four = said(...Array(4).fill('I really need somebody'))

test.each([
  ['ten chars!', false],
  ['good morning!!', false],
  ['Thank you, . !', false],
  ['good morning, I need help', true],
  ['eleven char', true],
])('"%s" as the fifth message says enough: %s', (text, enough) => {
  expect(saysEnough([...four, ...said(text)])).toBe(enough)
})

test('a professional reads the latest message, shortened', () => {
  // Long enough to count, but not the user's: the total stays at four, and further down it is
  // passed over for the latest user message.
  const answer: Turn = { role: 'assistant', content: 'Tell me more about it' }
  expect(summarizeConversationForProfessional([...four, answer])).toMatch(/^The user is just starting/)
  const latest = 'a'.repeat(250)
  expect(summarizeConversationForProfessional([...four, ...said(latest), answer])).toBe(
    `${latest.slice(0, 200)}...`,
  )
})

test.each([
  ['my lawyer says no', 'Legal Adviser'],
  ['it is GRIEF, and my lawyer knows', 'Mourning'],
  ['nothing in particular', 'Counselor'],
])('"%s" speaks for the %s', (text, name) => {
  const role = (name: string, category: string, keywords: string[] = []) => ({
    id: name,
    name,
    category,
    ai_matching_rules: { keywords },
  })
  // Order matters: "grief" finds Mourning before Legal Adviser is reached, and with Coach first,
  // Counselor can't come from the `roles[0]` fallback.
  const roles = [
    role('Coach', 'Coaching'),
    role('Mourning', 'Other', ['grief']),
    role('Legal Adviser', 'Legal'),
    role('Counselor', 'Mental Health'),
  ]
  expect(suggestProfessionalRole(roles, '', said(text))?.name).toBe(name)
})
