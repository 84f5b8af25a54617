import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import type { Platform } from '../platform'

export async function startRealtime(_platform: Platform) {
  return {
    upgrade: (_request: IncomingMessage, _socket: Duplex, _head: Buffer): boolean => false,
    stop: async () => {},
  }
}
