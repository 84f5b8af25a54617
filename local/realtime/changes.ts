import type { Role } from '../platform'
import type { ChangeType, Channel, Listener } from './channel'
import type { PublishedTable } from './tables'

export type Row = Record<string, unknown>

/** A change as the database wrote it down. */
export interface Change {
  id: string
  relation: number
  type: ChangeType
  record: Row | null
  old_record: Row | null
  happened_at: string
}

/** A change on its way to one channel. */
export interface Delivery {
  change: Change
  table: PublishedTable
  channel: Channel
  listeners: Listener[]
}

/** Who asked for these changes. Their rights to the rows are not looked at yet. */
export function findListeners(
  changes: Change[],
  tables: PublishedTable[],
  channels: Iterable<Channel>,
): Delivery[] {
  const listening = [...channels]
  return changes.flatMap(change => {
    const table = tables.find(known => known.oid === change.relation)
    if (!table) return []
    return listening.flatMap(channel => {
      const listeners = channel.listeners.filter(listener =>
        isMeant(listener, change, table, channel.caller.role),
      )
      return listeners.length > 0 ? [{ change, table, channel, listeners }] : []
    })
  })
}

function isMeant(listener: Listener, change: Change, table: PublishedTable, role: Role): boolean {
  if (listener.event !== '*' && listener.event !== change.type) return false
  if (listener.schema !== '*' && listener.schema !== table.schema) return false
  if (listener.table && listener.table !== table.name) return false
  const { filter } = listener
  if (!filter) return true
  const column = table.columns.find(known => known.name === filter.column)
  // A filter on a hidden column would tell its value. Of a deleted row only the identity is known.
  if (!column?.readers.includes(role)) return false
  if (change.type === 'DELETE' && !table.fullIdentity && !column.inKey) return false
  return filter.matches((change.record ?? change.old_record)?.[column.name])
}

/** What a role is told of a change: the columns that it may select. */
export function describeChange({ change, table }: Pick<Delivery, 'change' | 'table'>, role: Role): string {
  const columns = table.columns.filter(column => column.readers.includes(role))
  const pick = (row: Row, names: typeof columns) =>
    Object.fromEntries(names.map(({ name }) => [name, row[name]]))
  // Nobody's rights to an old row can be checked any more, so of a secured table it is only named.
  const identity = table.fullIdentity && !table.secured ? columns : columns.filter(column => column.inKey)
  return JSON.stringify({
    schema: table.schema,
    table: table.name,
    commit_timestamp: change.happened_at,
    type: change.type,
    columns: columns.map(({ name, type }) => ({ name, type })),
    ...(change.record && { record: pick(change.record, columns) }),
    ...(change.old_record && { old_record: pick(change.old_record, identity) }),
    errors: null,
  })
}
