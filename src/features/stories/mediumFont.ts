/**
 * Names Android's medium sans-serif; web bundles take the longer list instead.
 */
export const mediumFont = 'sans-serif-medium'
