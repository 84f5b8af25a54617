import type { ViewStyle } from 'react-native'

/** A ground that runs from one colour into others, as CSS writes it: `gradient('160deg, #123, #456')`. */
export const gradient = (course: string): ViewStyle => ({
  experimental_backgroundImage: `linear-gradient(${course})`,
})
