export const UNREACHABLE = 'Unable to connect. Please check your internet connection and try again.'

/** The backend's last word: the data or the rights don't allow it, and won't the next time. */
export const isRefusal = (error: unknown): error is Error =>
  /^(22|23|42501|P0001)/.test((error as { code?: string } | null)?.code ?? '')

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

/** No answer came. What the backend says carries a code, and may well speak of a Mr. Fetch. */
export function isNetworkFailure(error: unknown) {
  const { code, name, message = '' } = (error ?? {}) as { code?: string; name?: string; message?: string }
  return (
    !code &&
    (name === 'FunctionsFetchError' || /network|fetch|load failed|file could not be sent/i.test(message))
  )
}

/** The same as `reasonOf`, and that it was the connection where it was: for what a member sends and waits for. */
export const whatHappened = (error: unknown, otherwise: string) =>
  isNetworkFailure(error) ? UNREACHABLE : reasonOf(error, otherwise)
