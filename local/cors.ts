import type { MiddlewareHandler } from 'hono'
import { cors } from 'hono/cors'

const EXPOSED = [
  ...['Content-Range', 'Content-Length', 'Content-Encoding', 'Accept-Ranges', 'ETag'],
  ...['X-Total-Count', 'Link', 'X-Supabase-Api-Version'],
].join(', ')

/**
 * Lets pages of any origin call the backend: its callers prove themselves by token, never by cookie. Every answer
 * says so, whoever asked, because a browser may keep it and show it to another page.
 */
export function anyOrigin(): MiddlewareHandler {
  const preflight = cors({
    allowMethods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE', 'OPTIONS'],
    maxAge: 7200,
  })
  return async (c, next) => {
    if (c.req.method === 'OPTIONS') return preflight(c, next)
    await next()
    // Marked in place where possible: a copied answer would travel as a stream, which doubles its time.
    try {
      mark(c.res.headers)
    } catch {
      c.res = new Response(c.res.body, c.res)
      mark(c.res.headers)
    }
  }
}

function mark(headers: Headers) {
  headers.set('Access-Control-Allow-Origin', '*')
  headers.set('Access-Control-Expose-Headers', EXPOSED)
}
