/*
 * Runs the functions that add, count and delete sample members against a started backend, then
 * checks their effect with plain SQL. The tests share one backend, one admin and one loaded
 * module, and they run in the order written. The first has to end with no sample members left,
 * because the second counts 14 added and 1 failed from an empty start. The last goes around the
 * module and calls the server functions as people who must be refused.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
let admin: Member
/**
 * The require sits inside a function, so importing this test doesn't load the module. openApp
 * receives the function, and the module comes back as `extra`.
 */
const modules = () =>
  require('#/features/admin/members/sampleUsers') as typeof import('#/features/admin/members/sampleUsers')
let samples: ReturnType<typeof modules>
let close: () => Promise<void>

beforeAll(async () => {
  backend = await startTestBackend()
  admin = await backend.staff('admin')
  const app = await openApp(backend, admin, { modules })
  samples = app.extra
  close = app.close
})
afterAll(async () => {
  await close()
  await backend.stop()
})

const query = async (sql: string, values: unknown[] = []) => (await backend.pool.query(sql, values)).rows

test('sample members are added once, complete, and deleted without a trace', async () => {
  const ana = await backend.member('Ana Silva')
  // Counted after Ana joins, so the same number after the deletion means that the sample accounts
  // went and hers stayed.
  const before = await query('select count(*)::int from auth.users')
  // Two admins at the same moment.
  const both = await Promise.all([samples.createSampleUsers(), samples.createSampleUsers()])
  expect(both).toMatchObject([{ success: true }, { success: true }])
  // How the two calls share the work is left open: 15 and 0 passes, and so does 9 and 6. Sixteen
  // would mean that one sample was created twice.
  expect(
    both.flatMap(({ results = [] }) => results).filter(({ status }) => status === 'created'),
  ).toHaveLength(15)
  expect(await samples.createSampleUsers()).toMatchObject({
    success: true,
    message: 'Sample members added: 0. There already: 15.',
  })
  expect(await samples.getSampleUsersCount()).toBe(samples.SAMPLE_USERS.length)

  // Inner joins make this a check for completeness: a sample without a dating profile or photo
  // drops out, and one with two photos appears twice. Either would break the list of 15 cities
  // below.
  const profiles = await query(
    `select d.*, u.phone_number, photo_url from users u join dating_profiles d on d.user_id = u.id
     join dating_photos p on p.dating_profile_id = d.id where is_sample_user order by phone_number`,
  )
  expect(profiles.map(row => row.location_city)).toEqual(
    ['Kwekwe', 'Harare', 'Bulawayo'].flatMap(city => Array(5).fill(city)),
  )
  const filled =
    'headline values mood kids work smoke drink interests prompts intention_tag local_food weekend_style'
  // The column name goes into the pair so that a failure tells which field was null.
  for (const row of profiles)
    for (const name of filled.split(' ')) expect([name, row[name]]).not.toContain(null)
  expect((await fetch(profiles[0].photo_url)).headers.get('content-type')).toBe('image/webp')

  // A real member's follow points at a sample, so the deletion has to cope with a row that
  // somebody else made.
  await ana.client.from('follows').insert({ follower_id: ana.id, following_id: profiles[0].user_id })
  expect(await samples.deleteSampleUsers()).toEqual({
    success: true,
    message: 'Sample members deleted: 15.',
  })
  expect(await samples.getSampleUsersCount()).toBe(0)
  expect(await query('select count(*)::int from auth.users')).toEqual(before)
  // The job that removes files asks for these.
  expect(
    await query(`select count(*)::int from private.discarded_files where name like '%portrait.webp'`),
  ).toEqual([{ count: 15 }])
  expect(
    await query(
      `select count(*)::int from storage.objects where name not in (select name from private.discarded_files)`,
    ),
  ).toEqual([{ count: 0 }])
}, 60_000)

test('somebody who has the address of a sample member is left alone, and sample staff outrank admins', async () => {
  // This account holds the first sample's address and also claims `is_sample` in its own metadata.
  // Neither may get it adopted as a sample or deleted.
  const [{ id }] = await query(
    `insert into auth.users (id, email, raw_user_meta_data) values (gen_random_uuid(), $1, '{"full_name": "Mallory", "is_sample": true}') returning id`,
    [samples.SAMPLE_USERS[0]?.email],
  )
  jest.spyOn(console, 'error').mockImplementation()
  const answer = await samples.createSampleUsers()
  expect(answer).toMatchObject({
    success: false,
    message: 'Sample members added: 14. Failed: 1.',
    errorDetails: expect.stringContaining('belongs to somebody else'),
  })
  await query(`update users set role = 'super_admin' where email = $1`, [samples.SAMPLE_USERS[1]?.email])
  await samples.deleteSampleUsers()
  // Sorted by full name, so the expected order holds while the second sample's name comes after
  // Mallory.
  expect(
    await query('select full_name, role from users where id = $1 or is_sample_user order by 1', [id]),
  ).toEqual([
    { full_name: 'Mallory', role: 'user' },
    { full_name: samples.SAMPLE_USERS[1]?.fullName, role: 'super_admin' },
  ])
}, 60_000)

test('nobody but admins adds or deletes sample members', async () => {
  const refused = async (who: Member, name: string) =>
    (
      await fetch(`${backend.url}/functions/v1/${name}`, {
        method: 'POST',
        headers: { authorization: `Bearer ${who.token}`, apikey: backend.keys.publishable },
        body: '{}',
      })
    ).status
  // The role stays admin here and `banned_at` alone differs, so a check of the role by itself
  // would let this member in.
  const banned = await backend.staff('admin', 'Banned')
  await query('update users set banned_at = now() where id = $1', [banned.id])
  for (const who of [await backend.member('Ben'), await backend.staff('moderator'), banned]) {
    expect(await refused(who, 'create-sample-users')).toBe(403)
    expect(await refused(who, 'delete-sample-users')).toBe(403)
    // The database procedure is called directly too, as it must refuse without help from the
    // server functions. 42501 is Postgres's code for insufficient privilege.
    expect((await who.client.rpc('delete_sample_members')).error?.code).toBe('42501')
  }
})
