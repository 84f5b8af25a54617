import path from 'node:path'
import { decodeJwt } from 'jose'
import pg from 'pg'
import { asCaller } from '../../local/caller'
import type { Caller } from '../../local/platform'
import { type Member, startTestBackend, type TestBackend } from '../../tests/backend'
import { type Figure, median, timeOf } from './figures'

const ROUNDS = 3000
const CLIENTS = 50

/** What the table protocol is asked for, as SQL: 20 rows with their author. */
const SAME_SQL = `
  select coalesce(json_agg(r), '[]')::text as body from (
    select p.id, p.title, p.created_at,
      (select row_to_json(a) from (select id, name from public.people where id = p.author_id) a) as author
    from public.posts p order by p.created_at desc, p.id desc limit $1
  ) r`

/** Reads through the backend client, beside the same SQL sent to the database. */
export async function measureRest(): Promise<Figure[]> {
  const backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
  try {
    await fill(backend)
    // Each with an account of their own, since one member holds only a few connections.
    const members = await Promise.all(
      Array.from({ length: CLIENTS }, (_, n) => backend.member(`Reader ${n}`)),
    )
    const [member] = members as [Member]
    const direct = await openDirect(backend, member)
    const expected = JSON.stringify(JSON.parse((await direct.read()).rows[0].body))
    const read = async ({ client }: Member) => {
      const { data, error } = await client
        .from('posts')
        .select('id, title, created_at, author:people!posts_author_id_fkey(id, name)')
        .order('created_at', { ascending: false })
        .order('id', { ascending: false })
        .limit(20)
        // Unpacking answers would take this process, which is client and server in one, longer than all the rest.
        .setHeader('accept-encoding', 'identity')
      if (error) throw new Error(`${error.code}: ${error.message}`)
      return data
    }
    if (JSON.stringify(await read(member)) !== expected) throw new Error('Both ways must read the same rows')

    const [api = 0, sql = 1, alone = 1] = await oneAfterAnother(
      () => read(member),
      () => direct.read(),
      direct.readAlone,
    )
    const apiRate = await allAtOnce(members.map(one => () => read(one)))
    const sqlRate = await allAtOnce(members.map(one => () => direct.read(one)))
    await direct.close()
    return [
      { what: 'an answer', value: api, unit: 'ms' },
      { what: 'beside the same SQL through pg', value: api / sql, unit: 'times', atMost: 2 },
      { what: "beside it on the member's own connection", value: api / alone, unit: 'times' },
      { what: `${CLIENTS} clients at once`, value: apiRate, unit: 'a second' },
      { what: 'the same SQL through pg', value: sqlRate, unit: 'a second' },
    ]
  } finally {
    await backend.stop()
  }
}

async function fill({ pool }: TestBackend) {
  await pool.query(`
    insert into people (name) select 'Person ' || n from generate_series(1, 500) n;
    insert into posts (author_id, title, created_at)
      select id, 'Post ' || n, now() - random() * interval '90 days' from people, generate_series(1, 20) n;
    create index on posts (created_at desc, id desc);
    analyze;`)
}

/** Plain `pg`. A shared connection has to become the member for each request, or no row-level security applies. */
async function openDirect({ backend }: TestBackend, member: Member) {
  const callerOf = ({ token }: Member): Caller => ({ role: 'authenticated', claims: decodeJwt(token) })
  const alone = new pg.Client(backend.platform.connection)
  await alone.connect()
  await alone.query('set role authenticated')
  await alone.query(`select set_config('request.jwt.claims', $1, false)`, [
    JSON.stringify(callerOf(member).claims),
  ])
  return {
    read: (one = member) => asCaller(backend.platform, callerOf(one), client => client.query(SAME_SQL, [20])),
    /** On a connection that is the member already. */
    readAlone: () => alone.query(SAME_SQL, [20]),
    close: () => alone.end(),
  }
}

/** Medians, taken in turns so that both meet the same machine. */
async function oneAfterAnother(...ways: (() => Promise<unknown>)[]): Promise<number[]> {
  const times: number[][] = ways.map(() => [])
  for (let round = 0; round < ROUNDS; round++) {
    for (const [index, way] of ways.entries()) {
      const time = await timeOf(way)
      // The first rounds warm up caches and the compiler.
      if (round >= ROUNDS / 2) times[index]?.push(time)
    }
  }
  return times.map(median)
}

async function allAtOnce(ways: (() => Promise<unknown>)[]): Promise<number> {
  const each = 60
  const start = performance.now()
  await Promise.all(
    ways.map(async way => {
      for (let request = 0; request < each; request++) await way()
    }),
  )
  return (ways.length * each * 1000) / (performance.now() - start)
}
