/** The backend's last word: the data or the rights don't allow it, and won't the next time. */
export const isRefusal = (error: unknown) =>
  /^(22|23|42501|P0001)/.test((error as { code?: string }).code ?? '')

/** What the backend says against it, or else the given sentence: a lost connection has none of its own. */
export const refusalOr = (error: unknown, sentence: string) =>
  isRefusal(error) ? (error as Error).message : sentence
