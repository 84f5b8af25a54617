import { cors } from 'hono/cors'

/** Lets pages of any origin call the backend: its callers prove themselves by token, never by cookie. */
export const anyOrigin = () =>
  cors({
    origin: '*',
    allowMethods: ['GET', 'HEAD', 'POST', 'PUT', 'PATCH', 'DELETE', 'OPTIONS'],
    exposeHeaders: ['Content-Range', 'Content-Length', 'Content-Encoding', 'Accept-Ranges', 'ETag'],
    maxAge: 7200,
  })
