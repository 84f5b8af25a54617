import type { IncomingMessage } from 'node:http'
import path from 'node:path'
import type { Duplex } from 'node:stream'
import { Hono } from 'hono'
import pg from 'pg'
import { authApi } from './auth/api'
import { anyOrigin } from './cors'
import { holdDataFolder } from './dataFolder'
import { functionsApi } from './functions/api'
import { startJobs } from './jobs/jobs'
import { loadKeys } from './keys'
import { migrate } from './migrate'
import type { Platform } from './platform'
import { startPostgres } from './postgres'
import { startRealtime } from './realtime/realtime'
import { restApi } from './rest/api'
import { storageApi } from './storage/api'
import { Turns } from './turns'

interface BackendOptions {
  dataDir: string
  projectDir: string
  databaseUrl?: string
  durable?: boolean
  /** Where the backend will be reached, without a trailing slash. */
  url: () => string
  /** Settings for server functions, beside the backend's own address and keys. */
  functionEnv?: Record<string, string>
  sendMail?: Platform['sendMail']
  landingPlaces?: string[]
  proxyHeader?: string
}

/** The hosted backend's protocols on one Hono app and one socket path, on a database of its own. */
export async function startBackend(options: BackendOptions) {
  const letGo = await holdDataFolder(path.resolve(options.dataDir))
  const database = await startPostgres(options).catch(error => {
    letGo()
    throw error
  })
  await migrate(database.connection, options.projectDir, options.dataDir).catch(async error => {
    await database.stop()
    letGo()
    throw error
  })
  const keys = await loadKeys(options.dataDir)
  const openPool = (size: pg.PoolConfig) => {
    const pool = new pg.Pool({ ...database.connection, ...size })
    // A connection that breaks while idle is replaced by the pool; unheard, its error would end the process.
    pool.on('error', error => {
      if (!pool.ending) console.error('Database connection lost:', error.message)
    })
    // Of a connection in use the pool hears nothing; there the query that fails tells whoever waits for it.
    pool.on('connect', client => client.on('error', () => {}))
    return pool
  }
  const pool = openPool({ max: 20 })
  const visitorPool = openPool({ max: 4, connectionTimeoutMillis: 10_000 })

  const platform: Platform = {
    pool,
    visitorPool,
    turns: new Turns(),
    connection: database.connection,
    keys,
    filesDir: path.resolve(options.dataDir, 'files'),
    projectDir: options.projectDir,
    url: options.url,
    sendMail: options.sendMail,
    landingPlaces: options.landingPlaces ?? [],
    proxyHeader: options.proxyHeader,
    functionEnv: () => ({
      ...options.functionEnv,
      SUPABASE_URL: options.url(),
      SUPABASE_ANON_KEY: keys.publishable,
      SUPABASE_SERVICE_ROLE_KEY: keys.service,
    }),
  }

  const app = new Hono()
  // Only for these: the app's other pages on this origin, such as the mailbox, are nobody else's to read.
  app.use('/:protocol{auth|rest|storage|functions}/v1/*', anyOrigin())
  app.route('/auth/v1', authApi(platform))
  app.route('/rest/v1', restApi(platform))
  app.route('/storage/v1', storageApi(platform))
  app.route('/functions/v1', functionsApi(platform))
  const realtime = await startRealtime(platform)
  const jobs = await startJobs(platform)

  return {
    app,
    platform,
    databaseAddress: database.address,
    /** Takes over a WebSocket request for /realtime/v1/websocket; false when the path is another's. */
    upgrade: (request: IncomingMessage, socket: Duplex, head: Buffer) =>
      realtime.upgrade(request, socket, head),
    stop: async () => {
      await Promise.all([realtime.stop(), jobs.stop()])
      await Promise.all([pool.end(), visitorPool.end()])
      await database.stop()
      letGo()
    },
  }
}

export type Backend = Awaited<ReturnType<typeof startBackend>>
