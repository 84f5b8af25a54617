/*
 * Renders the whole notifications screen against the real store, with its loading and answering
 * actions replaced, and checks where presses lead and which answers are offered. Each test fills
 * the store through `open`, presses what a member would and looks at the calls made or the text
 * shown. The router is mocked with a short list of routes, and `DialogHost` is rendered beside the
 * screen so that dialogs can be read and closed.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen, within } from '@testing-library/react-native'
import { queryClient } from '#/lib/queryClient'
import type { CheatingAlert, Notification, Relationship, User } from '#/state/records'
import type { EndRelationshipRequest } from '#/state/registry/endRequests'
import { useApp } from '#/state/store'
import { DialogHost } from '#/ui/DialogHost'
import { NotificationsScreen } from './NotificationsScreen'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
/**
 * Jest lifts `jest.mock` above these declarations and lets a factory refer to outside variables
 * only if their names start with "mock".
 */
const mockPush = jest.fn()
let mockParams = {}
jest.mock('expo-router', () => ({
  router: { push: (path: string) => mockPush(path), setParams: jest.fn() },
  // Read on every call, so a test can change the parameters before it renders. The arrow around
  // `mockPush` likewise puts off reading it until a push happens.
  useLocalSearchParams: () => mockParams,
  useFocusEffect: jest.fn(),
  useSegments: () => ['(tabs)', 'notifications'],
  // The only routes that count as existing here. There is none for profiles.
  useSitemap: () => ({
    href: '/',
    children: [
      '/(tabs)/reels',
      '/(tabs)/feed',
      '/messages/[conversationId]',
      '/professional/session-requests',
      '/admin/payment-verifications',
      '/admin/advertisements',
    ].map(href => ({ href, children: [] })),
  }),
}))
// Its measuring goes on after a test.
jest.mock('@shopify/flash-list', () => ({ FlashList: jest.requireActual('react-native').FlatList }))
// An empty client: a test that reached for the database would fail instead of going out to the
// network.
jest.mock('#/lib/supabase', () => ({ supabase: {} }))

const createdAt = '2025-03-05T15:07:00Z'
const nothing = async () => {}
const markNotificationAsRead = jest.fn(nothing)
const markCheatingAlertAsRead = jest.fn(nothing)
const endRequests = jest.fn(async () => [] as EndRelationshipRequest[])
const answers = { confirmEndRelationship: jest.fn(nothing), withdrawEndRelationship: jest.fn(nothing) }

/**
 * Sets up a signed-in member with harmless actions, then renders. `state` is spread last, so a
 * test can override any of it, the member included.
 */
async function open(state: Partial<ReturnType<typeof useApp.getState>>) {
  useApp.setState({
    currentUser: { id: 'ana', fullName: 'Ana Reyes', role: 'user' } as User,
    loadNotifications: nothing,
    loadCheatingAlerts: nothing,
    getPendingEndRelationshipRequests: endRequests,
    markNotificationAsRead,
    markCheatingAlertAsRead,
    ...answers,
    ...state,
  })
  render(
    <QueryClientProvider client={queryClient}>
      <NotificationsScreen />
      <DialogHost />
    </QueryClientProvider>,
  )
  // Waits in real time within `act`, so that queries and effects started by the first render
  // settle before the test goes on.
  await act(() => new Promise(resolve => setTimeout(resolve, 20)))
}

afterEach(() => {
  // The query client is shared by all tests, and answers cached in one would otherwise show up in
  // the next.
  queryClient.clear()
  jest.restoreAllMocks()
})
beforeEach(() => {
  // Forgets earlier calls but keeps the implementations, so the actions above still resolve.
  jest.clearAllMocks()
  useApp.setState(useApp.getInitialState())
})

/**
 * The type doubles as the id, which is why the tests expect entries to be marked by their type.
 */
const notification = (type: string, data: object, role = 'user') =>
  ({
    id: type,
    type,
    title: 'Told',
    message: 'Something',
    data,
    read: false,
    createdAt,
    role,
  }) as unknown as Notification

// Columns are type, data, role and the path expected, with null for no navigation. The first row
// shows that a reel wins over a post when both ids are given; the one with "a/b" shows that ids
// are escaped, so a slash can't split the path.
test.each([
  ['post_like', { reelId: 'r', postId: 'p' }, 'user', '/(tabs)/reels?reelId=r'],
  ['post_comment', { postId: 'p' }, 'user', '/(tabs)/feed?postId=p'],
  ['session_request', {}, 'user', '/professional/session-requests'],
  ['message', { conversationId: 'a/b' }, 'user', '/messages/a%2Fb'],
  ['payment_submission', { advertisementId: 'a' }, 'admin', '/admin/payment-verifications?type=ads'],
  ['payment_submission', { advertisementId: 'a' }, 'moderator', null],
  ['ad_review', { advertisementId: 'a' }, 'admin', '/admin/advertisements?show=waiting'],
  ['dating_match', { match_id: 'm' }, 'user', null],
  ['relationship_verified', {}, 'user', null],
])('%s with %j, pressed by a %s, opens %s', async (type, data, role, path) => {
  await open({ notifications: [notification(type, data)], currentUser: { id: 'ana', role } as User })
  fireEvent.press(screen.getByRole('button', { name: 'Told, unread' }))
  expect(markNotificationAsRead).toHaveBeenCalledWith(type)
  // Compares all the calls, so a second push would fail as well as a wrong one.
  expect(mockPush.mock.calls).toEqual(path ? [[path]] : [])
})

test('an alert is marked as an alert, a request leads to the requests and can only be answered', async () => {
  // Has no title of its own; the screen announces it as "Cheating Alert".
  const alert = { id: 'alert', description: 'Ben did', read: false, createdAt } as CheatingAlert
  await open({ notifications: [notification('relationship_request', {})], cheatingAlerts: [alert] })
  // One notification and one alert are counted together.
  expect(screen.getByRole('radio', { name: 'All (2)' })).toBeOnTheScreen()
  // `queryByRole` gives null where `getByRole` would throw, which suits a check for absence.
  expect(screen.queryByRole('button', { name: 'Delete Told' })).toBeNull()
  fireEvent.press(screen.getByRole('button', { name: 'Cheating Alert, unread' }))
  expect(markCheatingAlertAsRead).toHaveBeenCalledWith('alert')
  expect(markNotificationAsRead).not.toHaveBeenCalled()

  fireEvent.press(screen.getByRole('button', { name: 'Told, unread' }))
  expect(screen.getByText('No Pending Requests')).toBeOnTheScreen()
})

test('a request that was pressed outside the app opens the requests', async () => {
  mockParams = { view: 'requests' }
  await open({})
  // Put back once the screen has opened, so that later tests start on the list of all entries.
  mockParams = {}
  expect(screen.getByText('No Pending Requests')).toBeOnTheScreen()
})

// Who asked, the partner's account, the buttons expected in order, and whether declining is no
// longer possible. A member who asked may also accept only when the partner has no account to
// answer from.
test.each([
  ['the partner asked', 'ben', 'ben', ['Reject', 'Accept'], false],
  ['the partner asked, and was declined before', 'ben', 'ben', ['Accept'], true],
  ['the member asked', 'ana', 'ben', ['Withdraw'], false],
  ['the member asked, whose partner has no account', 'ana', undefined, ['Withdraw', 'Accept'], false],
])('to end it, %s', async (_case, initiatedBy, partnerUserId, buttons, isLast) => {
  const request = {
    id: 'd',
    disputeId: 'd',
    relationshipId: 'r',
    initiatedBy,
    relationshipType: 'serious',
    canBeDeclined: !isLast,
    createdAt,
  }
  endRequests.mockResolvedValue([{ ...request, initiatedByName: 'Somebody' } as EndRelationshipRequest])
  await open({ userRelationships: [{ id: 'r', userId: 'ana', partnerUserId } as Relationship] })
  fireEvent.press(await screen.findByRole('radio', { name: 'Requests (1)' }))
  // Collects the one-word labels, such as "Accept". Buttons without one give undefined and are
  // filtered out before the comparison.
  const offered = screen
    .getAllByRole('button')
    .map(button => within(button).queryByText(/^\w+$/)?.props.children)
  expect(offered.filter(Boolean)).toEqual(buttons)

  // From here on a reload finds no request, as if it had been settled meanwhile.
  endRequests.mockResolvedValue([])
  jest.spyOn(console, 'error').mockImplementation(() => {})
  // Withdrawing fails once, so the cases where the member asked check the error's own text, and
  // the others check a success.
  answers.withdrawEndRelationship.mockRejectedValueOnce(new Error('This request is no longer open.'))
  const [button, outcome] =
    initiatedBy === 'ana'
      ? ['Withdraw', 'This request is no longer open.']
      : ['Accept', 'The relationship has been ended successfully.']
  await act(async () => fireEvent.press(screen.getByRole('button', { name: button })))
  await screen.findByText(outcome)
  fireEvent.press(screen.getByRole('button', { name: 'OK' }))
  // The request is gone after the failed withdrawal too, so the list must be loaded again
  // whichever way the answer went.
  expect(screen.getByText('No Pending Requests')).toBeOnTheScreen()
})
