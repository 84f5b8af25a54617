import type pg from 'pg'
import { type Member, startTestBackend } from '../../tests/backend'
import { seed } from './search'

const ROUNDS = 20

/** A report of every second member and an appeal of every tenth; one in a hundred still waits. */
const CASES = `
  with people as (select id, row_number() over () as n from public.users where full_name like '% %'),
  reports as (
    insert into public.reported_content (reporter_id, reported_user_id, content_type, reason, status, created_at)
    select id, id, 'profile', 'Other', case when n % 100 = 0 then 'pending' else 'resolved' end, now() - n * interval '1 minute'
    from people where n % 2 = 0
  )
  insert into public.ban_appeals (user_id, appeal_type, reason, status, created_at)
  select id, 'full_ban', 'Not me', case when n % 100 = 0 then 'pending' else 'rejected' end, now() - n * interval '1 minute'
  from people where n % 10 = 0`

async function seedCases(pool: pg.Pool) {
  const client = await pool.connect()
  try {
    await client.query('set session_replication_role = replica')
    await client.query('delete from public.reported_content')
    await client.query('delete from public.ban_appeals')
    await client.query(CASES)
    await client.query('vacuum analyze reported_content, ban_appeals, user_restrictions')
  } finally {
    await client.query('reset session_replication_role')
    client.release()
  }
}

const asked = ({ client }: Member, email: string) => {
  const find = (search: string) => () => client.rpc('find_accounts', { search, at_most: 50 }).throwOnError()
  const count = (table: string) => () =>
    client.from(table).select('id', { count: 'exact', head: true }).throwOnError()
  const queue = (table: string) => () =>
    client
      .from(table)
      .select()
      .eq('status', 'pending')
      .order('created_at', { ascending: false })
      .limit(50)
      .throwOnError()
  return {
    'members, newest': find(''),
    'members by a name': find('cor'),
    'members by an address': find(email),
    'members, two letters': find('xa'),
    'no such member': find('qqqqq'),
    'counting members': count('users'),
    'reports that wait': queue('reported_content'),
    'counting reports': count('reported_content'),
    'appeals that wait': queue('ban_appeals'),
  }
}

/** Opens what staff work through among 100 and among 100,000 members, and prints how much longer the second takes. */
export async function measureStaff() {
  const backend = await startTestBackend()
  try {
    const admin = await backend.staff('admin')
    const measure = async () => {
      const { rows } = await backend.pool.query(`select email from users where full_name like '% %' limit 1`)
      const times: Record<string, number> = {}
      for (const [name, ask] of Object.entries(asked(admin, rows[0].email))) {
        const taken: number[] = []
        for (let round = 0; round < ROUNDS; round++) {
          const start = performance.now()
          await ask()
          taken.push(performance.now() - start)
        }
        times[name] = taken.sort((a, b) => a - b)[ROUNDS / 2] ?? 0
      }
      return times
    }
    await seed(backend.pool, 1, 100)
    await seedCases(backend.pool)
    await measure()
    const few = await measure()
    await seed(backend.pool, 101, 100_000)
    await seedCases(backend.pool)
    const many = await measure()
    console.log('What staff open, among 100 and 100,000 members:')
    for (const [name, before] of Object.entries(few)) {
      console.log(`  ${name.padEnd(22)} ${before.toFixed(1)} ms, ${many[name]?.toFixed(1)} ms`)
    }
  } finally {
    await backend.stop()
  }
}
