/*
 * Subscribes a crowd of members to inserts into one table, then writes a private and a shared note
 * in each round and compares when and by whom they were heard. The callbacks append to one list,
 * `heard`, which is never emptied; the round number in a note's text tells the rounds apart.
 * Writing and hearing happen in this one process, so their times come from the same clock and can
 * be subtracted. The subscriptions must stand before the first note is written.
 */
import path from 'node:path'
import { type Member, startTestBackend, type TestBackend } from '../../tests/backend'
import { type Figure, median } from './figures'

/**
 * With the first 5 of 30 rounds left out, the figures rest on 25 times 200, or 5000 delays.
 */
const MEMBERS = 200
const ROUNDS = 30

/** 200 members listen to one table: how long a change takes to reach each, and that nobody hears too much. */
export async function measureRealtime(): Promise<Figure[]> {
  const backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
  const heard: { member: string; body: string; at: number }[] = []
  try {
    const members = await Promise.all(
      Array.from({ length: MEMBERS }, (_, n) => backend.member(`Member ${n}`)),
    )
    await Promise.all(
      members.map(member =>
        subscribe(member, body => heard.push({ member: member.id, body, at: performance.now() })),
      ),
    )
    const delays: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      const owner = members[round % MEMBERS]?.id
      // The private note is written first: had it reached others, they would have heard it by the end.
      await write(backend, { owner, body: `private ${round}`, shared: false })
      const written = await write(backend, { owner, body: `shared ${round}`, shared: true })
      const receivers = await waitFor(() => heard.filter(({ body }) => body === `shared ${round}`), MEMBERS)
      // The first rounds warm up caches and the compiler.
      if (round >= 5) delays.push(...receivers.map(({ at }) => at - written))
      const insiders = heard.filter(({ body }) => body === `private ${round}`).map(({ member }) => member)
      // Holds just when the owner heard the note exactly once: nobody gives an empty text, and two
      // listeners give two ids with a comma between.
      if (insiders.join() !== owner) throw new Error(`A private note reached ${insiders.length} members`)
    }
    await Promise.all(members.map(({ client }) => client.removeAllChannels()))

    return [
      { what: 'until a member hears of it', value: median(delays), unit: 'ms', atMost: 100 },
      { what: 'until the last one does', value: Math.max(...delays), unit: 'ms' },
    ]
  } finally {
    await backend.stop()
  }
}

async function subscribe({ client }: Member, onNote: (body: string) => void) {
  // Gives the live connection the member's token before the channel is joined, so that row-level
  // security is applied for that member.
  await client.realtime.setAuth()
  // Settles at the first confirmation or error; a status that is neither leaves it waiting.
  await new Promise<void>((resolve, reject) => {
    client
      .channel('notes')
      .on('postgres_changes', { event: 'INSERT', schema: 'public', table: 'notes' }, change =>
        onNote(change.new.body),
      )
      .subscribe((status, error) => (status === 'SUBSCRIBED' ? resolve() : error && reject(error)))
  })
}

/** Answers when the row was committed. */
async function write({ pool }: TestBackend, note: { owner?: string; body: string; shared: boolean }) {
  await pool.query('insert into notes (owner_id, body, shared) values ($1, $2, $3)', [
    note.owner,
    note.body,
    note.shared,
  ])
  // A single statement outside a transaction commits by itself, so the row is visible to others
  // once the query has answered.
  return performance.now()
}

/**
 * Looks again every 2 ms and gives up after 10 seconds. This pace does not blur the delays, since
 * arrivals are stamped in the callbacks.
 */
async function waitFor<T>(find: () => T[], count: number): Promise<T[]> {
  const start = performance.now()
  while (find().length < count) {
    if (performance.now() - start > 10_000)
      throw new Error(`Only ${find().length} of ${count} heard a change`)
    await new Promise(resolve => setTimeout(resolve, 2))
  }
  return find()
}
