import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { createClient } from '@supabase/supabase-js'
import WebSocket from 'ws'
import { startBackend } from '../local/backend'
import { listen } from '../local/http'

globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket

interface Options {
  /** Defaults to the product's own; a test of the stand-in itself brings a small one. */
  projectDir?: string
  functionEnv?: Record<string, string>
}

/** A backend of a test's own, on a fresh database that is thrown away with it. */
export async function startTestBackend(options: Options = {}) {
  const dataDir = mkdtempSync(path.join(tmpdir(), 'tethervow-test-'))
  let url = ''
  const backend = await startBackend({
    projectDir: path.resolve('supabase'),
    ...options,
    dataDir,
    durable: false,
    url: () => url,
  })
  const server = await listen(backend.app, backend, 0, '127.0.0.1')
  url = `http://127.0.0.1:${server.port}`

  const clientWith = (key: string) =>
    createClient(url, key, { auth: { persistSession: false, autoRefreshToken: false } })

  return {
    url,
    backend,
    pool: backend.platform.pool,
    keys: backend.platform.keys,
    /** A client without a session. */
    visitor: () => clientWith(backend.platform.keys.publishable),
    /** A client that passes row-level security. */
    service: () => clientWith(backend.platform.keys.service),
    stop: async () => {
      await server.stop()
      await backend.stop()
      rmSync(dataDir, { recursive: true, force: true })
    },
  }
}

export type TestBackend = Awaited<ReturnType<typeof startTestBackend>>
