/** The system enlarges text by itself. */
export const textScale = 1
