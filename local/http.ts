import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { getRequestListener } from '@hono/node-server'
import type { Hono } from 'hono'
import type { Backend } from './backend'

/** Serves an app and the backend's sockets on one port. */
export async function listen(app: Hono, backend: Pick<Backend, 'upgrade'>, port: number, host?: string) {
  const server = createServer(getRequestListener(app.fetch))
  // A client that reuses a connection in the moment its idle time ends would lose its request.
  server.keepAliveTimeout = 75_000
  // The server forgets these, yet waits for their end before it closes.
  const upgraded = new Set<Duplex>()
  server.on('upgrade', (request, socket, head) => {
    upgraded.add(socket)
    socket.once('close', () => upgraded.delete(socket))
    if (!backend.upgrade(request, socket, head)) socket.destroy()
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, resolve)
  })
  return {
    port: (server.address() as AddressInfo).port,
    stop: () =>
      new Promise<void>(resolve => {
        server.close(() => resolve())
        server.closeAllConnections()
        for (const socket of upgraded) socket.destroy()
      }),
  }
}
