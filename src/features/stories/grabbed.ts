import type { ViewStyle } from 'react-native'

/** For what a finger or mouse moves about: the browser leaves the touch alone. */
export const grabbed = { cursor: 'grab', touchAction: 'none' } as unknown as ViewStyle
