/*
 * Renders the profile section with the database, the photo and the refresh of proofs replaced, and
 * goes through one long edit. The first attempt has three bad fields and must not reach the
 * database. The second is sound but is answered with no rows, which has to end in a failure dialog
 * with the typed values still there. The dialogs are the real ones and are read through
 * `firstDialog`.
 */
import { QueryClientProvider } from '@tanstack/react-query'
import { fireEvent, render, screen, waitFor } from '@testing-library/react-native'
import { firstDialog } from '#/lib/dialogs'
import { queryClient } from '#/lib/queryClient'
import type { User } from '#/state/records'
import { BasicInformation } from './BasicInformation'

const mockUpdate = jest.fn()
// Jest lifts this call above the imports and lets its factory use outside variables whose names
// begin with "mock", so `mockUpdate` has to keep that prefix.
jest.mock('#/lib/supabase', () => {
  const answer = { data: { gender: 'Female', date_of_birth: null }, error: null }
  // `eq` and `single` return the same object, so they can be chained in either order until
  // `throwOnError` gives the answer.
  const read = { eq: () => read, single: () => read, throwOnError: async () => answer }
  return {
    supabase: {
      from: () => ({
        select: () => read,
        // Hands the row to `mockUpdate` at the very end of the chain, so the test sees what would
        // be written and decides the reply.
        update: (row: object) => ({ eq: () => ({ select: () => mockUpdate(row) }) }),
      }),
    },
  }
})
jest.mock('#/state/verification/refreshProofs', () => ({ refreshProofs: jest.fn() }))
// Goes straight to the dialog, so the message can be checked without the rest of that module.
jest.mock('#/state/alertFailure', () => ({
  alertFailure: (message: string) => jest.requireActual('#/lib/dialogs').alert('Error', message),
}))
jest.mock('#/features/profiles/ProfilePhoto', () => ({ ProfilePhoto: () => null }))

const me = {
  id: 'ana',
  fullName: 'Ana Reyes',
  phoneNumber: '+12125550100',
  email: 'ana@example.com',
  verifications: { phone: true, email: true, id: false },
} as User

const fill = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text)
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))

// Its timers would outlive the tests.
afterEach(() => queryClient.clear())

test('only sound details are sent, and what is left empty stays stored', async () => {
  const show = (member: User) => (
    <QueryClientProvider client={queryClient}>
      <BasicInformation me={member} />
    </QueryClientProvider>
  )
  const { rerender } = render(show(me))
  await screen.findByText('Female')
  press('Edit Profile')
  fill('Full Name', ' ')
  fill('Phone Number', '12')
  // Has the right shape, but February has no 30th day.
  fill('Date of Birth (Optional)', '1991-02-30')
  press('Save Changes')
  expect(screen.getByText('Please enter your full name')).toBeTruthy()
  expect(screen.getByText(/Invalid phone number/)).toBeTruthy()
  expect(screen.getByText('Please enter a date as YYYY-MM-DD')).toBeTruthy()
  expect(mockUpdate).not.toHaveBeenCalled()

  fill('Full Name', 'Ana Silva')
  // News of the member doesn't take away what is being typed.
  rerender(show({ ...me, fullName: 'Ana R.' }))
  fill('Phone Number', '(212) 555-0101')
  fill('Gender (Optional)', '')
  fill('Date of Birth (Optional)', '')
  // No error, yet no row was changed either: this must count as a failure.
  mockUpdate.mockResolvedValue({ data: [], error: null })
  jest.spyOn(console, 'error').mockImplementation()
  press('Save Changes')
  await waitFor(() => expect(firstDialog()?.message).toBe('Failed to update profile'))
  // An undefined field is left out when the row is sent as JSON, so the emptied gender stays
  // "Female" in the database.
  expect(mockUpdate).toHaveBeenCalledWith({
    full_name: 'Ana Silva',
    phone_number: '+12125550101',
    gender: undefined,
    date_of_birth: undefined,
  })
  // The form stays open after a failure and keeps the typed name, not the "Ana R." that came in
  // meanwhile.
  expect(screen.getByLabelText('Full Name').props.value).toBe('Ana Silva')
})
