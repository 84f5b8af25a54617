/*
 * Runs the samples against a real test backend: adds them, looks at them as a signed-in member,
 * deletes them and checks what is left. The steps share one installation and build on each other,
 * so their order matters.
 */
import { startTestBackend, type TestBackend } from '../../tests/backend'
import { addSamples } from './samples'

let installation: TestBackend
beforeAll(async () => {
  installation = await startTestBackend()
})
afterAll(() => installation.stop())

test('a new installation has a community, which can be deleted again', async () => {
  const robin = await installation.member('Robin')
  await addSamples(installation.backend, robin.email)
  // The second call finds sample users and returns early, which shows that a repeated start
  // neither fails nor adds anything twice.
  await addSamples(installation.backend, robin.email)

  const relationship = await robin.client.from('relationships').select('status').eq('user_id', robin.id)
  expect(relationship.data).toEqual([{ status: 'verified' }])
  const { data: posts } = await robin.client.from('feed_posts').select('media_urls')
  const [picture] = posts?.flatMap(({ media_urls }) => media_urls ?? []) ?? []
  // Fetches the address itself, so a stored file that can't be opened fails here even if the post
  // is right.
  expect((await fetch(picture)).headers.get('content-type')).toBe('image/webp')
  await robin.client.from('dating_profiles').insert({ user_id: robin.id, age: 30 }).throwOnError()
  const { data: offered } = await robin.client.rpc('discover_dating_profiles')
  expect(offered.profiles.length).toBeGreaterThan(3)

  const { pool } = installation.backend.platform
  // Only the accounts are deleted directly; the next check relies on the database removing their
  // `public.users` rows with them.
  await pool.query('delete from auth.users where id in (select id from public.users where is_sample_user)')
  const left = await pool.query('select id from public.users where id <> private.assistant_id()')
  expect(left.rows).toEqual([{ id: robin.id }])

  // What stays keeps its pictures.
  const grey = await pool.query(
    `select shown.picture from (
       select image_url as picture from advertisements union select unnest(media_urls) from posts
     ) shown join storage.objects o on o.name = split_part(shown.picture, '/media/', 2)
     where o.owner_id is distinct from $1`,
    [robin.id],
  )
  // An empty result means that each stored picture still shown in an advertisement or post belongs
  // to Robin. `is distinct from` also catches files without an owner, which `<>` would pass over.
  expect(grey.rows).toEqual([])
})
