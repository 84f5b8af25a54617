const SHORTEST_TOKEN = 16

/** The token of a mailed link, from the route's parameter; null for what can't be one. */
export const mailedToken = (parameter: string | string[] | undefined) =>
  typeof parameter === 'string' && parameter.length >= SHORTEST_TOKEN ? parameter : null
