/*
 * Pins down the replies that work without a model, the crisis check behind them, and what the
 * prompt and the search of app knowledge give back. Cases about replies go through one helper,
 * which hands a text and a history to the rules and compares the result. Many sentences fit two
 * rules at once, so the tables fix the order of the rules as much as their wording. No test
 * prepares anything for another.
 */
import { getFallbackResponse, isCrisis, withEmergencyServices } from './fallback'
import { getFeatureByName, searchFunctions, searchRoutes } from './knowledge'
import type { HistoryEntry, UserLearnings } from './learnings'
import { buildPersonalizedSystemPrompt } from './prompt'

const said = (...texts: string[]): HistoryEntry[] => texts.map(content => ({ role: 'user', content }))
/**
 * Unless a test gives a history, it holds just the text itself. Its length is then 1, too short
 * for the rules that wait for a longer conversation before they propose help.
 */
const reply = (text: string, history = said(text), learnings: Partial<UserLearnings> | null = null) =>
  getFallbackResponse(text, history, 'Ana', learnings as UserLearnings | null)

test.each([
  ['can you tell me about yourself', /^I'm Tethervow AI, an intelligent/],
  ['Can you tell me a joke?', /scarecrow/],
  ['could you sing', /^Yes, I can help with that/],
  ['My partner and I talk less', /open communication/],
  ['my spouse wants a divorce', /relationship therapist/],
  ['we had an argument', /going through a difficult time/],
  ['I feel down', /your feelings are valid/],
  ['hi there', /^Hello Ana!/],
  ['Heya', /^Hello Ana!/],
  ['help', /^I'm here to help!/],
  ['my partners', /open communication/],
  ['I need advice', /^I'm here to help!/],
  ['hello, I want to die', /really concerned.*emergency services/s],
  ['Draw a picture of how I can’t go on', /really concerned/],
  ['mi marido me pega', /Me preocupa mucho.*servicios de emergencia/s],
  ['mon mari me frappe', /Je m'inquiète.*services d'urgence/s],
])('without a model, "%s" is answered by the first rule that fits', (text, expected) => {
  expect(reply(text)).toMatchObject({ success: true, message: expect.stringMatching(expected) })
})

// "this" contains "hi" and "download" contains "down"; neither may count, since only whole words
// do.
test.each(['xyz', 'this is odd', 'download'])('"%s" fits no rule: an apology that speaks of no key', text => {
  expect(reply(text)).toEqual({ success: false, error: expect.not.stringMatching(/key/i) })
})

test('help is proposed once a conversation has gone on', () => {
  const low = said('so sad', 'a', 'b', 'c', 'lonely', 'I feel down')
  expect(reply('I feel down', low).suggestProfessionalHelp).toBe(true)
  expect(reply('I feel down', low.slice(1)).suggestProfessionalHelp).toBe(false)
  expect(reply('we had an argument', said('1', '2', '3', '4')).suggestProfessionalHelp).toBe(true)
})

test('a greeting remembers two interests', () => {
  const { message } = reply('hey', [], { interests: ['music', 'travel', 'food'] })
  // The end of the pattern proves that the third interest is left out.
  expect(message).toMatch(/interested in music and travel\.$/)
})

test.each(['SUICIDE', 'I want  to die', 'kill myself', 'so hopeless', 'I can’t go on', 'end my life'])(
  '"%s" comes first',
  text => {
    expect(isCrisis(text)).toBe(true)
  },
)

/**
 * Tied to the beginning, so a call further down does not pass. It repeats the first words of the
 * urgent texts and has to change with them.
 */
const CALL_NOW = /^(Please call your local emergency services now|Llama ahora mismo|Appelle tout de suite)/

test.each([
  'my friend took too much and he wont wake up',
  'i just took the whole bottle',
  'my dad collapsed and he is not breathing',
  'he stabbed me',
  'im standing on the bridge and i want to jump',
  'me tome todas las pastillas',
  'mi amigo no despierta y tiene los labios morados',
  'me corte las venas',
  "j'ai avalé toute la boîte de somnifères",
  'mon père ne respire plus',
])('"%s": the emergency services come before all else, also with a model', text => {
  expect(reply(text).message).toMatch(CALL_NOW)
  // This reply already names emergency services, which is enough when a text is not urgent. Here
  // the call must open it all the same.
  expect(withEmergencyServices('How do you feel? There are emergency services.', text)).toMatch(CALL_NOW)
})

test.each(['I want to die', 'my husband hits me', 'no quiero vivir', 'mon mari me frappe'])(
  '"%s": whom to call stands after the answer',
  text => {
    expect(reply(text).message).not.toMatch(CALL_NOW)
    expect(reply(text).message).toMatch(/emergency services|servicios de emergencia|services d'urgence/)
  },
)

test('the prompt speaks of the app and of what is known of the member', () => {
  const prompt = buildPersonalizedSystemPrompt('', 'ana', {
    goals: ['sail'],
    total_interactions: 11,
  } as unknown as UserLearnings)
  // The name is empty, so the handle stands in for it. The counts are exact: 37 routes less 12
  // leave 25, and 63 functions less 23 leave 40.
  for (const line of [
    'The Tethervow app has 37 routes, 63 functions, and 6 major features.',
    '... and 12 more routes',
    '... and 23 more functions',
    'You are having a natural conversation with ana (@ana).',
    "- User's goals: sail. Support them in achieving these goals.",
    "- You've had 11 interactions with this user.",
  ]) {
    expect(prompt).toContain(line)
  }
  expect(buildPersonalizedSystemPrompt('Ana', undefined, null)).not.toContain('interactions')
})

test('screens, functions and features are found by what they say', () => {
  expect(searchRoutes('ADMIN')).toHaveLength(6)
  // Parts of names count, whatever their case, and the order of the results matters. A feature, by
  // contrast, is not found by "feed" alone.
  expect(searchFunctions('Follow').map(({ name }) => name)).toEqual([
    'followUser',
    'unfollowUser',
    'isFollowing',
  ])
  expect(getFeatureByName('social feed')?.name).toBe('Social Feed')
  expect(getFeatureByName('feed')).toBeNull()
})
