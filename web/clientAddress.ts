import { getConnInfo } from '@hono/node-server/conninfo'
import type { Context } from 'hono'

/** Who is asking. Of a proxy's list only the last entry is its own word; the others are the client's. */
export function clientAddress(c: Context, proxyHeader?: string): string {
  const named = proxyHeader && c.req.header(proxyHeader)?.split(',').at(-1)?.trim()
  if (named) return named
  try {
    return getConnInfo(c).remote.address ?? 'unknown'
  } catch {
    // Called in the same process, without a connection.
    return 'unknown'
  }
}
