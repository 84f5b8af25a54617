import path from 'node:path'
import { decodeJwt } from 'jose'
import pg from 'pg'
import { asCaller } from '../../local/caller'
import type { Caller } from '../../local/platform'
import { type Member, startTestBackend, type TestBackend } from '../../tests/backend'

const ROUNDS = 3000
const CLIENTS = 50

/** What the table protocol is asked for, as SQL: 20 rows with their author. */
const SAME_SQL = `
  select coalesce(json_agg(r), '[]')::text as body from (
    select p.id, p.title, p.created_at,
      (select row_to_json(a) from (select id, name from public.people where id = p.author_id) a) as author
    from public.posts p order by p.created_at desc, p.id desc limit $1
  ) r`

/** Reads through the backend client beside the same SQL sent to the database, and prints how they compare. */
export async function measureRest() {
  const backend = await startTestBackend({ projectDir: path.resolve('local/fixture') })
  try {
    await fill(backend)
    const member = await backend.member('Reader')
    const direct = await openDirect(backend, member)
    const expected = JSON.stringify(JSON.parse((await direct.read()).rows[0].body))
    const read = async () => {
      const { data, error } = await member.client
        .from('posts')
        .select('id, title, created_at, author:people!posts_author_id_fkey(id, name)')
        .order('created_at', { ascending: false })
        .order('id', { ascending: false })
        .limit(20)
      if (error) throw new Error(`${error.code}: ${error.message}`)
      return data
    }
    if (JSON.stringify(await read()) !== expected) throw new Error('Both ways must read the same rows')

    const [api = 0, sql = 1, alone = 1] = await oneAfterAnother(read, direct.read, direct.readAlone)
    const ratio = api / sql
    console.log(
      `Table requests, 20 rows with their author: ${ms(api)}; the same SQL through pg: ${ms(sql)}; ` +
        `ratio ${ratio.toFixed(2)} (${(api / alone).toFixed(2)} where the connection is the member's own)`,
    )
    const apiRate = await allAtOnce(read)
    const sqlRate = await allAtOnce(direct.read)
    console.log(
      `${CLIENTS} clients at once, no error: ${apiRate.toFixed(0)} requests a second; ` +
        `the same SQL through pg: ${sqlRate.toFixed(0)}; ratio ${(sqlRate / apiRate).toFixed(2)}`,
    )
    await direct.close()
    return { ratio }
  } finally {
    await backend.stop()
  }
}

const ms = (time: number) => `${time.toFixed(2)} ms`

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
  const caller: Caller = { role: 'authenticated', claims: decodeJwt(member.token) }
  const alone = new pg.Client(backend.platform.connection)
  await alone.connect()
  await alone.query('set role authenticated')
  await alone.query(`select set_config('request.jwt.claims', $1, false)`, [JSON.stringify(caller.claims)])
  return {
    read: () => asCaller(backend.platform, caller, client => client.query(SAME_SQL, [20])),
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
      const start = performance.now()
      await way()
      // The first rounds warm up caches and the compiler.
      if (round >= ROUNDS / 2) times[index]?.push(performance.now() - start)
    }
  }
  return times.map(list => list.sort((a, b) => a - b)[Math.floor(list.length / 2)] ?? 0)
}

async function allAtOnce(way: () => Promise<unknown>): Promise<number> {
  const each = 60
  const start = performance.now()
  await Promise.all(
    Array.from({ length: CLIENTS }, async () => {
      for (let request = 0; request < each; request++) await way()
    }),
  )
  return (CLIENTS * each * 1000) / (performance.now() - start)
}
