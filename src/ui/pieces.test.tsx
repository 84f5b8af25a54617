/*
 * Renders the form pieces and the message modal and works them as a person would, by label, role
 * and visible text. The first test counts how often one form is sent, then looks at the password
 * field before and after it is revealed. The second writes two callbacks into an array, so that
 * their order can be checked too.
 */
import { fireEvent, render, screen } from '@testing-library/react-native'
import { Button } from './Button'
import { Field } from './Field'
import { Form } from './Form'
import MessageModal from './MessageModal'

test('a form is sent by its button and by the keyboard, and shows a password when asked', () => {
  const send = jest.fn()
  render(
    <Form onSubmit={send}>
      <Field label="Password" secureTextEntry error="Too short" />
      <Button title="Sign in" submit />
    </Form>,
  )
  const password = screen.getByLabelText('Password')
  // The keyboard and the button each send once, which makes the two calls expected below.
  fireEvent(password, 'submitEditing')
  fireEvent.press(screen.getByRole('button', { name: 'Sign in' }))
  expect(send).toHaveBeenCalledTimes(2)

  expect(password.props.secureTextEntry).toBe(true)
  fireEvent.press(screen.getByRole('button', { name: 'Show password' }))
  expect(screen.getByLabelText('Password').props.secureTextEntry).toBe(false)
  expect(screen.getByText('Too short')).toBeOnTheScreen()
})

test('the second button of a message closes it first, and needs something to do', () => {
  const order: string[] = []
  const message = {
    visible: true,
    variant: 'error',
    title: 'Failed',
    message: 'Again?',
    secondaryButtonText: 'Retry',
  }
  // Text for the second button isn't enough: without `onSecondaryPress` no "Retry" may appear.
  const { rerender } = render(<MessageModal {...message} onClose={() => order.push('close')} />)
  expect(screen.queryByText('Retry')).toBeNull()
  rerender(
    <MessageModal
      {...message}
      onClose={() => order.push('close')}
      onSecondaryPress={() => order.push('retry')}
    />,
  )
  fireEvent.press(screen.getByRole('button', { name: 'Retry' }))
  expect(order).toEqual(['close', 'retry'])
})
