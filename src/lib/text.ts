/** The first characters of a text, never half an emoji. */
export const firstCharacters = (text: string, count: number) => [...text].slice(0, count).join('')

/** A name from the database as people write it: "end_relationship" is "end relationship". */
export const inWords = (name: string) => name.replaceAll('_', ' ')

/** Every word with a capital. */
export const capitalized = (text: string) => text.replace(/(^|\s)\S/g, start => start.toUpperCase())

/** "out_with_friends" is "Out With Friends". */
export const inTitleCase = (name: string) => capitalized(inWords(name))

/** "prefer_not_to_say" is "Prefer not to say". */
export const asSentence = (name: string) => name.charAt(0).toUpperCase() + inWords(name.slice(1))

/** "12,345", whatever the device's language. */
export const inFigures = (count: number) => count.toLocaleString('en-US')

/** "1 match", "2 matches". */
export const counted = (count: number, one: string, several: string) =>
  `${inFigures(count)} ${count === 1 ? one : several}`
