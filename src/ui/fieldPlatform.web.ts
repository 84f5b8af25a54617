import type { TextInput, TextInputProps } from 'react-native'

/** Ties a field to the line under it. */
export const noteProps = (noteId: string | undefined, isWrong: boolean) => ({
  'aria-describedby': noteId,
  'aria-invalid': isWrong || undefined,
})

/** Enter is the browser's: it sends the form around the field. */
export const enterKey = (_next?: { current: TextInput | null }, _submit?: () => void): TextInputProps => ({
  blurOnSubmit: false,
})
