import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { callerFromToken } from '../caller'
import type { Caller, Platform } from '../platform'
import { type Delivery, describeChange } from './changes'
import type { Channel } from './channel'
import { followChanges } from './feed'
import { type ListenerRequest, readListeners } from './listeners'
import { isExpired, openSession, type Session } from './session'

const PATH = '/realtime/v1/websocket'
const LARGEST_MESSAGE = 256 * 1024
/** Clients send a heartbeat every 25 seconds. */
const SILENCE_MS = 75_000
/** A client that reads this much slower than it is written to is let go; it connects again. */
const LARGEST_BACKLOG = 16 * 1024 * 1024

interface Connection {
  session: Session
  heardAt: number
}

/** Tells clients over a socket which rows changed, as far as each may read them. */
export async function startRealtime(platform: Platform) {
  const channels = new Set<Channel>()
  const connections = new Map<WebSocket, Connection>()
  const server = new WebSocketServer({ noServer: true, maxPayload: LARGEST_MESSAGE })
  const feed = await followChanges(platform, channels, deliver)

  const context = {
    keys: platform.keys,
    channels,
    readListeners: async (requests: ListenerRequest[], { role }: Caller) =>
      readListeners(requests, role, await feed.publishedTables(), platform.pool),
  }

  function welcome(socket: WebSocket, visitor: Caller, version: string) {
    const session = openSession(context, visitor, version, text => {
      if (socket.bufferedAmount > LARGEST_BACKLOG) socket.terminate()
      else socket.send(text)
    })
    const connection = { session, heardAt: Date.now() }
    connections.set(socket, connection)

    // One after another: a client may leave a channel while it is still joining it.
    let turn = Promise.resolve()
    socket.on('message', (data, isBinary) => {
      connection.heardAt = Date.now()
      if (isBinary) return
      turn = turn.then(() => session.receive(String(data))).catch(() => socket.close(1008, 'Not understood'))
    })
    socket.on('error', () => socket.terminate())
    socket.on('close', () => {
      connections.delete(socket)
      turn.finally(session.close)
    })
  }

  const sweep = setInterval(() => {
    for (const [socket, { session, heardAt }] of connections) {
      session.endExpired()
      if (Date.now() - heardAt > SILENCE_MS) socket.terminate()
    }
  }, 1000)

  return {
    /** Takes a request to become a socket; false when its path is another's. */
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer): boolean => {
      const [path, query] = (request.url ?? '').split('?')
      if (path !== PATH) return false
      const parameters = new URLSearchParams(query)
      socket.on('error', () => socket.destroy())
      callerFromToken(parameters.get('apikey') ?? '', platform.keys).then(
        visitor =>
          server.handleUpgrade(request, socket, head, client =>
            welcome(client, visitor, parameters.get('vsn') ?? '1.0.0'),
          ),
        () => socket.end('HTTP/1.1 401 Unauthorized\r\nConnection: close\r\n\r\n'),
      )
      return true
    },
    stop: async () => {
      clearInterval(sweep)
      for (const socket of connections.keys()) socket.terminate()
      await feed.stop()
    },
  }
}

function deliver(deliveries: Delivery[]) {
  // Many receive the same change: it is written out once for each role.
  const written = new Map<string, string>()
  for (const delivery of deliveries) {
    const { change, channel, listeners } = delivery
    if (isExpired(channel.caller)) continue
    const key = `${change.id} ${channel.caller.role}`
    const data = written.get(key) ?? describeChange(delivery, channel.caller.role)
    written.set(key, data)
    const ids = JSON.stringify(listeners.map(listener => listener.id))
    channel.push('postgres_changes', `{"ids":${ids},"data":${data}}`)
  }
}
