/*
 * Checks the settings screen's helpers that need no backend: the section search, the reading of a
 * typed share and the wording of a failed function.
 */
import { getEdgeFunctionErrorMessage } from './functionError'
import { rolloutOf } from './prompts'
import { sections, shouldShowSection } from './sections'

// Importing prompts.ts loads the client, but nothing tested here calls it, so an empty module will
// do.
jest.mock('#/lib/supabase', () => ({}))

// 'providers' finds nothing, because it stands only in a title and titles aren't searched.
test.each([
  ['', 8],
  ['  ', 8],
  [' AI ', 5],
  ['providers', 0],
  ['twilio', 1],
])('a search for "%s" shows %i sections', (search, shown) => {
  expect(sections.filter(({ key, keywords }) => shouldShowSection(search, key, keywords))).toHaveLength(shown)
})

test.each([
  ['', 100],
  ['150', 100],
  ['-5', 0],
  [' 50.9', 50],
  ['many', 100],
])('"%s" typed as share means %i percent', (typed, percent) => {
  expect(rolloutOf(typed)).toBe(percent)
})

test.each([
  ['{"error": "No model"}', 'No model'],
  ['{"message": "Busy"}', 'Busy'],
  ['{}', 'Non-2xx'],
  ['Bad gateway', 'Bad gateway'],
  ['', 'Non-2xx'],
])('a failed function that answered %s says: %s', async (body, text) => {
  expect(await getEdgeFunctionErrorMessage({ message: 'Non-2xx', context: new Response(body) })).toBe(text)
})

test('a function that was not reached says so', async () => {
  expect(await getEdgeFunctionErrorMessage(new Error('No network'))).toBe('No network')
  // With neither a message nor a response, the fixed sentence is what remains.
  expect(await getEdgeFunctionErrorMessage(undefined)).toBe('Edge Function failed')
})
