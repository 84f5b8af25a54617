/*
 * Pins down when live help has enough to go on, what a professional gets to read, which role is
 * proposed and when the assistant speaks up or a member seems unhappy. The cases call the helpers
 * directly with small histories and role lists built on the spot, so they need no backend and
 * share nothing that changes.
 */
import type { HistoryEntry } from './learnings'
import {
  detectNonAgreementAndSuggestAlternative,
  rolesOfKind,
  saysEnough,
  shouldAIRespondInObserverMode,
  suggestProfessionalRole,
  summarizeConversationForProfessional,
} from './liveHelp'

const said = (...texts: string[]): HistoryEntry[] => texts.map(content => ({ role: 'user', content }))
/**
 * Four messages with substance, so that the fifth alone decides the outcome.
 */
const four = said(...Array(4).fill('I really need somebody'))

// The limit lies between 10 and 11 characters: "ten chars!" has 10 and fails, "eleven char" has 11
// and passes. Greetings and thanks fail even when longer, unless something else is said.
test.each([
  ['ten chars!', false],
  ['good morning!!', false],
  ['Thank you, . !', false],
  ['good morning, I need help', true],
  ['eleven char', true],
])('"%s" as the fifth message says enough: %s', (text, enough) => {
  expect(saysEnough([...four, ...said(text)])).toBe(enough)
})

// Covers three cases: a short history is joined without the assistant's line, an empty one gives a
// fixed sentence, and 250 letters are cut to 200 plus three dots.
test('a professional reads the latest message, shortened, or the little that was said so far', () => {
  const short = [
    ...said('Hi', 'My sister won’t talk to me'),
    { role: 'assistant' as const, content: 'Oh no' },
  ]
  expect(summarizeConversationForProfessional(short, 'x')).toBe('Hi\nMy sister won’t talk to me')
  expect(summarizeConversationForProfessional([], '')).toBe('User is seeking professional assistance.')
  const latest = 'a'.repeat(250)
  expect(summarizeConversationForProfessional([...four, ...said(latest)], latest)).toBe(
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
  // Counselor stands last, so the third row can't pass by simply taking the first role.
  const roles = [
    role('Coach', 'Coaching'),
    role('Mourning', 'Other', ['grief']),
    role('Legal Adviser', 'Legal'),
    role('Counselor', 'Mental Health'),
  ]
  expect(suggestProfessionalRole(roles, '', said(text))?.name).toBe(name)
})

// The order counts: "counselor" must bring the role of that name to the front, although it is last
// in the list.
test.each([
  ['Mental Health Professional', ['Relationship Therapist', 'Counselor']],
  ['counselor', ['Counselor', 'Relationship Therapist']],
  ['Lawyer', ['Legal Adviser']],
  ['professional', []],
])('the assistant proposes a "%s": %j', (kind, names) => {
  const roles = [
    ['Relationship Therapist', 'Relationship Therapy'],
    ['Legal Adviser', 'Legal'],
    ['Counselor', 'Mental Health'],
  ].map(([name = '', category = '']) => ({ id: name, name, category, ai_matching_rules: {} }))
  expect(rolesOfKind(roles, kind).map(({ name }) => name)).toEqual(names)
})

// Naming the assistant is not enough, it has to be addressed; the French "J'ai" guards against
// finding "ai" inside other words.
test.each([
  ['Thank you', false],
  ['what time is it?', false],
  ['Can you help me with the AI at work?', false],
  ['I met him on Tethervow', false],
  ["J'ai peur", false],
  ['What do you think, tethervow ai?', true],
  ['AI, what do you think?', true],
  ['Hey Tethervow what is her name', true],
])('"%s", said while a professional leads, calls the assistant: %s', (text, isCalled) => {
  expect(shouldAIRespondInObserverMode(text)).toBe(isCalled)
})

test('who says that it does not help seems unhappy, once there is a conversation', () => {
  const isUnhappy = (...texts: string[]) =>
    detectNonAgreementAndSuggestAlternative(said(...texts)).shouldEscalate
  // The same complaint counts as a third message but not as a second.
  expect(isUnhappy('a', 'b', 'This is not working')).toBe(true)
  expect(isUnhappy('a', 'This is not working')).toBe(false)
})
