/*
 * Checks that stopping the listener also ends upgraded sockets, which would otherwise keep the
 * server from closing.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { Hono } from 'hono'
import { listen } from './http'

test('stops while a browser still holds a socket open', async () => {
  const upgrade = (_request: unknown, socket: { write(text: string): unknown }) => {
    socket.write('HTTP/1.1 101 Switching Protocols\r\n\r\n')
    return true
  }
  const server = await listen(new Hono(), { upgrade }, 0)
  const client = connect(server.port)
  client.write('GET / HTTP/1.1\r\nHost: localhost\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n')
  // The 101 answer shows that the upgrade has been handled, so stop meets an upgraded socket.
  await once(client, 'data')
  await server.stop()
  client.destroy()
})
