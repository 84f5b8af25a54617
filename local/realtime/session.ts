/*
 * Handles one client's messages: parses the text, acts on its event and answers through `send`.
 * Joined channels are kept both in the session's own map, by topic, and in the set shared with the
 * change feed, so `join` and `leave` must change the two together. The feed reads a channel's
 * caller from that set, so a renewed token takes effect without a new join. Expired or refused
 * tokens end a channel through `fail`.
 */
import { callerFromToken } from '../caller'
import type { Caller, Keys } from '../platform'
import type { Channel } from './channel'
import type { ListenerRequest, readListeners } from './listeners'

const MAX_CHANNELS = 100

type Payload = Record<string, unknown>

interface Message {
  joinRef: string | null
  ref: string | null
  topic: string
  event: string
  payload: Payload
}

interface Context {
  keys: Keys
  /** Every joined channel of every client. */
  channels: Set<Channel>
  readListeners: (requests: ListenerRequest[], caller: Caller) => ReturnType<typeof readListeners>
}

interface Joined {
  joinRef: string | null
  channel: Channel
}

/** One client's side of the protocol: it joins channels, renews its token, leaves. */
export function openSession(
  context: Context,
  visitor: Caller,
  version: string,
  send: (text: string) => void,
) {
  const joined = new Map<string, Joined>()

  // The payload must already be JSON, as it is pasted in unchanged. Protocol versions starting
  // with `1.` get an object, others an array in the order join ref, ref, topic, event, payload.
  const frame = (
    joinRef: string | null,
    ref: string | null,
    topic: string,
    event: string,
    payload: string,
  ) => {
    const [join, own, name, kind] = [joinRef, ref, topic, event].map(part => JSON.stringify(part))
    return version.startsWith('1.')
      ? `{"topic":${name},"event":${kind},"payload":${payload},"ref":${own},"join_ref":${join}}`
      : `[${join},${own},${name},${kind},${payload}]`
  }
  const reply = ({ joinRef, ref, topic }: Message, status: 'ok' | 'error', response: Payload) =>
    send(frame(joinRef, ref, topic, 'phx_reply', JSON.stringify({ status, response })))

  // Wait for one message to finish before passing the next: a leave handled while a join is still
  // waiting would find nothing to remove, and the channel would be added afterwards. Text that
  // can't be parsed rejects the promise.
  async function receive(text: string) {
    const message = parse(text)
    switch (message.event) {
      case 'heartbeat':
        return reply(message, 'ok', {})
      case 'phx_join':
        return join(message)
      case 'access_token':
        return renew(message)
      case 'phx_leave':
        leave(message.topic)
        return reply(message, 'ok', {})
      default:
        return reply(message, 'error', { reason: `Not supported here: ${message.event}` })
    }
  }

  async function join(message: Message) {
    const { topic, joinRef, payload } = message
    // Joining a topic again replaces its channel. The old one goes first so that it doesn't count:
    // with 100 joined, a rejoin finds 99 and passes.
    leave(topic)
    if (joined.size >= MAX_CHANNELS) return reply(message, 'error', { reason: 'Too many channels' })
    try {
      const caller = payload.access_token
        ? await callerFromToken(String(payload.access_token), context.keys)
        : visitor
      const config = (payload.config ?? {}) as { postgres_changes?: ListenerRequest[] }
      const requests = config.postgres_changes ?? []
      const { listeners, accepted, problems } = await context.readListeners(requests, caller)
      const channel: Channel = {
        topic,
        caller,
        listeners,
        push: (event, content) => send(frame(joinRef, null, topic, event, content)),
      }
      // Nothing is awaited from here to the system message, so no change can reach the client
      // before the reply to its join.
      joined.set(topic, { joinRef, channel })
      context.channels.add(channel)
      reply(message, 'ok', { postgres_changes: accepted })
      tellSystem(channel, problems)
    } catch (error) {
      // The topic's earlier channel is already gone, so a refused join leaves the client without
      // one.
      reply(message, 'error', { reason: (error as Error).message })
    }
  }

  /** A listener that can never hear anything doesn't fail its channel; the client is told beside it. */
  function tellSystem(channel: Channel, problems: string[]) {
    // A channel that asked for no database changes gets no system message.
    if (channel.listeners.length === 0 && problems.length === 0) return
    const name = channel.topic.replace(/^realtime:/, '')
    for (const problem of problems) console.warn(`Realtime channel "${name}": ${problem}`)
    const payload = {
      channel: name,
      extension: 'postgres_changes',
      status: problems.length > 0 ? 'error' : 'ok',
      message: problems.join(' ') || 'Subscribed to PostgreSQL',
    }
    channel.push('system', JSON.stringify(payload))
  }

  async function renew(message: Message) {
    const { topic, payload } = message
    const entry = joined.get(topic)
    // The channel may have ended just before, for example by expiry; the token is then ignored
    // without a reply.
    if (!entry) return
    try {
      // A client that signed out sends no token and keeps a visitor's rights.
      entry.channel.caller = payload.access_token
        ? await callerFromToken(String(payload.access_token), context.keys)
        : visitor
      reply(message, 'ok', {})
    } catch (error) {
      fail(entry.channel, (error as Error).message)
    }
  }

  function leave(topic: string) {
    const entry = joined.get(topic)
    if (!entry) return
    joined.delete(topic)
    context.channels.delete(entry.channel)
  }

  /** The client joins again by itself, with the token that it has by then. */
  function fail(channel: Channel, reason: string) {
    // Leaving first means that no change follows the error. `push` still works, as it needs only
    // the socket.
    leave(channel.topic)
    channel.push('phx_error', JSON.stringify({ reason }))
  }

  return {
    receive,
    endExpired: () => {
      // Loops over a copy, because `fail` removes entries from the map.
      for (const { channel } of [...joined.values()]) {
        if (isExpired(channel.caller)) fail(channel, 'Access token has expired')
      }
    },
    close: () => {
      for (const topic of [...joined.keys()]) leave(topic)
    },
  }
}

export type Session = ReturnType<typeof openSession>

/**
 * `exp` is in seconds and the clock in milliseconds: 1700000000 ends at 1700000000000, that very
 * moment included. A token without a numeric `exp` doesn't expire.
 */
export function isExpired({ claims }: Caller): boolean {
  return typeof claims.exp === 'number' && claims.exp * 1000 <= Date.now()
}

/**
 * Accepts both message shapes whatever version the client named; missing refs become null and a
 * missing payload an empty object.
 */
function parse(text: string): Message {
  const data = JSON.parse(text)
  const [joinRef, ref, topic, event, payload] = Array.isArray(data)
    ? data
    : [data.join_ref, data.ref, data.topic, data.event, data.payload]
  if (typeof topic !== 'string' || typeof event !== 'string') throw new Error('Not a message')
  return { joinRef: joinRef ?? null, ref: ref ?? null, topic, event, payload: payload ?? {} }
}
