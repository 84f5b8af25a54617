import pg from 'pg'
import type { Delivery } from './changes'
import type { PublishedTable } from './tables'

interface Member {
  claims: string
  deliveries: Delivery[]
}

/**
 * Keeps the deliveries whose receiver may read the row. Channels with the same claims are one member, and all
 * members of a role are asked about a table in one statement.
 */
export async function keepReadable(client: pg.Client, deliveries: Delivery[]): Promise<Delivery[]> {
  const readable = new Set(deliveries.filter(isOpen))
  const groups = new Map<string, Map<string, Member>>()
  for (const delivery of deliveries) {
    if (readable.has(delivery) || !isCheckable(delivery)) continue
    const { caller } = delivery.channel
    const group = `${delivery.table.oid} ${caller.role}`
    const members = groups.get(group) ?? new Map<string, Member>()
    groups.set(group, members)
    const claims = JSON.stringify(caller.claims)
    const member = members.get(claims) ?? { claims, deliveries: [] }
    members.set(claims, member)
    member.deliveries.push(delivery)
  }

  for (const members of groups.values()) {
    for (const delivery of await findReadable(client, [...members.values()])) readable.add(delivery)
  }
  return deliveries.filter(delivery => readable.has(delivery))
}

async function findReadable(client: pg.Client, members: Member[]): Promise<Delivery[]> {
  const first = members[0]?.deliveries[0]
  if (!first) return []
  const keys = members.map(member => JSON.stringify(member.deliveries.map(keyOf)))
  try {
    await client.query(`prepare readable (jsonb) as ${lookupOf(first.table)}`)
    const { rows } = await client.query<{ member: number; numbers: number[] | null }>(
      `select member, numbers from realtime.readable('readable', $1, $2, $3)`,
      [first.channel.caller.role, members.map(member => member.claims), keys],
    )
    return rows.flatMap(({ member, numbers }) =>
      (numbers ?? []).flatMap(number => members[member - 1]?.deliveries[number] ?? []),
    )
  } catch (error) {
    // A statement that fails (its table may be gone) would fail again; a lost connection is for the caller.
    if ((error as pg.DatabaseError).severity !== 'ERROR') throw error
    console.error('Realtime could not check rights:', (error as Error).message)
    return []
  } finally {
    await client.query('deallocate all')
  }
}

/** No row-level security stands between this receiver and the change. */
function isOpen({ change, table, channel }: Delivery): boolean {
  const { role } = channel.caller
  const seen = table.columns.filter(column => column.readers.includes(role))
  // Nobody can be asked about a row that is gone: whoever may read the table hears its key.
  if (change.type === 'DELETE') return seen.some(column => column.inKey || !table.secured)
  return seen.length > 0 && (!table.secured || role === 'service_role')
}

function isCheckable({ change, table, channel }: Delivery): boolean {
  const key = table.columns.filter(column => column.inKey)
  return (
    change.type !== 'DELETE' &&
    key.length > 0 &&
    key.every(column => column.readers.includes(channel.caller.role))
  )
}

function keyOf({ change, table }: Delivery, number: number) {
  const key = table.columns.filter(column => column.inKey)
  return { number, ...Object.fromEntries(key.map((column, i) => [`key_${i}`, change.record?.[column.name]])) }
}

function lookupOf(table: PublishedTable): string {
  const quote = pg.escapeIdentifier
  const key = table.columns.filter(column => column.inKey)
  const types = key.map((column, i) => `key_${i} ${column.sqlType}`)
  const matches = key.map((column, i) => `t.${quote(column.name)} = wanted.key_${i}`)
  return `
    select array_agg(wanted.number)
    from jsonb_to_recordset($1) as wanted (number int, ${types.join(', ')})
    join ${quote(table.schema)}.${quote(table.name)} t on ${matches.join(' and ')}`
}
