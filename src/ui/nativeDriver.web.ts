/** A browser has no such place. */
export const nativeDriver = false
