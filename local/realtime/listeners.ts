/*
 * Checks the listeners that a client asks for against the published tables and builds the usable
 * ones. A request gets its id before it is checked, and a failure becomes a sentence in `problems`
 * instead of ending the rest.
 */
import type pg from 'pg'
import type { Role } from '../platform'
import type { ChangeType, Listener } from './channel'
import { readFilter } from './filter'
import type { PublishedTable } from './tables'

const EVENTS: (ChangeType | '*')[] = ['INSERT', 'UPDATE', 'DELETE', '*']

/** A listener as the client asks for it. It compares the answer with what it sent, so both keep its words. */
export interface ListenerRequest {
  event?: string
  schema?: string
  table?: string
  filter?: string
}

/**
 * One counter for all channels, so no two listeners of this process share an id.
 */
let lastId = 0

/** The listeners that can work, and a sentence for each that can't. */
export async function readListeners(
  requests: ListenerRequest[],
  role: Role,
  tables: PublishedTable[],
  pool: pg.Pool,
) {
  const listeners: Listener[] = []
  const problems: string[] = []
  // Refused requests get an id and stay in the answer too, so it matches what was sent in number
  // and order.
  const accepted = requests.map(request => ({ ...request, id: ++lastId }))
  for (const request of accepted) {
    try {
      listeners.push(await readListener(request, role, tables, pool))
    } catch (error) {
      problems.push((error as Error).message)
    }
  }
  return { listeners, accepted, problems }
}

async function readListener(
  request: ListenerRequest & { id: number },
  role: Role,
  tables: PublishedTable[],
  pool: pg.Pool,
): Promise<Listener> {
  const event = EVENTS.find(known => known === request.event?.toUpperCase())
  if (!event) throw new Error(`No such event: ${request.event}`)
  const schema = request.schema ?? 'public'
  const listener = { id: request.id, event, schema }
  if (!request.table || request.table === '*') {
    if (request.filter) throw new Error('A filter needs a table.')
    return listener
  }
  const table = tables.find(known => known.schema === schema && known.name === request.table)
  if (!table) throw new Error(`Table ${schema}.${request.table} is not in the publication supabase_realtime.`)
  if (!request.filter) return { ...listener, table: table.name }
  // A column that the role can't read counts as missing; a filter on it would reveal its values by
  // which events arrive.
  const columns = table.columns.filter(column => column.readers.includes(role))
  return { ...listener, table: table.name, filter: await readFilter(request.filter, columns, pool) }
}
