import { Hono } from 'hono'

const PATIENCE_MS = 5000

/** For whoever watches over this server: whether the database behind it answers what visitors ask. */
export function health(backendUrl: string, publishableKey: string): Hono {
  return new Hono().get('/health', async c => {
    const isAnswering = await fetch(`${backendUrl}/rest/v1/legal_documents?select=id&limit=1`, {
      headers: { apikey: publishableKey },
      signal: AbortSignal.timeout(PATIENCE_MS),
    }).then(
      response => response.ok,
      () => false,
    )
    c.header('Cache-Control', 'no-store')
    return c.json({ database: isAnswering ? 'answers' : 'is silent' }, isAnswering ? 200 : 503)
  })
}
