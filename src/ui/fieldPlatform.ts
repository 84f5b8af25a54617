import type { TextInput, TextInputProps } from 'react-native'

type Target = { current: TextInput | null }

/** A phone reads the note after the field by itself. */
export const noteProps = (_noteId: string | undefined, _isWrong: boolean) => ({})

/** The keyboard's own button leads through the fields; at the last one it sends the form. */
export const enterKey = (next?: Target, submit?: () => void): TextInputProps => ({
  returnKeyType: next ? 'next' : submit && 'go',
  submitBehavior: next ? 'submit' : 'blurAndSubmit',
  onSubmitEditing: next ? () => next.current?.focus() : submit,
})
