/** The whole number that a text begins with: "25.7" is 25. Null where there is none. */
export function wholeNumber(text: string): number | null {
  const number = Number.parseInt(text, 10)
  return Number.isNaN(number) ? null : number
}

/** The number that a text begins with, with a point or a comma; 0 where there is none. */
export const decimalNumber = (text: string) => Number.parseFloat(text.replace(',', '.')) || 0
