/** Browsers know Android's name for it only there. */
export const mediumFont = "sans-serif-medium, 'Helvetica Neue', 'Trebuchet MS', sans-serif"
