/*
 * Fills the database with generated daters and offers five searches by one seeker as tasks to
 * time. Seeding comes first, then the seeker's own profile, which is added through the member's
 * client.
 */
import type pg from 'pg'
import { compareSizes } from './sizes'

const CITIES = 400

/** Members from..to with a dating profile: a third live in one big city, the others are spread over many. */
const DATERS = `
  with people as (
    select gen_random_uuid() as id, i, case when i % 3 = 0 then 0 else i % ${CITIES} end as place
    from generate_series($1::int, $2::int) i
  ), accounts as (
    insert into auth.users (id, email) select id, 'dater' || i || '@example.com' from people
  ), members as (
    insert into public.users (id, full_name, email) select id, 'Dater ' || i, 'dater' || i || '@example.com' from people
  )
  insert into public.dating_profiles (user_id, age, gender, looking_for, location_city, location_country,
    location_latitude, location_longitude)
  select id, 18 + (i * 7) % 60, (array['male', 'female', 'non_binary'])[1 + i % 3],
    (array['men', 'women', 'everyone'])[1 + (i / 3) % 3], 'City ' || place || ' of many', 'Country ' || place % 20,
    (place * 37) % 120 - 60 + (i % 100) / 1000.0, (place * 53) % 340 - 170 + (i % 97) / 1000.0
  from people`

async function seed(pool: pg.Pool, from: number, to: number) {
  // One client for all of it, since the setting below holds for a single connection and another
  // from the pool wouldn't have it.
  const client = await pool.connect()
  try {
    // As a replica, the session skips ordinary triggers and foreign key checks for the rows it
    // writes.
    await client.query('set session_replication_role = replica')
    await client.query(DATERS, [from, to])
    // Refreshes the planner's statistics after the bulk insert. Vacuum can't run inside a
    // transaction, so these queries aren't wrapped in one.
    await client.query('vacuum analyze users, dating_profiles')
  } finally {
    // The connection goes back to the pool, where its next user needs triggers and key checks
    // again.
    await client.query('reset session_replication_role')
    client.release()
  }
}

export const measureDating = () =>
  compareSizes(1000, 100_000, async (backend, daters) => {
    await seed(backend.pool, 1, daters)
    const seeker = await backend.member('Seeker')
    await seeker.client.from('dating_profiles').insert({ user_id: seeker.id, age: 30 }).throwOnError()
    const find = (filters: object) => () =>
      seeker.client.rpc('discover_dating_profiles', filters).throwOnError()
    return {
      anybody: find({}),
      'women of one city': find({ wanted: 'women', city: 'City 7 of' }),
      'men of a big city': find({ wanted: 'men', city: 'City 0 of' }),
      'one age, nearby': find({ min_age: 40, max_age: 40, latitude: -23, longitude: 41, max_distance: 30 }),
      nobody: find({ min_age: 98, max_age: 99 }),
    }
  })
