import type { TextInputProps } from 'react-native'

export interface DialogButton {
  text: string
  /** `cancel` is also what the back button, Escape and a tap beside the dialog do. */
  style?: 'default' | 'cancel' | 'destructive'
  /** Is given what was typed, when the dialog has an input. */
  onPress?: (input: string) => unknown
}

interface DialogInput
  extends Pick<
    TextInputProps,
    'placeholder' | 'defaultValue' | 'maxLength' | 'keyboardType' | 'secureTextEntry'
  > {
  /** What to type; the title says it when this doesn't. */
  label?: string
  multiline?: boolean
  /** Only the cancel button can be pressed while nothing is typed. */
  required?: boolean
}

interface Dialog {
  title: string
  message?: string | undefined
  /** One "OK" when none are given. */
  buttons?: DialogButton[] | undefined
  input?: DialogInput | undefined
}

export interface OpenDialog extends Dialog {
  id: number
}

let waiting: readonly OpenDialog[] = []
let lastId = 0
const listeners = new Set<() => void>()

function change(next: readonly OpenDialog[]) {
  waiting = next
  for (const listener of listeners) listener()
}

const cancel = ({ buttons }: Dialog) => buttons?.find(({ style }) => style === 'cancel')?.onPress?.('')

const QUIET_MS = 1000
let quietUntil = 0

/**
 * For a member who was signed out from elsewhere, or owes a code: cancels what is open, and what their last requests
 * still bring up.
 */
export function endDialogs() {
  quietUntil = Date.now() + QUIET_MS
  const open = waiting
  change([])
  open.forEach(cancel)
}

/** Shows a dialog from anywhere. One that is already open stays until it is answered; the new one comes after it. */
export function showDialog(dialog: Dialog) {
  if (Date.now() < quietUntil) {
    cancel(dialog)
    return
  }
  lastId += 1
  change([...waiting, { ...dialog, id: lastId }])
}

/** The same in the form that alerts usually have. */
export const alert = (
  title: string,
  message?: string,
  buttons?: DialogButton[],
  options?: Pick<Dialog, 'input'>,
) => showDialog({ title, message, buttons, ...options })

/** Asks before something is done: whether the member said yes. */
export const confirm = (question: {
  title: string
  message?: string
  yes: string
  no?: string
  destructive?: boolean
}) =>
  new Promise<boolean>(resolve =>
    showDialog({
      title: question.title,
      message: question.message,
      buttons: [
        { text: question.no ?? 'Cancel', style: 'cancel', onPress: () => resolve(false) },
        {
          text: question.yes,
          style: question.destructive ? 'destructive' : 'default',
          onPress: () => resolve(true),
        },
      ],
    }),
  )

/** Removes the dialog, then does what its button says, so that what this opens comes next. */
export function answerDialog({ id }: OpenDialog, button: DialogButton | undefined, input: string) {
  if (!waiting.some(dialog => dialog.id === id)) return
  change(waiting.filter(dialog => dialog.id !== id))
  button?.onPress?.(input)
}

export function watchDialogs(listener: () => void) {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

export const firstDialog = () => waiting[0]
