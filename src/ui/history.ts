/** The phone's router knows the whole way. */
export const goBackInHistory = () => false
