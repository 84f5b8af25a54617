/** The phone's router knows the whole way. */
export const goBackInHistory = (): boolean | string => false
