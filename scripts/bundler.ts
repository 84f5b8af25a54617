/*
 * Puts the development bundler behind the product's own address. Plain requests go through a Hono
 * app that fetches the answer from the bundler and adds the page settings to HTML. Upgraded
 * sockets are joined to a connection of their own instead.
 */
import type { IncomingMessage } from 'node:http'
import { connect } from 'node:net'
import type { Duplex } from 'node:stream'
import { Hono } from 'hono'
import { proxy } from 'hono/proxy'
import type { Settings } from '../src/lib/settings'

/** The app straight from the bundler, with hot reload, at the product's own address. */
export function bundlerSite(url: string, pageSettings: Partial<Settings>): Hono {
  return new Hono().all('*', async c => {
    const { pathname, search } = new URL(c.req.url)
    const answer = await proxy(`${url}${pathname}${search}`, { raw: c.req.raw }).catch(() => undefined)
    if (!answer) return c.text('The bundler is still starting. Reload in a moment.', 503)
    if (!answer.headers.get('content-type')?.startsWith('text/html')) return answer
    const page = await answer.text()
    const script = `<script>globalThis.TETHERVOW_SETTINGS=${JSON.stringify(pageSettings)}</script></head>`
    // With a function as the replacement, a $& within the settings stays as it is; in a plain
    // string it would be expanded.
    return c.html(page.replace('</head>', () => script))
  })
}

/** Passes the bundler's sockets on unchanged. */
export function bundlerSocket(url: string, request: IncomingMessage, socket: Duplex, head: Buffer) {
  const { hostname, port } = new URL(url)
  const bundler = connect(Number(port), hostname, () => {
    const headers = Object.entries(request.headers).map(([name, value]) => `${name}: ${value}`)
    // Node.js has already read the request off the socket, so it is written out again. The bytes
    // in head came right behind it and have to go next, before the pipes start.
    bundler.write(`GET ${request.url} HTTP/1.1\r\n${headers.join('\r\n')}\r\n\r\n`)
    bundler.write(head)
    bundler.pipe(socket).pipe(bundler)
  })
  // Without a listener, an error on either socket would end the whole process.
  const end = () => {
    bundler.destroy()
    socket.destroy()
  }
  bundler.on('error', end)
  socket.on('error', end)
}
