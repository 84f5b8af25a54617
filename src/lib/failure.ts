export const UNREACHABLE = 'Unable to connect. Please check your internet connection and try again.'

/** The backend's last word: the data or the rights don't allow it, and won't the next time. */
export const isRefusal = (error: unknown): error is Error =>
  /^(22|23|42501|P0001)/.test((error as { code?: string } | null)?.code ?? '')

/** Our sentences begin with a capital, those of PostgreSQL ("duplicate key value violates…") don't. */
const isSentence = (message: string) => /^\p{Lu}/u.test(message)

/** No answer came. What the backend says carries a code, and may well speak of a Mr. Fetch. */
export function isNetworkFailure(error: unknown) {
  const { code, name, message = '' } = (error ?? {}) as { code?: string; name?: string; message?: string }
  return (
    !code &&
    (name === 'FunctionsFetchError' || /network|fetch|load failed|file could not be sent/i.test(message))
  )
}

/**
 * What a member is told of a failure: that there is no connection, the backend's refusal or the app's own words, or else
 * the given sentence. A fault of the backend has no words that a member understands.
 */
export function reasonOf(error: unknown, otherwise: string) {
  if (isNetworkFailure(error)) return UNREACHABLE
  const { message } = (error ?? {}) as Partial<Error>
  if (!message) return otherwise
  // Refused requests carry a code, refused files a status.
  const hasOwnWords =
    error instanceof Error && !(error instanceof TypeError) && !('code' in error) && !('statusCode' in error)
  return hasOwnWords || (isRefusal(error) && isSentence(message)) ? message : otherwise
}
