/*
 * Hands the gradient's text to the browser as CSS `background-image`, under the same function
 * name.
 */
import type { ViewStyle } from 'react-native'

export const gradient = (course: string) => ({ backgroundImage: `linear-gradient(${course})` }) as ViewStyle
