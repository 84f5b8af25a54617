import type { TextStyle } from 'react-native'

/** Declared in public/index.html. */
export const displayFont: TextStyle = { fontFamily: '"Tethervow Display", Georgia, serif', fontWeight: '600' }
