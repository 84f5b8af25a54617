/*
 * Checks writes and procedure calls from the client down to the database, against one running
 * backend. The tests share its data and run in order, so what one of them changes is there for the
 * next. Several expect post 1 to have its first title, which is why the test that renames it comes
 * last.
 */
import { startBlog } from './fixture'

let blog: Awaited<ReturnType<typeof startBlog>>

beforeAll(async () => {
  blog = await startBlog()
})
afterAll(() => blog.backend.stop())

/**
 * Reads through the pool, so that a check of what was stored does not depend on the answer of the
 * request under test.
 */
const title = async (id: number) =>
  (await blog.backend.pool.query('select title from posts where id = $1', [id])).rows[0]?.title

// The second row leaves out `title` and `meta`. With `defaultToNull: false` the title takes its
// column default, while `meta` ends up null.
test('inserts return what is asked for, with embedded rows', async () => {
  const { ann } = blog
  const rows = [
    { author_id: ann.id, title: 'New', tags: ['x "y"', 'z'], meta: { n: 1 } },
    { author_id: ann.id, tags: [] },
  ]
  const { data, status } = await ann.client
    .from('posts')
    .insert(rows, { defaultToNull: false })
    .select('title, tags, meta, author:people!posts_author_id_fkey(name)')
  expect(status).toBe(201)
  expect(data).toEqual([
    { title: 'New', tags: ['x "y"', 'z'], meta: { n: 1 }, author: { name: 'Ann' } },
    { title: 'Untitled', tags: [], meta: null, author: { name: 'Ann' } },
  ])
  // An empty list is a valid insert of no rows, not an error.
  expect(await ann.client.from('posts').insert([])).toMatchObject({ status: 201, error: null })
  expect((await ann.client.from('posts').insert({ author_id: ann.id })).data).toBeNull()
})

test('a caller without the right to read a column can still write it', async () => {
  const { client, id } = blog.ann
  const people = () => client.from('people').update({ secret: 'new' }).eq('id', id)
  expect(await people()).toMatchObject({ status: 204, error: null })
  expect((await people().select('name')).data).toEqual([{ name: 'Ann' }])
  // A bare `select()` asks for all columns, and the database refuses with 42501, its code for
  // insufficient privilege. Asking for `name` alone passes because only the requested columns are
  // returned from the write.
  expect(await people().select()).toMatchObject({ status: 403, error: { code: '42501' } })
})

// The policy hides the row from the update, so the statement succeeds with zero matches instead of
// failing.
test('an update that a policy refuses changes nothing and gives no row', async () => {
  const { data, error } = await blog.bob.client.from('posts').update({ title: 'Mine' }).eq('id', 1).select()
  expect({ data, error }).toEqual({ data: [], error: null })
  expect(await title(1)).toBe('First, "light"')
})

test('a single row asked back from a change of several undoes it', async () => {
  const { error } = await blog.ann.client
    .from('posts')
    .update({ title: 'Same' })
    .gt('id', 0)
    .select()
    .single()
  // The number of rows is known only after the update has run, so the old title below shows that
  // the change was rolled back.
  expect(error?.code).toBe('PGRST116')
  expect(await title(1)).toBe('First, "light"')
})

test('upserts merge or ignore by the columns that conflict', async () => {
  const people = () => blog.backend.service().from('people')
  const bob = { email: 'bob@x', name: 'Robert' }
  const ignored = await people().upsert(bob, { onConflict: 'email', ignoreDuplicates: true }).select('name')
  // A skipped row is not returned by the insert, even though it exists.
  expect(ignored.data).toEqual([])
  const merged = await people()
    .upsert([bob, { email: 'eve@x', name: 'Eve' }], { onConflict: 'email' })
    .select('name')
  expect(merged.data).toEqual([{ name: 'Robert' }, { name: 'Eve' }])
  // Without `onConflict` the primary key decides. Columns that are not sent keep their values, so
  // the email survives, and Bob gets his name back.
  const byKey = await people().upsert({ id: blog.bob.id, name: 'Bob' }).select('name, email').single()
  expect(byKey.data).toEqual({ name: 'Bob', email: 'bob@x' })
})

test('deletes return or count what is gone, and never a whole table', async () => {
  const comments = () => blog.ann.client.from('comments')
  expect((await comments().delete().eq('text', 'Good').select('text')).data).toEqual([{ text: 'Good' }])
  expect(await comments().delete({ count: 'exact' }).eq('text', 'Thanks')).toMatchObject({
    status: 204,
    count: 1,
  })
  // Refused while the statement is being built, before anything reaches the table.
  expect(await comments().delete()).toMatchObject({ status: 400, error: { code: '21000' } })
  expect(await comments().update({ text: '' })).toMatchObject({ status: 400, error: { code: '21000' } })
})

test('numbers arrive as they were sent', async () => {
  // This is 2^53 + 1, which a JavaScript number rounds to 9007199254740992. The body is therefore
  // written by hand and the id read back as text.
  const sent = '9007199254740993'
  const { url, keys, pool } = blog.backend
  await fetch(`${url}/rest/v1/posts`, {
    method: 'POST',
    headers: { apikey: keys.service, 'content-type': 'application/json' },
    body: `{"id": ${sent}, "author_id": "${blog.ann.id}"}`,
  })
  const { rows } = await pool.query('select id::text from posts where id > 1000')
  expect(rows).toEqual([{ id: sent }])
})

test('calls procedures that give a value, rows, a table or nothing', async () => {
  const { client } = blog.ann
  // Leaving out `b` uses its default, and the sum of 11 shows that this is 10.
  expect((await client.rpc('add_up', { a: 1 })).data).toBe(11)
  expect((await client.rpc('add_up', { a: 1, b: 2 }, { get: true })).data).toBe(3)
  const tagged = await client
    .rpc('posts_tagged', { tag: 'a' })
    .select('id, author:people!posts_author_id_fkey(name)')
    .order('id', { ascending: false })
    .limit(1)
  expect(tagged.data).toEqual([{ id: 3, author: { name: 'Ann' } }])
  const counts = await client.rpc('tag_counts', {}, { count: 'exact' }).eq('tag', 'a')
  expect(counts).toMatchObject({ data: [{ tag: 'a', uses: 2 }], count: 1 })
  expect(await client.rpc('rename_post', { post_id: 1, new_title: 'Called' })).toMatchObject({
    ...{ status: 204, data: null, error: null },
  })
  // Post 1 keeps this title from here on.
  expect(await title(1)).toBe('Called')
})
