import { setTimeout as sleep } from 'node:timers/promises'
import pg from 'pg'
import type { Platform } from '../platform'
import { type Change, type Delivery, findListeners } from './changes'
import type { Channel } from './channel'
import { keepReadable } from './rights'
import { loadPublishedTables, type PublishedTable } from './tables'

interface Connection {
  client: pg.Client
  /** Waits until there may be changes; false when the connection is lost. */
  news: () => Promise<boolean>
}

/**
 * Follows the database's changes on a connection of its own and hands over, in order, what the channels listen
 * for and may read. Changes that happen while the connection is down are told when it is back.
 */
export async function followChanges(
  platform: Pick<Platform, 'pool' | 'connection'>,
  channels: ReadonlySet<Channel>,
  deliver: (deliveries: Delivery[]) => void,
) {
  let tables: Promise<PublishedTable[]> | undefined
  let told: string[] = []
  let stopped = false
  let connection = await connect()
  await connection.client.query('truncate realtime.changes')
  const following = follow()

  async function connect(): Promise<Connection> {
    const client = new pg.Client(platform.connection)
    let waiting = true
    let lost = false
    let wake = () => {}
    client.on('notification', ({ payload }) => {
      if (payload === 'schema') tables = undefined
      waiting = true
      wake()
    })
    const lose = () => {
      lost = true
      wake()
    }
    client.on('error', lose)
    client.on('end', lose)
    await client.connect()
    await client.query(`
      listen realtime;
      set synchronous_commit = off; set plan_cache_mode = force_generic_plan; set jit = off;
      set statement_timeout = '30s'`)
    tables = undefined
    return {
      client,
      news: async () => {
        if (!waiting && !lost) {
          await new Promise<void>(resolve => {
            wake = resolve
          })
        }
        waiting = false
        return !lost
      },
    }
  }

  async function follow() {
    while (!stopped) {
      try {
        while (await connection.news()) await tellChanges(connection.client)
        if (stopped) return
        connection = await connect()
        if (stopped) await connection.client.end()
      } catch (error) {
        if (stopped) return
        console.error('Realtime connects to the database again:', (error as Error).message)
        await connection.client.end().catch(() => {})
        await sleep(200)
      }
    }
  }

  async function tellChanges(client: pg.Client) {
    for (;;) {
      // What was told is deleted with the next look, so that a lost connection neither drops nor repeats it.
      const { rows: changes } = await client.query<Change>(
        `with told as (delete from realtime.changes where id = any ($1))
         select id, relation, type, record, old_record, to_json(happened_at) as happened_at
         from realtime.changes where id <> all ($1) order by id limit 500`,
        [told],
      )
      told = []
      if (changes.length === 0) return
      const wanted = findListeners(changes, await publishedTables(), channels)
      deliver(await keepReadable(client, wanted))
      told = changes.map(change => change.id)
    }
  }

  function publishedTables() {
    tables ??= loadPublishedTables(platform.pool).catch(error => {
      tables = undefined
      throw error
    })
    return tables
  }

  return {
    publishedTables,
    stop: async () => {
      stopped = true
      await connection.client.end()
      await following
    },
  }
}
