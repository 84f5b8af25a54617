/*
 * Fills a backend with made-up members and times `search_users` for many kinds of text, among 1000
 * members and among 100,000. `seed` builds name tables on one connection and draws the members
 * from them by arithmetic, so the same numbers give the same names on every run. `measureSearch`
 * then takes one seeded member and cuts the search texts from that person's own name, which
 * ensures that most have something to find. `compareSizes` does the asking and matches the
 * questions of both backends by their names.
 */
import type pg from 'pg'
import { compareSizes } from './sizes'

// Made of syllables, so that names repeat about as often as they do among people. The tables belong to one
// connection, so each that seeds has its own.
const NAMES = `
  create temp table if not exists syllables as select unnest(array['an','bel','cor','da','el','fin','gor','ha','il','jo','ka','lu',
    'mar','no','ol','pe','quin','ro','sa','ti','ul','vi','wen','xa','yo','ze']) as part;
  create temp table if not exists first_names as select initcap(a.part || b.part) as name, row_number() over () - 1 as n
    from syllables a, syllables b;
  create temp table if not exists last_names as select initcap(a.part || b.part || c.part) as name, row_number() over () - 1 as n
    from syllables a, syllables b, syllables c`

// Members from..to; every third is registered with the next one, every tenth with somebody without an account.
const MEMBERS = `
  with people as (
    select gen_random_uuid() as id, i, f.name || ' ' || l.name as full_name, lower(f.name || i) as username
    from generate_series($1::int, $2::int) i
      join first_names f on f.n = (i * 7919) % 676 join last_names l on l.n = (i::bigint * 104729) % 17576
  ), accounts as (
    insert into auth.users (id, email) select id, username || '@example.com' from people
  ), members as (
    insert into public.users (id, full_name, username, email, phone_number)
    select id, full_name, username, username || '@example.com', '+1' || 2000000000 + i from people
  ), settings as (
    insert into public.user_settings (user_id, privacy_settings)
    select id, case when i % 10 = 5 then '{"profileVisibility": "private"}'::jsonb end from people
  )
  insert into public.relationships (user_id, partner_user_id, partner_name, partner_phone, type, status)
  select p.id, other.id, coalesce(other.full_name, 'Absent ' || p.full_name), '+1' || 3000000000 + p.i, 'serious', 'verified'
  from people p left join people other on p.i % 10 <> 0 and other.i = p.i + 1
  where p.i % 3 = 0 or p.i % 10 = 0`

/**
 * Both ends are included: 1 to 1000 makes 1000 members.
 */
export async function seed(pool: pg.Pool, from: number, to: number) {
  const client = await pool.connect()
  try {
    // Without the triggers that give each new account its records one by one.
    await client.query('set session_replication_role = replica')
    // Must run on the same connection as the members' statement, which reads these tables. The 26
    // syllables give 26 × 26 = 676 first names and 26 × 26 × 26 = 17,576 last names, the very
    // divisors used there; with others, some members would find no name and drop out, or some
    // names would go unused.
    await client.query(NAMES)
    // Number 3 is registered with number 4, and number 10 with an absent partner; 30 fits both
    // rules and gets the absent one. The `bigint` matters: 100,000 × 104,729 does not fit into an
    // `int`.
    await client.query(MEMBERS, [from, to])
    // Stands alone, without a transaction around it, because Postgres refuses to vacuum inside
    // one.
    await client.query('vacuum analyze users, user_settings, relationships')
  } finally {
    // The setting belongs to the connection and would outlive the release, leaving triggers off
    // for whoever gets it from the pool next.
    await client.query('reset session_replication_role')
    client.release()
  }
}

export const measureSearch = () =>
  compareSizes(1000, 100_000, async (backend, members) => {
    await seed(backend.pool, 1, members)
    const searcher = await backend.member('Searcher')
    // The space picks a seeded member, as the name `Searcher` has none.
    const { rows } = await backend.pool.query(
      `select full_name, username, phone_number from users where full_name like '% %' order by username limit 1`,
    )
    const [person] = rows
    // For "Anbel Cordael" the last name becomes "cordael", its part "orda", and the two letters of
    // the first name "an". Last names have at least six letters, so the part always has four.
    const [first, last] = person.full_name.toLowerCase().split(' ')
    const search = (text: string) => () =>
      searcher.client.rpc('search_users', { search_query: text }).throwOnError()
    return {
      'a full name': search(`${first} ${last}`),
      'a first name': search(first),
      'a last name': search(last),
      'part of a name': search(last.slice(1, 5)),
      'two letters': search(first.slice(0, 2)),
      'the last name first': search(`${last} ${first}`),
      'parts of both names': search(`${last.slice(0, 3)} ${first.slice(0, 3)}`),
      'two letters of both names': search(`${last.slice(0, 2)} ${first.slice(0, 2)}`),
      'a name and another one': search(`${first} qqqqq`),
      'a username': search(person.username),
      'a phone number': search(person.phone_number),
      'no such name': search('qqqqq'),
    }
  })
