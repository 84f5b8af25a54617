/*
 * Renders HomeScreen on the real store and query client, with the loaders, router and storage
 * replaced, and then changes the store beneath it. The first test leads one member from loading to
 * a verified relationship, and each step builds on the state before it. The second starts over
 * from the initial state, out of focus, and checks when a new couple is celebrated.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act, render, screen } from '@testing-library/react-native'
import { queryClient } from '#/lib/queryClient'
import type { Notification, Relationship, RelationshipRequest, User } from '#/state/records'
import { useApp } from '#/state/store'
import { HomeScreen } from './HomeScreen'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
/**
 * Jest lets a mock's factory use outer variables only if their names begin with mock. The value is
 * read at each call, so a test can change it later.
 */
let mockIsFocused = true
jest.mock('expo-router', () => ({
  useIsFocused: () => mockIsFocused,
  // Only home and the certificate are listed, so the member's other ways on, such as the
  // moderator's to the dashboard, count as missing.
  useSitemap: () => ({ href: '/', children: [{ href: '/certificates/[relationshipId]', children: [] }] }),
}))
jest.mock('#/lib/supabase', () => ({ supabase: {} }))

const me = {
  id: 'ana',
  fullName: 'Ana Maria Reyes',
  role: 'moderator',
  verifications: { phone: true, email: true, id: false },
} as User
const relationship = { id: 'r', userId: 'ana', partnerName: 'Ben Okoye', type: 'engaged' } as Relationship
const request = (id: string) => ({ id, toUserId: 'ana', status: 'pending' }) as RelationshipRequest

// Otherwise reads finished in one test could pass for finished in the next.
afterEach(() => queryClient.clear())

test('home follows what happens to the relationship', async () => {
  // Replaced once the loader is called, so that the test itself decides when the relationships
  // have been read.
  let arrive = () => {}
  const loadRelationships = () =>
    new Promise<void>(resolve => {
      arrive = resolve
    })
  const nothing = async () => {}
  const reads = { loadRelationships, loadRelationshipRequests: nothing, loadNotifications: nothing }
  useApp.setState({ isLoading: true, ...reads })
  render(
    <QueryClientProvider client={queryClient}>
      <HomeScreen />
    </QueryClientProvider>,
  )
  // The async act also lets effects and settled promises finish before the next check.
  const becomes = (state: Partial<ReturnType<typeof useApp.getState>>) =>
    act(async () => useApp.setState(state))
  expect(screen.getByText('Loading your profile...')).toBeOnTheScreen()

  await becomes({ isLoading: false, currentUser: me })
  expect(screen.getByText(/^Ana 👋/)).toBeOnTheScreen()
  // Whoever is married isn't asked to register while their relationship is on its way.
  expect(screen.queryByText('Ready to build something special?')).toBeNull()
  await act(async () => arrive())
  expect(await screen.findByText('Ready to build something special?')).toBeOnTheScreen()
  expect(screen.getByText('2 of 3 verified')).toBeOnTheScreen()

  await becomes({ relationshipRequests: [request('1')] })
  expect(screen.getByText('You have 1 pending relationship request')).toBeOnTheScreen()
  await becomes({ relationshipRequests: [request('1'), request('2')] })
  expect(screen.getByText('You have 2 pending relationship requests')).toBeOnTheScreen()

  await becomes({ userRelationships: [{ ...relationship, status: 'pending' }] })
  expect(screen.getByText('Waiting for Ben Okoye to confirm this relationship')).toBeOnTheScreen()
  expect(screen.queryByText('Relationship Tools')).toBeNull()

  await becomes({ userRelationships: [{ ...relationship, status: 'verified' }] })
  expect(screen.getByRole('button', { name: 'Certificate' })).toBeOnTheScreen()
  // Their screens aren't there.
  expect(screen.queryByText('Anniversary')).toBeNull()
  expect(screen.queryByText('Admin Dashboard')).toBeNull()
})

test('a new couple is celebrated once, on the first visit after the partner agreed', async () => {
  const notice = { id: 'n', type: 'relationship_verified', read: false, data: { relationshipId: 'new' } }
  const markNotificationAsRead = jest.fn(async () => {})
  const nothing = async () => {}
  // A change of the notices has the screen look again where it stands.
  const goTo = (isHome: boolean) => {
    // The flag is a plain variable and rerenders nothing by itself. The copied notice is unread
    // again, since the mocked marking changes no state.
    mockIsFocused = isHome
    return act(async () => useApp.setState({ notifications: [{ ...notice } as unknown as Notification] }))
  }
  mockIsFocused = false
  // The first test left its relationship and requests in the store; the initial state clears them
  // before these values go on top.
  useApp.setState({
    ...useApp.getInitialState(),
    isLoading: false,
    currentUser: me,
    loadRelationships: nothing,
    loadRelationshipRequests: nothing,
    loadNotifications: nothing,
    markNotificationAsRead,
    notifications: [notice as unknown as Notification],
    userRelationships: [{ ...relationship, id: 'new', status: 'verified' }],
  })
  render(
    <QueryClientProvider client={queryClient}>
      <HomeScreen />
    </QueryClientProvider>,
  )
  // Out of focus the card keeps its ordinary heading, and the notice stays unread because nobody
  // has seen the news.
  expect(await screen.findByText('You and')).toBeOnTheScreen()
  expect(markNotificationAsRead).not.toHaveBeenCalled()

  await goTo(true)
  expect(screen.getByText('Ana Maria Reyes & Ben Okoye')).toBeOnTheScreen()
  expect(markNotificationAsRead).toHaveBeenCalledWith('n')

  // Leaving ends the celebration, and coming back doesn't repeat it, even though the notice still
  // arrives unread.
  for (const isHome of [false, true]) {
    await goTo(isHome)
    expect(screen.getByText('You and')).toBeOnTheScreen()
  }
})
