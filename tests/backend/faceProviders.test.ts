/*
 * Runs the face-match function against a small local server that plays the provider, and checks
 * who may manage providers, whose faces may be searched or compared, and what a caller learns when
 * a provider fails. A test sets the answers, activates a provider row pointing at the server, and
 * then asks as some member. Pictures are plain texts, so the server can name a face after the
 * content it was sent. Backend, server, providers and answers are shared, so tests replace or
 * delete what earlier ones left.
 */
import { Hono } from 'hono'
import { listen } from '../../local/http'
import { type Member, startTestBackend, type TestBackend } from '../backend'

/** Providers answer as a test says; who really looks at faces has tests of its own. */
let backend: TestBackend
let provider: Awaited<ReturnType<typeof listen>>
/**
 * Answers by path, looked up on each request, so a test can swap them while the server keeps
 * running.
 */
let answers: Record<string, (body: Record<string, unknown>) => object> = {}
let admin: Member
let olga: Member

beforeAll(async () => {
  backend = await startTestBackend()
  const app = new Hono().post('*', async c => {
    // Raw pictures arrive as bytes and are wrapped in an object, so that an answer gets an object
    // either way.
    const isPicture = c.req.header('content-type') === 'application/octet-stream'
    const body = isPicture ? { picture: await c.req.text() } : await c.req.json()
    const answer = answers[c.req.path]?.(body)
    // A success status with a body that isn't JSON.
    if (c.req.path === '/broken') return c.html('<h1>Internal page</h1>', 200)
    // A 307 keeps method and body, so a client that follows it would send the same request to the
    // new path.
    if (c.req.path === '/moved') return c.redirect('/elsewhere', 307)
    return answer ? c.json(answer) : c.json({ error: 'Unknown' }, 400)
  })
  // Port 0 lets the system choose a free one, which tests read from provider.port.
  provider = await listen(app, { upgrade: () => false }, 0, '127.0.0.1')
  admin = await backend.staff('admin')
  olga = await backend.member('Olga Owner')
  jest.spyOn(console, 'error').mockImplementation()
})
afterAll(async () => {
  await provider.stop()
  await backend.stop()
})

/**
 * Adds a provider and switches it on in a second step, which also takes the earlier one out of
 * use. The id is made here, so nothing has to be read back. Fields of the given row win over the
 * default name.
 */
async function activate(row: object) {
  const id = crypto.randomUUID()
  const { error } = await admin.client.from('face_matching_providers').insert({ id, name: 'Test', ...row })
  if (error) throw error
  await admin.client.from('face_matching_providers').update({ is_active: true }).eq('id', id)
  return id
}

/**
 * Gives only the body. Refusals by the function itself are found in it, as success false with an
 * error.
 */
const ask = async (who: Member, body: object) =>
  (await who.client.functions.invoke('face-match', { body })).data

/** A confirmed relationship of Olga's; the photo's content tells the partner. */
async function confirmed(name: string) {
  // The content is just the name in bytes, from which the local server can tell whose photo it was
  // sent.
  const photo = `partner-photos/${name}.jpg`
  await olga.client.storage.from('avatars').upload(photo, Buffer.from(name), { contentType: 'image/jpeg' })
  const { rows } = await backend.pool.query(
    `insert into relationships (user_id, partner_name, partner_phone, type, status, partner_face_photo)
     values ($1, $2, '+12125550100', 'married', 'verified', $3) returning id`,
    // The product was reached by another name when the photo was uploaded.
    [olga.id, name, `https://old.example/storage/v1/object/public/avatars/${photo}`],
  )
  return rows[0].id as string
}

test('admins keep providers, one of them in use; nobody reads a credential', async () => {
  const first = await activate({ provider_type: 'azure_face', azure_subscription_key: 'secret' })
  const second = await activate({ provider_type: 'local' })
  const providers = (who: Member) => who.client.from('face_matching_providers')
  // False sorts before true, so the replaced provider comes first.
  expect((await providers(admin).select('id, is_active').order('is_active')).data).toEqual([
    { id: first, is_active: false },
    { id: second, is_active: true },
  ])
  expect((await providers(olga).select('id')).data).toEqual([{ id: second }])
  // The column itself is barred, even to the admin who wrote it.
  expect((await providers(admin).select('azure_subscription_key')).error?.code).toBe('42501')

  const moderator = await backend.staff('moderator')
  for (const who of [olga, moderator]) {
    expect((await providers(who).insert({ name: 'Mine', provider_type: 'local' })).error?.code).toBe('42501')
    expect((await providers(who).update({ is_active: false }).eq('id', second)).error?.code).toBe('42501')
    expect((await providers(who).delete().eq('id', second)).error?.code).toBe('42501')
  }
})

test('a stored key follows no change of the address', async () => {
  const id = await activate({
    provider_type: 'custom',
    custom_api_endpoint: 'https://a.example',
    custom_api_key: 'k',
  })
  const update = async (row: object) =>
    (await admin.client.from('face_matching_providers').update(row).eq('id', id)).error?.message
  // A refused change leaves the address at a.example, which the next attempts start from.
  expect(await update({ custom_api_endpoint: 'https://b.example' })).toMatch('enter the key again')
  // A key for another kind of provider doesn't count as entering this one again.
  const otherKey = { custom_api_endpoint: 'https://b.example', azure_subscription_key: 'x' }
  expect(await update(otherKey)).toMatch('enter the key again')
  // Naming the address that is already stored is no change, so no key is needed.
  expect(await update({ custom_api_endpoint: 'https://a.example', name: 'Renamed' })).toBeUndefined()
  // Entering the key along with the new address is enough, even if it is the same key.
  expect(await update({ custom_api_endpoint: 'https://b.example', custom_api_key: 'k' })).toBeUndefined()
})

test('faces are out of reach but for the search', async () => {
  const relationship = await confirmed('Hidden')
  await activate({ provider_type: 'local' })
  const stranger = await backend.member('Sam Stranger')
  // A relationship that isn't the caller's gives no error, only stored false.
  expect(await ask(stranger, { action: 'store', relationshipId: relationship })).toEqual({
    success: true,
    stored: false,
  })
  expect(await ask(olga, { action: 'store', relationshipId: relationship })).toEqual({
    success: true,
    stored: true,
  })
  expect((await olga.client.from('face_embeddings').select()).error?.code).toBe('42501')
  // The function searches on a member's behalf; members can't call these procedures themselves.
  for (const name of ['get_faces_for_search', 'get_relationships_for_face_search']) {
    expect((await olga.client.rpc(name, { searcher: olga.id, found: [] })).error).not.toBeNull()
  }
  const visitor = await backend
    .visitor()
    .functions.invoke('face-match', { body: { action: 'detect', image: 'abc' } })
  expect(visitor.error.context.status).toBe(401)

  // Tells texts apart only, and so finds nobody.
  expect(await ask(stranger, { action: 'detect', image: 'abc' })).toEqual({
    success: true,
    faceId: expect.not.stringContaining('local_'),
  })
  expect(await ask(stranger, { action: 'search', image: 'abc' })).toEqual({ success: true, matches: [] })
  // A picture is never fetched from where a caller says.
  answers = { '/photo.jpg': () => ({}) }
  const elsewhere = { action: 'detect', image: `http://127.0.0.1:${provider.port}/photo.jpg` }
  expect((await ask(stranger, elsewhere)).success).toBe(false)

  // An update creates no row, so this relies on the stranger's requests above having been counted.
  // It comes last because further requests by this member are refused.
  await backend.pool.query('update private.hourly_requests set requests = 60 where member = $1', [
    stranger.id,
  ])
  expect((await ask(stranger, { action: 'detect', image: 'abc' })).error).toMatch(/try again in an hour/)
})

test('a failing provider is told from an unclear picture, and nobody reads its error page', async () => {
  // Puts a new provider for the path in use and gives the error of one search.
  const problem = async (path: string) => {
    const custom_api_endpoint = `http://127.0.0.1:${provider.port}${path}`
    await activate({ provider_type: 'custom', custom_api_endpoint, custom_api_key: 'key' })
    return (await ask(olga, { action: 'search', image: 'abc' })).error
  }
  const unavailable = "Photos of faces can't be looked at right now. Please try again later."
  // The redirect's target answers like a working provider. Had the function followed it, the
  // search would not have ended in the expected message.
  answers = {
    '/several': () => ({ reason: 'several_faces' }),
    '/elsewhere': () => ({ faceId: 'The key came here' }),
  }
  // An error status, a page instead of JSON and a redirect all lead to the same message. They run
  // in turn because only one provider is in use at a time.
  for (const path of ['/unknown', '/broken', '/moved']) expect(await problem(path)).toBe(unavailable)
  expect(await problem('/several')).toMatch('more than one face')

  // Called only to put the broken provider back in use.
  await problem('/broken')
  const relationshipId = await confirmed('Page')
  const stored = await ask(olga, { action: 'store', relationshipId })
  // The relationship is stored although its photo couldn't be looked at, and the problem names the
  // status without the page's text.
  expect(stored).toEqual({ success: true, stored: true, problem: 'Custom API error: 200' })
})

test('two faces are compared for whoever gives both, and none of the registry', async () => {
  const relationshipId = await confirmed('Registered')
  // Keyed by both face ids in the order they are sent, as in "face of One, face of Two".
  const likeness: Record<string, number> = {}
  answers = {
    '/faces': ({ action, image, faceId1, faceId2, faceIds }) => {
      // The picture decodes to its text, so one that says One always gets the id "face of One".
      if (action === 'detect') return { faceId: `face of ${Buffer.from(String(image), 'base64')}` }
      return faceIds ? { similarities: [0.9] } : { similarity: likeness[`${faceId1}, ${faceId2}`] }
    },
  }
  likeness['face of One, face of Registered'] = 0.9
  likeness['face of One, face of Two'] = 0.2
  await activate({
    provider_type: 'custom',
    custom_api_endpoint: `http://127.0.0.1:${provider.port}/faces`,
    custom_api_key: 'key',
  })
  // The server answers a search with a single similarity, so just one registered face may remain.
  await backend.pool.query('delete from relationships where id <> $1', [relationshipId])
  await ask(olga, { action: 'store', relationshipId })
  const stranger = await backend.member('Sam')
  const { matches } = await ask(stranger, { action: 'search', image: 'abc' })
  expect(matches).toHaveLength(1)
  // The provider's id for a face must not leak, since ids are what a comparison takes.
  expect(JSON.stringify(matches)).not.toMatch(/face of|face_service_id/)

  const picture = (text: string) => Buffer.from(text).toString('base64')
  const detect = async (who: Member, image: string) => (await ask(who, { action: 'detect', image })).faceId
  const compare = (who: Member, faceId1: string, faceId2: string, targetImage = 'abc') =>
    ask(who, { action: 'compare', faceId1, faceId2, targetImage })
  const one = await detect(stranger, picture('One'))
  // Both pictures were detected for this member, so the pair is looked up and gives 0.2.
  expect(await compare(stranger, one, await detect(stranger, picture('Two')))).toEqual({
    success: true,
    similarity: 0.2,
  })

  const { face_photo_url: photo } = matches[0]
  const refused = { success: false, error: 'You can only compare faces of your own pictures.' }
  // The registered photo by its address, saved and sent along, and what others had detected.
  expect((await ask(stranger, { action: 'detect', image: photo })).error).toBe(
    'Please choose a picture of your own.',
  )
  // A copy of the registered photo gets the very id that the registry holds, and is refused
  // although the stranger sent it in.
  expect(await compare(stranger, one, await detect(stranger, picture('Registered')))).toEqual(refused)
  // The id is real but was detected for Olga, not for the one comparing.
  expect(await compare(stranger, one, await detect(olga, photo))).toEqual(refused)
  expect(await compare(stranger, one, 'face of Registered')).toEqual(refused)
  // Both ids are the stranger's own here; the target picture alone causes the refusal.
  expect(await compare(stranger, one, one, photo)).toEqual(refused)
  // Olga registered this photo, so its address is open to her. Her pair is One and Registered,
  // hence 0.9.
  expect(
    await compare(olga, await detect(olga, picture('One')), await detect(olga, photo), photo),
  ).toMatchObject({ similarity: 0.9 })
})

test('providers that compare one by one are asked for each face, with its photo', async () => {
  await backend.pool.query('delete from relationships')
  const [ada, bea, cleo] = [await confirmed('Ada'), await confirmed('Bea'), await confirmed('Cleo')]
  const endpoint = `http://127.0.0.1:${provider.port}`
  const text = (base64: unknown) => Buffer.from(String(base64), 'base64').toString()
  // Values on both sides of the limit: Ada at 0.71 is found, Cleo at 0.69 is not.
  const likeness: Record<string, number> = { Ada: 0.71, Bea: 0.95, Cleo: 0.69 }
  answers = {
    '/faces': ({ action, image, faceId1, faceIds, targetImage }) => {
      // Spelled face_id here and faceId in the test before; both have to be understood.
      if (action === 'detect') return { face_id: `face of ${text(image)}` }
      // Asked about many faces at once, it gives no similarities, so the search has to go through
      // them singly. A confidence above 0 needs the searched face first and the registered photo
      // as target.
      return faceIds ? {} : { confidence: faceId1 === 'face of Query' ? likeness[text(targetImage)] : 0 }
    },
    '/face/v1.0/detect': ({ picture }) => [{ faceId: picture }],
    '/face/v1.0/verify': ({ faceId2 }) => ({ isIdentical: faceId2 !== 'Cleo', confidence: 0 }),
  }
  const search = { action: 'search', image: Buffer.from('Query').toString('base64') }
  const found = async () =>
    (await ask(olga, search)).matches.map((match: Record<string, unknown>) => [
      match.relationship_id,
      match.similarity,
    ])

  await activate({ provider_type: 'custom', custom_api_endpoint: `${endpoint}/faces`, custom_api_key: 'key' })
  // The best match comes first, whatever the order of registration.
  expect(await found()).toEqual([
    [bea, 0.95],
    [ada, 0.71],
  ])
  const { rows } = await backend.pool.query(
    'select face_service_id from face_embeddings where relationship_id = $1',
    [cleo],
  )
  // Nothing was stored explicitly in this test, so the search itself detected and kept the face,
  // even of somebody it didn't report.
  expect(rows).toEqual([{ face_service_id: 'face of Cleo' }])

  // The endpoint ends in a slash while the answers above are keyed by exact path, so joining must
  // not double it.
  await activate({
    provider_type: 'azure_face',
    azure_endpoint: `${endpoint}/`,
    azure_subscription_key: 'key',
    max_results: 1,
  })
  // Ada and Bea both count as identical and max_results keeps one, so either id will do. The
  // provider's confidence is 0, yet being called identical yields 0.8.
  expect(await found()).toEqual([[expect.any(String), 0.8]])
})
