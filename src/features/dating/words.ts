/** Stored options as they are read: "out_with_friends" is "Out With Friends". */
export const inTitleCase = (value: string) =>
  value.replace(/_/g, ' ').replace(/\b[a-z]/g, letter => letter.toUpperCase())

/** "prefer_not_to_say" is "Prefer not to say". */
export const asSentence = (value: string) => value.charAt(0).toUpperCase() + value.slice(1).replace(/_/g, ' ')
