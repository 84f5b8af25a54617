/*
 * Checks the sentence said of a search result, and the timing of the text search as seen on the
 * rendered screen. The sentences are tested on plain objects from one helper. The screen runs with
 * a faked people search whose answers the test holds back and releases by hand, so that a late one
 * can arrive out of order. Pauses in typing are played with fake timers, which are switched back
 * at the end.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { findPeople } from '#/state/search/search'
import type { SearchResult } from '#/state/search/searchResults'
import { relationshipLine } from './relationshipLine'
import { SearchScreen } from './SearchScreen'

jest.mock('#/state/search/search', () => ({ findPeople: jest.fn() }))
jest.mock('#/state/store', () => ({
  useApp: (select: (state: object) => unknown) => select({ userStatuses: {} }),
}))
jest.mock('#/lib/supabase', () => ({}))
// Its measuring goes on after a test.
jest.mock('@shopify/flash-list', () => ({ FlashList: jest.requireActual('react-native').FlatList }))
jest.mock('./Disclaimer', () => ({ Disclaimer: () => null }))
jest.mock('expo-router', () => ({ router: { push: jest.fn() }, useIsFocused: () => true }))

/**
 * Without fields this is a registered person with no relationship, so a row of the table names
 * just what differs.
 */
const person = (fields: Partial<SearchResult>): SearchResult => ({
  id: 'a',
  fullName: 'Ana Reyes',
  phoneNumber: '',
  isRegisteredUser: true,
  verifications: { phone: false, email: false, id: false },
  ...fields,
})

test.each([
  [{}, 'No registered relationship'],
  [{ relationshipStatus: 'private' }, 'Relationship status is private'],
  [{ relationshipStatus: 'pending' }, 'Relationship awaiting confirmation'],
  [{ relationshipType: 'married', partnerName: 'Ben' }, 'In a married relationship with Ben'],
  [{ relationshipType: 'engaged', partnerName: 'Ben' }, 'In an engaged relationship with Ben'],
  [{ relationshipType: 'serious', relationshipId: 'r' }, 'In a serious relationship with Unknown'],
  [{ isRegisteredUser: false, id: null }, null],
  [
    { isRegisteredUser: false, id: null, relationshipType: 'dating', relationshipStatus: 'verified' },
    'Listed as partner in a dating relationship (Verified)',
  ],
])('what is said of %j', (fields, line) => {
  expect(relationshipLine(person(fields))).toBe(line)
})

test('asks once typing pauses, and never shows an answer to another text', async () => {
  jest.useFakeTimers()
  const answers = new Map<string, (found: SearchResult[]) => void>()
  // Each search stays open until the test calls its resolver, filed here under the text that was
  // asked for.
  jest.mocked(findPeople).mockImplementation(text => new Promise(resolve => answers.set(text, resolve)))
  const client = new QueryClient({ defaultOptions: { queries: { gcTime: 0, retry: false } } })
  render(
    <QueryClientProvider client={client}>
      <SearchScreen />
    </QueryClientProvider>,
  )
  const field = screen.getByLabelText('Search by name or phone number')
  const type = async (text: string, pause: number) => {
    fireEvent.changeText(field, text)
    await act(() => jest.advanceTimersByTimeAsync(pause))
  }

  await type('a', 200)
  await type('an', 200)
  // The pauses of 200 ms are cut short by the next letter. The 300 ms after the third let the
  // search start, so only "ana" was asked for.
  await type('ana', 300)
  expect([...answers.keys()]).toEqual(['ana'])

  await type('ben', 300)
  await act(async () => answers.get('ana')?.([person({})]))
  expect(screen.queryByText('Ana Reyes')).toBeNull()
  await act(async () => answers.get('ben')?.([]))
  // The query library tells components of news through a timer, which stands still until the clock
  // is moved.
  await act(() => jest.advanceTimersByTimeAsync(10))
  expect(screen.getByText('No Results Found')).toBeOnTheScreen()

  // A lone space trims to nothing, so the invitation is back without any pause.
  await type(' ', 0)
  expect(screen.getByText('Search for People')).toBeOnTheScreen()
  expect(answers.size).toBe(2)
  jest.useRealTimers()
})
