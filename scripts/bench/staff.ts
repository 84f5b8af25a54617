/*
 * Times the lists, searches and counts that staff ask for, among 1000 members and among 100,000.
 * The members come from `seed`; `seedCases` then puts reports and appeals on top, and so has to
 * run second. `asked` turns an administrator's client into named questions, each a function that
 * sends a new request when called, which lets `compareSizes` repeat them. Failed requests reject
 * instead of passing for quick answers.
 */
import type pg from 'pg'
import type { Member } from '../../tests/backend'
import { seed } from './search'
import { compareSizes } from './sizes'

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
    // Keeps ordinary triggers and foreign key checks from running for each of the many rows.
    await client.query('set session_replication_role = replica')
    // Both tables are emptied first, so that their sizes follow from the members alone, also when
    // this runs again.
    await client.query('delete from public.reported_content')
    await client.query('delete from public.ban_appeals')
    // 1000 members give 500 reports and 100 appeals, 10 of each still waiting. Among 100,000 there
    // are 1000 of each waiting, far more than the 50 that a queue shows.
    await client.query(CASES)
    await client.query('vacuum analyze reported_content, ban_appeals, user_restrictions')
  } finally {
    // Runs after a failure too, so the pool never gets the connection back with its triggers still
    // off.
    await client.query('reset session_replication_role')
    client.release()
  }
}

const asked = ({ client }: Member, email: string) => {
  const find = (search: string) => () => client.rpc('find_accounts', { search, at_most: 50 }).throwOnError()
  const findRelationships = (search: string) => () =>
    client.rpc('find_relationships', { search, at_most: 50 }).throwOnError()
  // Asks for the exact number without the rows, so the time is that of counting and not of
  // sending.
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
    'relationships by a name': findRelationships('cor'),
    'relationships, two letters': findRelationships('xa'),
    'no such relationship': findRelationships('qqqqq'),
    'counting members': count('users'),
    'reports that wait': queue('reported_content'),
    'counting reports': count('reported_content'),
    'appeals that wait': queue('ban_appeals'),
  }
}

export const measureStaff = () =>
  compareSizes(1000, 100_000, async (backend, members) => {
    await seed(backend.pool, 1, members)
    await seedCases(backend.pool)
    // Any seeded member will do, hence no order; the address is read from this backend, so the
    // search for it has a match.
    const { rows } = await backend.pool.query(`select email from users where full_name like '% %' limit 1`)
    return asked(await backend.staff('admin'), rows[0].email)
  })
