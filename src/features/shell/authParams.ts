export interface AuthParams {
  code: string | null
  accessToken: string | null
  refreshToken: string | null
  typeRecovery: boolean
}

/** What an account link carries, in its query or behind its "#". */
export function parseAuthParams(link: string): AuthParams {
  const [, query = ''] = /\?([^#]*)/.exec(link) ?? []
  const [, hash = ''] = /#(.*)/s.exec(link) ?? []
  const inQuery = new URLSearchParams(query)
  const inHash = new URLSearchParams(hash)
  const token = (name: string) => inHash.get(name) ?? inQuery.get(name)
  return {
    code: inQuery.get('code') ?? inHash.get('code'),
    accessToken: token('access_token'),
    refreshToken: token('refresh_token'),
    typeRecovery:
      link.includes('type=recovery') || [inHash, inQuery].some(values => values.get('type') === 'recovery'),
  }
}

/** Whose session an access token opens, as it says itself; the backend checks it. */
export function memberOf(accessToken: string): string | null {
  try {
    const payload = accessToken.split('.')[1] ?? ''
    return JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/'))).sub ?? null
  } catch {
    return null
  }
}
