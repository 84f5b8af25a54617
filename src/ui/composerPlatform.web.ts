import type { KeyboardEvent } from 'react'
import type { TextInputProps, TextStyle } from 'react-native'

/** Enter sends, Shift and Enter begin a new line. While a character is being composed, Enter chooses it. */
export const enterSends = (send: () => void): TextInputProps & { rows: number } => ({
  rows: 1,
  enterKeyHint: 'send',
  onKeyPress: event => {
    const { key, shiftKey, nativeEvent } = event as unknown as KeyboardEvent
    if (key !== 'Enter' || shiftKey || nativeEvent.isComposing || nativeEvent.keyCode === 229) return
    event.preventDefault()
    send()
  },
})

export const growing = { fieldSizing: 'content' } as TextStyle
