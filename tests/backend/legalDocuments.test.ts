/*
 * Checks who may read, change and accept legal documents, and what stays of an acceptance when its
 * document changes or goes. The members and staff are made once and shared, and the tests build on
 * one another in order. The first counts the documents before others are added, and the last
 * expects the single acceptance that Ada left in the third.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ada: Member
let ben: Member
let moderator: Member
let admin: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ada = await backend.member('Ada')
  ben = await backend.member('Ben')
  moderator = await backend.staff('moderator')
  admin = await backend.staff('admin')
})
afterAll(() => backend.stop())

/**
 * Inactive, which makes it a draft that only admins can read. Tests spread it and replace what
 * they need, such as the slug.
 */
const draft = { title: 'Cookies', slug: 'cookies', content: '<p>None.</p>', is_active: false }

test('a new installation has a text for every place', async () => {
  const { data } = await backend.visitor().from('legal_documents').select().throwOnError()
  // A document that names several places counts in each of them, so the four numbers need not add
  // up to the number of documents.
  const shownAt = (place: string) => (data ?? []).filter(one => one.display_location.includes(place)).length
  expect(['signup', 'settings', 'search', 'relationship'].map(shownAt)).toEqual([2, 4, 1, 1])
  expect(data?.find(one => one.slug === 'public-registry-disclaimer')).toBeDefined()
  // Whoever registers no relationship is not asked to consent to it.
  expect(
    (data ?? []).filter(one => one.is_required).every(one => one.display_location.includes('signup')),
  ).toBe(true)
})

test('only admins change documents or read drafts; others hear that they were refused', async () => {
  await admin.client.from('legal_documents').insert(draft).throwOnError()
  const everything = () => admin.client.from('legal_documents').select()
  const before = (await everything()).data

  // A visitor has no member, so the bare client is wrapped to fit the same loop.
  for (const { client } of [ada, moderator, { client: backend.visitor() }]) {
    const documents = () => client.from('legal_documents')
    // The update and the delete aim at a row that these readers can't see. Row level security by
    // itself would match no row and report success, so 42501 demands an outright refusal.
    for (const write of [
      documents().insert({ ...draft, slug: 'more' }),
      documents().update({ content: 'x' }).eq('slug', 'cookies'),
      documents().delete().eq('slug', 'cookies'),
    ])
      expect((await write).error?.code).toBe('42501')
    // Reading is not refused, the draft is simply absent from the answer.
    expect((await documents().select().eq('slug', 'cookies')).data).toEqual([])
  }
  expect((await everything()).data).toEqual(before)
})

test('accepting a newer version takes the place of the older one', async () => {
  const { data: terms } = await ada.client
    .from('legal_documents')
    .select()
    .eq('slug', 'terms-of-service')
    .single()
  // Ada's client makes the call whoever is named, so accept(ben, …) tries to accept in Ben's name.
  const accept = (who: Member, version: string) =>
    ada.client.rpc('insert_user_legal_acceptance', {
      p_user_id: who.id,
      p_document_id: terms.id,
      p_document_version: version,
      p_context: 'signup',
    })
  const read = async (reader: Member) =>
    (await reader.client.from('user_legal_acceptances').select('user_id, document_version')).data
  expect((await accept(ada, '1.0.0')).error).toBeNull()
  // A text that nobody has published yet.
  await accept(ada, '2.0.0').throwOnError()
  // The call for 2.0.0 raised no error, yet it stored nothing, as the document is still at an
  // older version.
  expect(await read(ada)).toEqual([{ user_id: ada.id, document_version: '1.0.0' }])
  await admin.client.from('legal_documents').update({ version: '2.0.0' }).eq('id', terms.id).throwOnError()
  // The same call counts now that the document has reached 2.0.0, and it replaces the row for
  // 1.0.0 instead of adding a second.
  await accept(ada, '2.0.0').throwOnError()
  expect((await accept(ben, '2.0.0')).error?.code).toBe('42501')

  expect(await read(ada)).toEqual([{ user_id: ada.id, document_version: '2.0.0' }])
  // Being staff is not enough: the moderator reads no acceptance of Ada's, the admin does.
  expect(await read(moderator)).toEqual([])
  expect(await read(admin)).toEqual([{ user_id: ada.id, document_version: '2.0.0' }])
})

test('who accepted a document is known after it was deleted', async () => {
  const { data: house } = await admin.client
    .from('legal_documents')
    .insert({ ...draft, title: 'House Rules', slug: 'house-rules', is_active: true })
    .select()
    .single()
    .throwOnError()
  const accepted = { user_id: ben.id, document_id: house.id, document_version: house.version }
  await ben.client
    .from('user_legal_acceptances')
    .insert({ ...accepted, context: 'manual' })
    .throwOnError()
  await admin.client.from('legal_documents').delete().eq('id', house.id).throwOnError()
  // Nor can it become the acceptance of something else.
  const { data: other } = await ben.client.from('legal_documents').select('id, version').limit(1).single()
  const moved = { document_id: other?.id, document_version: other?.version }
  // The update has to pass without an error and still change nothing, since both readers find the
  // row under the old document id below.
  await ben.client
    .from('user_legal_acceptances')
    .update(moved)
    .match({ user_id: ben.id, document_id: house.id })
    .throwOnError()
  for (const { client } of [ben, admin]) {
    const { data } = await client.from('user_legal_acceptances').select().eq('document_id', house.id)
    // The insert named no title, and the document is gone by now, so the title must have been
    // stored with the acceptance.
    expect(data).toMatchObject([{ ...accepted, document_title: 'House Rules' }])
  }
})

test('acceptances are counted beyond what one answer holds', async () => {
  // 1200 is more than the 1000 rows that Supabase returns by default, so a count made from fetched
  // rows would come out short.
  const { rows } = await backend.pool.query(`
    with crowd as (insert into auth.users (email)
      select n || '@crowd.example' from generate_series(1, 1200) n returning id)
    select array_agg(id) as ids from crowd`)
  await backend.pool.query(
    `insert into user_legal_acceptances (user_id, document_id, document_version, context)
     select unnest($1::uuid[]), id, version, 'signup' from legal_documents where slug = 'privacy-policy'`,
    [rows[0].ids],
  )
  const counts = async (reader: Member) =>
    ((await reader.client.rpc('count_legal_acceptances').throwOnError()).data ?? []).map(
      (one: { acceptances: number }) => one.acceptances,
    )
  // The admin's list may hold counts of other documents too, hence toContain. Ada's holds only her
  // own acceptance, 1, and nothing of the crowd.
  expect(await counts(admin)).toContain(1200)
  expect(await counts(ada)).toEqual([1])
})
