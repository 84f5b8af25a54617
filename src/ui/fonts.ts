import type { TextStyle } from 'react-native'

/** Built into the app under its file's name (see app.json). One weight: never set `fontWeight` beside it. */
export const displayFont: TextStyle = { fontFamily: 'TethervowDisplay' }
