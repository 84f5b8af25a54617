/*
 * Runs the whole registration screen against fake navigation, media and database modules. Each
 * test starts on the first step with a signed-in member and a dialog host, then works through the
 * visible labels and buttons as a member would. The mocks at the top provide default answers, and
 * single tests override them to refuse a registration, delay a search or make one fail. The query
 * client is shared by all tests and is emptied after each one.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { BackHandler } from 'react-native'
import { pickMedia, uploadMedia } from '#/lib/media'
import { queryClient } from '#/lib/queryClient'
import type { User } from '#/state/records'
import { useApp } from '#/state/store'
import { DialogHost } from '#/ui/DialogHost'
import { RegisterRelationshipScreen } from './RegisterRelationshipScreen'

jest.mock('@react-native-async-storage/async-storage', () =>
  require('@react-native-async-storage/async-storage/jest/async-storage-mock'),
)
/**
 * Jest lifts the jest.mock calls above these constants, and lets a factory refer to them because
 * their names start with "mock". The factories reach them through arrow functions, so they are
 * read when called and not while the module is being set up.
 */
const mockBack = jest.fn()
const mockFocused = jest.fn(() => true)
jest.mock('expo-router', () => ({
  router: { back: () => mockBack(), canGoBack: () => true },
  useNavigation: () => ({ isFocused: () => mockFocused() }),
}))
jest.mock('#/lib/media')
const mockAcceptance = jest.fn(async (..._call: unknown[]) => ({ error: null }))
const mockSearch = jest.fn((_text: string): Promise<{ data: object[] }> => Promise.resolve({ data: [] }))
jest.mock('#/lib/supabase', () => {
  const document = { id: 'consent', slug: 'consent', title: 'Consent', version: '3.0.0', is_active: true }
  // Stands in for a query builder: a method it does not know returns the same proxy, so a chain of
  // filters of any length still ends at maybeSingle. Awaiting the chain without maybeSingle would
  // hang, because `then` is answered by such a method too and its callbacks are never run.
  const query = new Proxy(
    { maybeSingle: async () => ({ data: document, error: null }) },
    { get: (known, name) => Reflect.get(known, name) ?? (() => query) },
  ) as object
  // Searches go to their own mock with just the text. Every other procedure counts as an
  // acceptance call, recorded with its name and values.
  const rpc = (name: string, values: { search_query: string }) =>
    name === 'search_users'
      ? { throwOnError: () => mockSearch(values.search_query) }
      : mockAcceptance(name, values)
  return { supabase: { from: () => query, rpc } }
})

const createRelationship = jest.fn()
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
/**
 * Waits for the dialog's title, then presses inside an async act so that the code awaiting the
 * answer can carry on before the next line of the test.
 */
const answer = async (title: string, button: string) => {
  await screen.findByText(title)
  await act(async () => press(button))
}

afterEach(() => queryClient.clear())
beforeEach(() => {
  // Forgets earlier calls but keeps implementations, so the defaults given above still hold.
  jest.clearAllMocks()
  jest
    .mocked(pickMedia)
    .mockResolvedValue({ uri: 'file:face', type: 'image/jpeg', extension: 'jpg' } as never)
  jest.mocked(uploadMedia).mockResolvedValue('https://files/face.jpg')
  useApp.setState({ currentUser: { id: 'ana' } as User, createRelationship })
  render(
    <QueryClientProvider client={queryClient}>
      <RegisterRelationshipScreen />
      <DialogHost />
    </QueryClientProvider>,
  )
})

/**
 * Expects to start on the photo step and ends on the last one, by way of the review sheet.
 */
const addPhotoAndReview = async () => {
  await act(async () => press('Upload Face Photo'))
  press('Continue')
  press('Continue')
  press('Looks Good, Continue')
}

test('each step asks for what it needs; a refused registration keeps everything, and can be sent again', async () => {
  press('Continue')
  await answer('Partner Name Required', 'OK')
  fireEvent.changeText(screen.getByLabelText("Enter Partner's Full Name Manually"), 'Ben Okoye')
  // The first press leaves the name step, and the second is refused by the phone step. The same
  // pair follows once the number is filled in.
  press('Continue')
  press('Continue')
  await answer('Phone Number Required', 'OK')
  fireEvent.changeText(screen.getByLabelText("Partner's Phone Number"), '555 010 2000')
  press('Continue')
  press('Continue')
  await answer('Face Photo Required', 'OK')
  fireEvent.changeText(screen.getByLabelText('Month'), '7')
  // Deliberately an incomplete year, to see what becomes of it when the registration is sent.
  fireEvent.changeText(screen.getByLabelText('Year'), '19')
  await addPhotoAndReview()

  expect(screen.getByRole('button', { name: 'Register Relationship' })).toBeDisabled()
  fireEvent.press(await screen.findByRole('checkbox', { name: 'I accept: Consent' }))
  createRelationship.mockRejectedValueOnce(new Error('Invalid phone number format.'))
  press('Register Relationship')
  await answer('Confirm Registration', 'Register')
  await screen.findByText('Invalid phone number format.')
  await answer('Registration Failed', 'OK')
  // The acceptance must not be recorded for a registration that was refused.
  expect(mockAcceptance).not.toHaveBeenCalled()

  // Nothing is entered again before this second attempt, so the arguments checked below show that
  // the form was kept. The month arrives as the number 7, while the year typed as "19" is left
  // undefined.
  createRelationship.mockResolvedValueOnce({ userId: 'ana' })
  press('Register Relationship')
  await answer('Confirm Registration', 'Register')
  await answer('Success!', 'OK')
  expect(createRelationship).toHaveBeenLastCalledWith(
    ...['Ben Okoye', '555 010 2000', 'serious', undefined, 'https://files/face.jpg', 7, undefined, undefined],
  )
  expect(mockAcceptance).toHaveBeenCalledWith('insert_user_legal_acceptance', {
    p_user_id: 'ana',
    p_document_id: 'consent',
    p_document_version: '3.0.0',
    p_context: 'relationship_registration',
  })
  expect(mockBack).toHaveBeenCalledTimes(1)
})

test('the phone’s back button goes one step back, and leaves what lies above this screen alone', () => {
  const listen = jest.spyOn(BackHandler, 'addEventListener')
  fireEvent.changeText(screen.getByLabelText("Enter Partner's Full Name Manually"), 'Ben Okoye')
  press('Continue')
  // Looks up the latest registered listener at each press, since the screen may register a new one
  // after a render.
  const goBack = () => act(() => void listen.mock.lastCall?.[1]())
  // Holds for one press only: the first finds the screen out of focus and must change nothing,
  // while the second uses the default and goes back from step 2 to step 1.
  mockFocused.mockReturnValueOnce(false)
  goBack()
  expect(screen.getByText('Step 2 of 5')).toBeOnTheScreen()
  goBack()
  expect(screen.getByLabelText("Enter Partner's Full Name Manually")).toHaveProp('value', 'Ben Okoye')
  expect(mockBack).not.toHaveBeenCalled()
})

test('only the answer to the last text is listed, and a chosen member needs no number', async () => {
  const found = (full_name: string) => ({ data: [{ id: full_name, full_name }] })
  // Collects the resolvers, so the test decides when, and in which order, the searches are
  // answered.
  const late: ((answer: { data: object[] }) => void)[] = []
  mockSearch.mockImplementation(() => new Promise(resolve => late.push(resolve)))
  const search = screen.getByLabelText('Search Partner by Username, Name, or Phone')

  fireEvent.changeText(search, 'b')
  fireEvent.changeText(search, 'be')
  await waitFor(() => expect(mockSearch).toHaveBeenCalledTimes(1))
  fireEvent.changeText(search, 'bea')
  await waitFor(() => expect(mockSearch).toHaveBeenCalledTimes(2))
  expect(mockSearch.mock.calls).toEqual([['be'], ['bea']])
  // Answers the newer search first and the older one last. The late result for "be" must not
  // replace or join the one for "bea".
  await act(async () => late[1]?.(found('Bea Lindt')))
  await act(async () => late[0]?.(found('Ben Okoye')))
  expect(screen.queryByText('Ben Okoye')).toBeNull()

  fireEvent.press(await screen.findByText('Bea Lindt'))
  expect(screen.queryByText('OR')).toBeNull()
  press('Clear selection')
  expect(screen.getByLabelText("Enter Partner's Full Name Manually")).toHaveProp('value', '')
  // No further answer is released for this repeated text, so the row has to come from what the
  // query client kept.
  fireEvent.changeText(search, 'bea')
  fireEvent.press(await screen.findByText('Bea Lindt'))
  press('Continue')
  press('Continue')
  await addPhotoAndReview()
  expect(screen.getByText('Step 5 of 5')).toBeOnTheScreen()
})

test('a search that fails says so, and can be tried again', async () => {
  // Rejects with a plain object, not an Error, and its message must still reach the screen.
  mockSearch.mockRejectedValueOnce({ code: '42501', message: 'Too many searches. Please wait a minute.' })
  fireEvent.changeText(screen.getByLabelText('Search Partner by Username, Name, or Phone'), 'bea')
  await screen.findByText('Too many searches. Please wait a minute.')
  mockSearch.mockResolvedValueOnce({ data: [{ id: 'bea', full_name: 'Bea Lindt' }] })
  press('Try again')
  await screen.findByText('Bea Lindt')
  expect(screen.queryByText(/^Too many searches/)).toBeNull()
})
