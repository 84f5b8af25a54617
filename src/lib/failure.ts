/** The backend's last word: the data or the rights don't allow it, and won't the next time. */
export const isRefusal = (error: unknown) =>
  /^(22|23|42501|P0001)/.test((error as { code?: string }).code ?? '')

/** Our sentences begin with a capital, those of PostgreSQL ("duplicate key value violates…") don't. */
const isSentence = (message: string) => /^\p{Lu}/u.test(message)

/**
 * What a member is told of a failure: the backend's refusal or the app's own words, or else the given sentence. A lost
 * connection and a fault of the backend have no words that a member understands.
 */
export function reasonOf(error: unknown, otherwise: string) {
  const { message } = (error ?? {}) as Partial<Error>
  if (!message) return otherwise
  // Refused requests carry a code, refused files a status.
  const hasOwnWords =
    error instanceof Error && !(error instanceof TypeError) && !('code' in error) && !('statusCode' in error)
  return hasOwnWords || (isRefusal(error) && isSentence(message)) ? message : otherwise
}
