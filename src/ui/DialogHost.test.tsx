/*
 * Drives the dialog functions against a mounted host and checks what is on the screen and what the
 * callers get back. A fresh host is rendered before each test, and calls that open dialogs are
 * wrapped in `act` so that the host has rendered them before the checks.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { Modal } from 'react-native'
import { alert, confirm } from '#/lib/dialogs'
import { DialogHost } from './DialogHost'

beforeEach(() => {
  render(<DialogHost />)
})

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }))
/**
 * Calls the handler that the platform would call for the back button, as there is no such button
 * to press here.
 */
const goBack = () => act(() => screen.UNSAFE_getByType(Modal).props.onRequestClose())

test('dialogs wait for one another, also those that a button opens', () => {
  act(() => {
    // "Third" is asked for while "Second" already waits, so it has to come after it.
    alert('First', 'Hello', [{ text: 'More', onPress: () => alert('Third') }])
    alert('Second')
  })
  expect(screen.getByText('First')).toBeOnTheScreen()
  expect(screen.queryByText('Second')).toBeNull()
  press('More')
  expect(screen.getByText('Second')).toBeOnTheScreen()
  press('OK')
  expect(screen.getByText('Third')).toBeOnTheScreen()
  press('OK')
  expect(screen.queryByText('Third')).toBeNull()
})

test('going back is the cancel button', async () => {
  // Assigned within `act`, and awaited only after going back has settled it.
  let answer: Promise<boolean> | undefined
  act(() => {
    answer = confirm({ title: 'Sure?', yes: 'Delete', destructive: true })
  })
  goBack()
  expect(await answer).toBe(false)
})

test('a button is given what was typed, and waits for it when it is needed', () => {
  const deleted = jest.fn()
  act(() =>
    alert(
      'Delete account',
      undefined,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete', onPress: deleted },
      ],
      {
        input: { label: 'Type DELETE', required: true },
      },
    ),
  )
  // Nothing is typed yet, so this press must have no effect and leave the dialog open for the next
  // steps.
  press('Delete')
  expect(deleted).not.toHaveBeenCalled()
  fireEvent.changeText(screen.getByLabelText('Type DELETE'), 'DELETE')
  press('Delete')
  expect(deleted).toHaveBeenCalledWith('DELETE')
})
