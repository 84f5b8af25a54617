/*
 * Checks reading through the public client against a running backend filled by `startBlog`. The
 * blog is built once and shared, so the tests leave its rows alone; those that need other data
 * create tables of their own. `visitor` is nobody in particular and sees posts 1 and 2, while the
 * service client also sees the hidden post 3. Expected ids and titles follow from the rows of the
 * fixture.
 */
import type { SupabaseClient } from '@supabase/supabase-js'
import { startBlog } from './fixture'

let blog: Awaited<ReturnType<typeof startBlog>>
let visitor: SupabaseClient

beforeAll(async () => {
  // The backend must run before a client can be taken from it.
  blog = await startBlog()
  visitor = blog.backend.visitor()
})
afterAll(() => blog.backend.stop())

test('row-level security decides what a caller reads', async () => {
  // Sorted by id, because without an order the database may give rows in any sequence.
  const titles = async (client: SupabaseClient) =>
    (await client.from('posts').select('title').order('id')).data?.map(post => post.title)
  expect(await titles(visitor)).toEqual(['First, "light"', 'Second'])
  expect(await titles(blog.bob.client)).toEqual(['First, "light"', 'Second'])
  // Ann wrote the hidden post 3, so she sees it; Bob and the visitor don't.
  expect(await titles(blog.ann.client)).toEqual(['First, "light"', 'Second', 'Third'])
  expect(await titles(blog.backend.service())).toHaveLength(3)
})

// Each case gives a name, a `select` text and the object expected for post 1. Some differences are
// easily missed: a cast to text turns the id into `'1'`, and `->>` turns the size into `'3'`.
// `people` needs a hint, because posts refer to it twice and `likes` connects the two as well.
test.each<[string, string, unknown]>([
  ['aliases and casts', 'number:id::text, title', { number: '1', title: 'First, "light"' }],
  ['paths into JSON', 'meta->deep->list->1, size:meta->>size', { list: 'two', size: '3' }],
  ['a computed column', 'headline', { headline: 'FIRST, "LIGHT"' }],
  [
    'rows by the name of a foreign key',
    'people!posts_author_id_fkey(name), reviewer:people!posts_reviewer_id_fkey(name)',
    { people: { name: 'Ann' }, reviewer: { name: 'Bob' } },
  ],
  ['a row by the column that refers to it', 'author:author_id(name)', { author: { name: 'Ann' } }],
  [
    'nested rows',
    'comments(text, by:people(name))',
    {
      comments: [
        { text: 'Nice', by: { name: 'Bob' } },
        { text: 'Thanks', by: { name: 'Ann' } },
      ],
    },
  ],
  ['a count of rows', 'likes(count)', { likes: [{ count: 2 }] }],
  ['rows across a table between', 'fans:people!likes(name)', { fans: [{ name: 'Ann' }, { name: 'Bob' }] }],
  ['columns of another row', '...people!posts_author_id_fkey(author:name)', { author: 'Ann' }],
  ['rows of a view', 'people_cards!posts_author_id_fkey(label)', { people_cards: { label: 'Ann' } }],
])('selects %s', async (_, columns, expected) => {
  // `single` asks for an object, so the expected values above need no list around them.
  const { data, error } = await visitor.from('posts').select(columns).eq('id', 1).single()
  expect(error).toBeNull()
  expect(data).toEqual(expected)
})

// Bob is chosen because he wrote just one post. The key belongs to the table `people`, yet the
// view can be embedded from as if it held the key's other end.
test('a view leads on through the keys of its table', async () => {
  const { data } = await visitor
    .from('people_cards')
    .select('label, posts!posts_author_id_fkey(title)')
    .eq('label', 'Bob')
  expect(data).toEqual([{ label: 'Bob', posts: [{ title: 'Second' }] }])
})

// Comment 2, `Thanks`, answers comment 1, `Nice`. So the first has nothing above and one row
// below, the second the reverse. A missing single row is null, a missing list is empty.
test('a table that refers to itself gives the row above by column and the rows below by name', async () => {
  const { data } = await visitor
    .from('comments')
    .select('above:parent_id(text), below:comments!parent_id(text)')
    .order('id')
    .limit(2)
  expect(data).toEqual([
    { above: null, below: [{ text: 'Thanks' }] },
    { above: { text: 'Nice' }, below: [] },
  ])
})

type Query = ReturnType<ReturnType<SupabaseClient['from']>['select']>

// Each case gives a name, a filter and the ids of the posts that should pass it. In the nested
// case, the first group finds post 2, the negated one finds post 1, and post 3 fails both as it is
// hidden and above 1.
test.each<[string, (query: Query) => PromiseLike<{ data: unknown }>, number[]]>([
  ['eq', q => q.eq('title', 'Second'), [2]],
  ['neq', q => q.neq('title', 'Second'), [1, 3]],
  ['gt, lte', q => q.gt('id', 1).lte('created_at', '2024-01-02'), [2]],
  ['gte, lt', q => q.gte('id', 2).lt('id', 3), [2]],
  ['like', q => q.like('title', '%ir%'), [1, 3]],
  ['ilike', q => q.ilike('title', 's*'), [2]],
  ['likeAnyOf', q => q.likeAnyOf('title', ['S%', 'T%']), [2, 3]],
  ['match', q => q.match({ id: 1, hidden: false }), [1]],
  ['in, with what must be quoted', q => q.in('title', ['Second', 'a,b(c)']), [2]],
  ['in, empty', q => q.in('id', []), []],
  ['not in', q => q.not('id', 'in', '(1,2)'), [3]],
  ['is null', q => q.is('reviewer_id', null), [2, 3]],
  ['is not null', q => q.not('reviewer_id', 'is', null), [1]],
  ['is true', q => q.is('hidden', true), [3]],
  ['contains in an array', q => q.contains('tags', ['a']), [1, 3]],
  ['contains in JSON', q => q.contains('meta', { size: 3 }), [1]],
  ['contained by', q => q.containedBy('tags', ['a', 'z']), [2, 3]],
  ['overlaps', q => q.overlaps('tags', ['a', 'z']), [1, 3]],
  ['a path into JSON', q => q.eq('meta->deep->list->>1', 'two'), [1]],
  ['text search', q => q.textSearch('title', 'second | third', { config: 'english' }), [2, 3]],
  ['or', q => q.or('id.eq.1,title.eq.Third'), [1, 3]],
  ['or, nested and negated', q => q.or('and(id.gt.1,hidden.is.false),not.and(id.gt.1)'), [1, 2]],
  ['or, with lists, arrays and quotes', q => q.or('id.in.(2,9),tags.cs.{"b, c"},title.eq."a,b"'), [1, 2]],
  ['or, with a time', q => q.or('created_at.gt.2024-01-02T12:00:00.000Z,id.eq.1'), [1, 3]],
])('filters by %s', async (_, filter, expected) => {
  // The service client sees all three posts, so a missing id is due to the filter and not to
  // row-level security.
  const all = blog.backend.service().from('posts').select('id').order('id')
  const { data } = await filter(all as unknown as Query)
  expect(data).toEqual(expected.map(id => ({ id })))
})

// The two texts leave `Nice` and `Thanks` on post 1; sorted downwards, `Thanks` comes first and
// the limit keeps it alone. Post 2 has only `Good`, which is filtered out, but the post itself
// stays with an empty list.
test('embedded rows have filters, an order and a limit of their own', async () => {
  const { data } = await visitor
    .from('posts')
    .select('id, comments(text)')
    .order('id')
    .or('text.eq.Nice,text.eq.Thanks', { referencedTable: 'comments' })
    .order('text', { referencedTable: 'comments', ascending: false })
    .limit(1, { referencedTable: 'comments' })
  expect(data).toEqual([
    { id: 1, comments: [{ text: 'Thanks' }] },
    { id: 2, comments: [] },
  ])
})

// Only post 2 was written by Bob. Without `!inner`, the filter would merely empty the embedded
// row, and post 1 would still be found and counted.
test('inner rows decide which rows are found and counted', async () => {
  const { data, count } = await visitor
    .from('posts')
    .select('id, people!posts_author_id_fkey!inner(name)', { count: 'exact' })
    .eq('people.name', 'Bob')
  expect({ data, count }).toEqual({ data: [{ id: 2, people: { name: 'Bob' } }], count: 1 })

  // Comparing the embed itself with null asks for posts without any such rows. Both likes belong
  // to post 1, so post 2 remains.
  const unread = await visitor.from('posts').select('id, likes()').is('likes', null)
  expect(unread.data).toEqual([{ id: 2 }])
})

test('sorts by columns, by embedded rows, and places nulls', async () => {
  const posts = () => blog.backend.service().from('posts')
  const ids = (answer: { data: { id: number }[] | null }) => answer.data?.map(post => post.id)
  // Posts 2 and 3 have no reviewer and come first, the higher id ahead; post 1 follows.
  expect(
    ids(
      await posts().select('id').order('reviewer_id', { nullsFirst: true }).order('id', { ascending: false }),
    ),
  ).toEqual([3, 2, 1])
  // Bob's post 2 leads when names run downwards. Ann's posts 1 and 3 tie and are settled by id.
  expect(
    ids(
      await posts()
        .select('id, author:people!posts_author_id_fkey(name)')
        .order('author(name)', { ascending: false })
        .order('id'),
    ),
  ).toEqual([2, 1, 3])
})

// The visitor has two posts. A range that holds only part of them gives 206, and one that starts
// at 5 lies past the end and gives 416. A head request returns the count alone.
test('counts without rows, pages with a count, and refuses a page beyond the end', async () => {
  const posts = (options: { head?: boolean }) =>
    visitor
      .from('posts')
      .select('id', { count: 'exact', ...options })
      .order('id')
  expect(await posts({ head: true })).toMatchObject({ status: 200, count: 2, data: null })
  expect(await posts({}).range(1, 1)).toMatchObject({ status: 206, count: 2, data: [{ id: 2 }] })
  expect(await posts({}).range(5, 9)).toMatchObject({ status: 416, error: { code: 'PGRST103' } })
})

test('one row, at most one row', async () => {
  // The starting id sets how many rows are found: from 9 none, from 2 one, from 1 two.
  const posts = (id: number) => visitor.from('posts').select('id').gte('id', id)
  expect((await posts(2).single()).data).toEqual({ id: 2 })
  expect(await posts(9).single()).toMatchObject({ status: 406, error: { code: 'PGRST116' } })
  expect(await posts(1).single()).toMatchObject({ status: 406, error: { code: 'PGRST116' } })
  // `maybeSingle` accepts that there is no row, but two rows remain an error.
  expect(await posts(9).maybeSingle()).toMatchObject({ data: null, error: null })
  expect((await posts(1).maybeSingle()).error?.code).toBe('PGRST116')
})

// The limit of 5000 is cut to 1000, while the count still covers the whole table of 1200 rows.
test('an answer stops at 1,000 rows, the count does not', async () => {
  await blog.backend.pool.query('create table many as select generate_series(1, 1200) as n')
  const { data, count } = await visitor.from('many').select('n', { count: 'exact' }).limit(5000)
  expect([data?.length, count]).toEqual([1000, 1200])
})

// Goes through the ways in which an old schema shows itself. A new table is unknown to the cached
// schema, which leads to a fresh reading.
test('notices a changed schema, also where the old one still answers', async () => {
  const { pool } = blog.backend
  await pool.query('create table late as select 1 as a')
  expect((await visitor.from('late').select()).data).toEqual([{ a: 1 }])
  // The old column list would still run and give an answer without `b`. Only the schema version
  // that comes with the answer reveals the change, and the read is then repeated.
  await pool.query('alter table late add b int default 2')
  expect((await visitor.from('late').select()).data).toEqual([{ a: 1, b: 2 }])
  // Now the old statement fails in the database. The schema is read again, and the second attempt
  // reports an unknown table.
  await pool.query('drop table late')
  expect((await visitor.from('late').select()).error?.code).toBe('PGRST205')
})

test('a long answer travels compressed to whoever takes it so', async () => {
  const read = async (accepted: string) => {
    // Sixty long aliases for the same column make the answer long enough to be worth compressing.
    const columns = Array.from({ length: 60 }, (_, n) => `a_long_name_for_a_column_${n}:title`)
    const response = await fetch(`${blog.backend.url}/rest/v1/posts?select=${columns}`, {
      headers: { apikey: blog.backend.keys.service, 'accept-encoding': accepted },
    })
    // `fetch` unpacks the body by itself, so both answers can be read as JSON and compared.
    return { encoding: response.headers.get('content-encoding'), rows: await response.json() }
  }
  const [compressed, plain] = [await read('gzip, br'), await read('identity')]
  expect([compressed.encoding, plain.encoding]).toEqual(['gzip', null])
  expect(compressed.rows).toEqual(plain.rows)
})
