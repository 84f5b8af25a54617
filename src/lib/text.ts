/** The first characters of a text, never half an emoji. */
export const firstCharacters = (text: string, count: number) => [...text].slice(0, count).join('')

/** The text, or its first characters followed by "..." when it is longer. */
export function shortened(text: string, count: number) {
  const first = firstCharacters(text, count)
  return first.length < text.length ? `${first}...` : text
}
