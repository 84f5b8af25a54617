/** What a member is told of a failure: the backend's reason, or `otherwise` when it could not be reached. */
export const reasonOf = (error: unknown, otherwise: string) =>
  (!(error instanceof TypeError) && error instanceof Object && 'message' in error && String(error.message)) ||
  otherwise
