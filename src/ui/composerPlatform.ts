import type { TextInputProps } from 'react-native'

/** A phone's Enter begins a new line; the button sends. */
export const enterSends = (_send: () => void): TextInputProps => ({})

/** The field grows with its lines by itself. */
export const growing = {}
