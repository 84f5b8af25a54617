import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { brotliCompressSync, gzipSync } from 'node:zlib'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { Settings } from '../src/lib/settings'

export interface SiteOptions {
  /** The folder that holds the built app. */
  distDir: string
  /** What the page must know of its surroundings. */
  pageSettings: Partial<Settings>
}

const NAMED_BY_CONTENT = /\/_expo\/static\/|[.-][0-9a-f]{32}[.@]/

/** The built app: its files, and its one page for every other address, since the app itself reads the path. */
export function site({ distDir, pageSettings }: SiteOptions): Hono {
  const page = pageWith(readFileSync(path.join(distDir, 'index.html'), 'utf8'), pageSettings)
  const headers = { ...pageHeaders(page, pageSettings), Vary: 'Accept-Encoding' }
  const packed = { br: new Uint8Array(brotliCompressSync(page)), gzip: new Uint8Array(gzipSync(page)) }

  const app = new Hono()
  const files = serveStatic({
    root: distDir,
    precompressed: true,
    // A folder is no page of the app's.
    index: '.none',
  })
  app.get('*', async (c, next) => {
    const file = isPage(c.req.path) ? undefined : await files(c, async () => {})
    if (!file) return next()
    file.headers.set('X-Content-Type-Options', 'nosniff')
    file.headers.set(
      'Cache-Control',
      NAMED_BY_CONTENT.test(c.req.path) ? 'public, max-age=31536000, immutable' : 'public, max-age=86400',
    )
    return file
  })
  app.get('*', c => {
    // A missing script answered with the page would fail with a riddle.
    if (/^\/(_expo|assets|api)\//.test(c.req.path)) return c.text('Not found', 404)
    const accepted = c.req.header('Accept-Encoding') ?? ''
    const encoding = (['br', 'gzip'] as const).find(name => accepted.includes(name))
    if (!encoding) return c.html(page, 200, headers)
    return c.body(packed[encoding], 200, {
      ...headers,
      'Content-Type': 'text/html; charset=UTF-8',
      'Content-Encoding': encoding,
    })
  })
  return app
}

const isPage = (requested: string) => requested === '/' || requested === '/index.html'

function pageWith(built: string, settings: Partial<Settings>): string {
  // Inside a script only "<" could end it early.
  const json = JSON.stringify(settings).replaceAll('<', '\\u003c')
  return built.replace('</head>', () => `<script>globalThis.TETHERVOW_SETTINGS=${json}</script></head>`)
}

function pageHeaders(page: string, settings: Partial<Settings>): Record<string, string> {
  const inline = [...page.matchAll(/<script>([\s\S]*?)<\/script>/g)].map(
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  )
  // Without a backend of its own address, pages, files and sockets all come from wherever this server is reached.
  const backend = settings.supabaseUrl ? new URL(settings.supabaseUrl).origin : undefined
  const sockets = backend ? backend.replace(/^http/, 'ws') : 'ws: wss:'
  const media = `'self' data: blob: https: ${backend ?? 'http:'}`
  const policy = {
    'default-src': "'self'",
    'script-src': `'self' ${inline.join(' ')}`,
    'style-src': "'self' 'unsafe-inline'",
    'img-src': media,
    'media-src': media,
    'font-src': "'self' data:",
    'connect-src': `'self' data: blob: ${backend ?? ''} ${sockets}`,
    'worker-src': "'self' blob:",
    'frame-src': "'self' blob:",
    'object-src': "'none'",
    'base-uri': "'none'",
    'form-action': "'self'",
    'frame-ancestors': "'none'",
  }
  return {
    'Content-Security-Policy': Object.entries(policy)
      .map(([name, sources]) => `${name} ${sources.replace(/ +/g, ' ').trim()}`)
      .join('; '),
    'Cache-Control': 'no-cache',
    'X-Content-Type-Options': 'nosniff',
    'X-Frame-Options': 'DENY',
    // Links in mails carry a token in their address; other sites must not see it.
    'Referrer-Policy': 'strict-origin-when-cross-origin',
    'Permissions-Policy': 'camera=(self), microphone=(self), geolocation=(self)',
  }
}
