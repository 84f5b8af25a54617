/*
 * Runs the realtime service against a real backend and database, with supabase-js as the client.
 * Most tests subscribe through `listen`, change rows through the backend's own pool, and poll with
 * `until` for what the client has heard. One backend serves all tests, so clients and rows are
 * cleared after each. Where a test must show that something does not arrive, it waits for a later
 * event that does.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import path from 'node:path'
import { createClient, type RealtimePostgresChangesPayload, type SupabaseClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { startTestBackend, type TestBackend } from '../../tests/backend'

type Change = RealtimePostgresChangesPayload<Record<string, unknown>>
type Wish = { event: '*'; schema: 'public'; table: string; filter?: string }

const ANNA = '00000000-0000-4000-8000-00000000000a'
const BEN = '00000000-0000-4000-8000-00000000000b'

let backend: TestBackend
const clients: SupabaseClient[] = []

beforeAll(async () => {
  backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
})
afterEach(async () => {
  jest.restoreAllMocks()
  // `splice(0)` empties the shared list as it hands the clients over, so the next test starts
  // without any.
  await Promise.all(clients.splice(0).map(client => client.removeAllChannels()))
  // Unlike a deletion, this is no change that the next test could hear.
  await backend.pool.query('truncate notes, tasks, scores')
})
afterAll(() => backend.stop())

/**
 * The lifetime is in seconds, like the `exp` claim, which is why the milliseconds of `Date.now()`
 * are divided.
 */
const tokenFor = (sub: string, lifetime = 3600) =>
  new SignJWT({ role: 'authenticated', sub, exp: Math.floor(Date.now() / 1000) + lifetime })
    .setProtectedHeader({ alg: 'HS256' })
    .sign(backend.keys.jwtSecret)

async function clientOf(member?: string, lifetime?: number) {
  return clientWith({ token: member ? await tokenFor(member, lifetime) : null })
}

/** A client whose session may change under it. */
async function clientWith(session: { token: string | null }) {
  const client = createClient(backend.url, backend.keys.publishable, {
    accessToken: async () => session.token,
  })
  // Fetches the session's token now, so that the first join already carries it.
  await client.realtime.setAuth()
  clients.push(client)
  return client
}

/** Subscribes and notes down what arrives. */
async function listen(client: SupabaseClient, ...wishes: Partial<Wish>[]) {
  const events: Change[] = []
  const heardBy: number[] = []
  const statuses: string[] = []
  const system: string[] = []
  const channel = client.channel(`test-${Math.random()}`)
  // The index of the wish is noted beside each event, which shows which listener heard it. An
  // event that matches two wishes is noted twice.
  wishes.forEach((wish, i) => {
    channel.on('postgres_changes', { event: '*', schema: 'public', table: 'notes', ...wish }, change => {
      events.push(change)
      heardBy.push(i)
    })
  })
  channel.on('system', {}, payload => system.push(payload.message))
  channel.subscribe(status => statuses.push(status))
  // The server answers the join first and sends the system message after it. Waiting for both
  // means that the listeners are in place and `system[0]` can be read.
  await until(() => statuses.includes('SUBSCRIBED') && system.length > 0)
  return { channel, events, heardBy, statuses, system }
}

/**
 * Looks every 5 ms and gives up after about 3000 rounds. The error prints the condition's source,
 * which tells which wait failed.
 */
async function until(condition: () => boolean) {
  for (let waited = 0; !condition(); waited += 5) {
    if (waited > 15_000) throw new Error(`Waited in vain: ${condition}`)
    await new Promise(resolve => setTimeout(resolve, 5))
  }
}

/**
 * A body or rank left out is stored as null. The secret is set in every row, so a test can check
 * that it stays out of the events.
 */
const insert = async (values: { owner: string; shared?: boolean; body?: string; rank?: number }) =>
  (
    await backend.pool.query(
      `insert into notes (owner_id, shared, body, rank, secret) values ($1, $2, $3, $4, 'hidden') returning id`,
      [values.owner, values.shared ?? false, values.body, values.rank],
    )
  ).rows[0].id as string

// Rights are looked up on the row as it stands when a change is told, not as it was when the
// change happened. Each step therefore waits for Anna's event before the next statement; otherwise
// the shared update could be checked against a row that is private again or gone.
test('a member hears of the rows that they may read, and of no others', async () => {
  const [anna, ben, visitor] = [
    await listen(await clientOf(ANNA), {}),
    await listen(await clientOf(BEN), {}),
    await listen(await clientOf(), {}),
  ]

  const id = await insert({ owner: ANNA, body: 'private' })
  await until(() => anna.events.length === 1)
  await backend.pool.query(`update notes set shared = true, body = 'for all' where id = $1`, [id])
  await until(() => anna.events.length === 2)
  await backend.pool.query(`update notes set shared = false, body = 'private again' where id = $1`, [id])
  await until(() => anna.events.length === 3)
  await backend.pool.query('delete from notes where id = $1', [id])
  // Anna hears all four changes, Ben the update that shared the note and the deletion, the visitor
  // the deletion alone.
  await until(() => anna.events.length === 4 && ben.events.length === 2 && visitor.events.length === 1)
  expect(anna.events.map(event => event.eventType)).toEqual(['INSERT', 'UPDATE', 'UPDATE', 'DELETE'])
  expect(anna.events[0]).toMatchObject({
    schema: 'public',
    table: 'notes',
    new: { id, owner_id: ANNA, shared: false, rank: null, body: 'private' },
  })
  expect(anna.events[0]?.new).not.toHaveProperty('secret')
  // An update's old row is cut down to its key, so Ben can't learn from it what the note said
  // before it was shared.
  expect(anna.events[1]?.old).toEqual({ id })
  // Of a deleted row nobody's rights can be checked: everybody hears its key, and only that.
  expect(ben.events.map(event => [event.eventType, event.old])).toEqual([
    ['UPDATE', { id }],
    ['DELETE', { id }],
  ])
  expect(JSON.stringify(ben.events)).not.toContain('private')
  expect(visitor.events.map(event => event.eventType)).toEqual(['DELETE'])
})

// The capital letters of the first filter match only because the database rewrites the UUID in its
// own form. The last one checks that a comma within quotes doesn't split an item.
test.each([
  [`owner_id=eq.${ANNA.toUpperCase()}`, ['a3']],
  [`owner_id=neq.${ANNA}`, ['b5', 'b10']],
  ['rank=lt.5', ['a3']],
  ['rank=lte.5', ['a3', 'b5']],
  ['rank=gt.5', ['b10']],
  ['rank=gte.5', ['b5', 'b10']],
  ['rank=in.(3,10)', ['a3', 'b10']],
  ['body=in.("b5","x,y")', ['b5']],
])('filter %s', async (filter, expected) => {
  // The second listener is there to hear the last row. Changes are told in order, so once `end`
  // has arrived, whatever the first listener was to hear has arrived too.
  const { events } = await listen(await clientOf(ANNA), { filter }, { filter: 'body=eq.end' })
  await insert({ owner: ANNA, shared: true, body: 'a3', rank: 3 })
  await insert({ owner: BEN, shared: true, body: 'b5', rank: 5 })
  await insert({ owner: BEN, shared: true, body: 'b10', rank: 10 })
  await insert({ owner: ANNA, shared: true, body: 'end' })
  const bodies = () => events.map(event => (event.new as { body: string }).body)
  await until(() => bodies().includes('end'))
  // A set, because `end` comes twice when the first filter matches it as well, as it does for
  // Anna's `owner_id`.
  expect(new Set(bodies())).toEqual(new Set([...expected, 'end']))
})

test('each listener of a channel hears what it asked for', async () => {
  const { events, heardBy } = await listen(
    await clientOf(ANNA),
    { table: 'tasks', filter: 'list_id=eq.1' },
    { table: 'scores' },
    { table: 'tasks', filter: 'list_id=eq.2' },
  )
  await backend.pool.query(`insert into tasks values (1, 1, 'x'), (2, 2, 'y')`)
  await backend.pool.query(`insert into scores values (1, 'anna', 7)`)
  await until(() => heardBy.length === 3)
  await backend.pool.query('delete from tasks; delete from scores')
  await until(() => heardBy.length === 6)
  // Task 1 goes to wish 0, task 2 to wish 2 and the score to wish 1, and the deletions follow the
  // same order. The filters still work on a deletion, although the event shows only the task's id
  // and not its `list_id`.
  expect(heardBy).toEqual([0, 2, 1, 0, 2, 1])
  expect(events.slice(3).map(event => event.old)).toEqual([
    { id: 1 },
    { id: 2 },
    { id: 1, player: 'anna', points: 7 },
  ])
})

// The channel itself is still joined in these cases; the reason comes in the system message. For
// `owner_id=eq.x` it is the database's own error from casting the operand.
test.each([
  [{ table: 'unpublished_notes' }, 'not in the publication'],
  [{ filter: 'nothing=eq.1' }, 'No such column'],
  [{ filter: 'secret=eq.hidden' }, 'No such column'],
  [{ filter: 'owner_id=eq.x' }, 'invalid input syntax'],
  [{ filter: 'owner_id; drop table notes' }, 'not understood'],
])('a listener that cannot hear anything is told why: %j', async (wish, reason) => {
  // The server logs each problem as a warning too; this keeps it out of the test output until
  // `afterEach` restores the console.
  jest.spyOn(console, 'warn').mockImplementation()
  const { system } = await listen(await clientOf(ANNA), wish)
  expect(system[0]).toContain(reason)
})

test('tables published later are watched, and no longer when they are taken out', async () => {
  await backend.pool.query('alter publication supabase_realtime add table unpublished_notes')
  const { events } = await listen(await clientOf(ANNA), { table: 'unpublished_notes' })
  await backend.pool.query(`insert into unpublished_notes (body) values ('x')`)
  await until(() => events.length === 1)
  await backend.pool.query('alter publication supabase_realtime drop table unpublished_notes')
  // Internal triggers, such as those behind foreign keys, are not counted.
  const triggers = await backend.pool.query(
    `select from pg_trigger where tgrelid = 'unpublished_notes'::regclass and not tgisinternal`,
  )
  expect(triggers.rowCount).toBe(0)
})

test('no change is lost or told twice when the database connection breaks', async () => {
  const { events } = await listen(await clientOf(ANNA), {})
  await insert({ owner: ANNA, body: '0' })
  await until(() => events.length === 1)
  // Finds the feed's connection by its latest statement, which the view shows even for an idle
  // one. This query contains the same text, so its own connection has to be left out.
  await backend.pool.query(
    `select pg_terminate_backend(pid) from pg_stat_activity where query like '%realtime.changes%' and pid <> pg_backend_pid()`,
  )
  for (let i = 1; i <= 20; i++) await insert({ owner: ANNA, body: String(i) })
  // At least 21 rather than exactly: a change told twice should fail the comparison below, not
  // leave this wait hanging.
  await until(() => events.length >= 21)
  expect(events.map(event => Number((event.new as { body: string }).body))).toEqual([...Array(21).keys()])
})

test('an expired token ends the channel, which comes back with a new one', async () => {
  // Since `exp` is rounded down to a whole second, the token has between one and two seconds left,
  // enough to subscribe first.
  const session = { token: await tokenFor(ANNA, 2) }
  const client = await clientWith(session)
  const { events, statuses } = await listen(client, {})
  await until(() => statuses.includes('CHANNEL_ERROR'))
  session.token = await tokenFor(ANNA)
  await client.realtime.setAuth()
  // The first SUBSCRIBED comes from `listen`, the second from the client joining again by itself.
  await until(() => statuses.filter(status => status === 'SUBSCRIBED').length === 2)
  await insert({ owner: ANNA })
  await until(() => events.length === 1)
})

test('a new token brings its own rights, and leaving ends the events', async () => {
  const session: { token: string | null } = { token: null }
  const client = await clientWith(session)
  const { channel, events, statuses } = await listen(client, {})
  session.token = await tokenFor(BEN)
  await client.realtime.setAuth()
  // The server handles a socket's messages one after another, so once this second channel is
  // joined, the new token of the first has been dealt with.
  const other = await listen(client, {})
  await insert({ owner: BEN })
  await until(() => events.length === 1 && other.events.length === 1)
  await client.removeChannel(channel)
  expect(statuses).toContain('CLOSED')
  await insert({ owner: BEN })
  // The channel that stayed shows that the second row was told; the one that was left must still
  // have its single event.
  await until(() => other.events.length === 2)
  expect(events).toHaveLength(1)
})

test('a forged token is refused', async () => {
  // One more letter at the end spoils the signature.
  const client = await clientWith({ token: `${await tokenFor(ANNA)}x` })
  const problem = await new Promise<Error | undefined>(resolve => {
    client.channel('forged').subscribe((_status, error) => resolve(error))
  })
  expect(problem?.message).toBe('Invalid JWT')
})

test('a request to no address at all gets no socket and harms nobody', async () => {
  const socket = connect(Number(new URL(backend.url).port), '127.0.0.1')
  // Written by hand on a plain socket, because `//` can't be parsed as a URL. The request
  // afterwards shows that the server is still running.
  socket.write('GET // HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n')
  await once(socket, 'close')
  expect((await fetch(`${backend.url}/auth/v1/health`)).status).toBe(200)
})
