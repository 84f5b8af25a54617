/*
 * Checks that deleting a member's session in the database takes effect at once for a client that
 * still holds its token. The first test makes the same attempts before and after the end and
 * compares the outcomes; the second compares a member whose session ended with one whose session
 * goes on. Sessions are ended and messages written through the pool, so neither depends on the
 * clients under test.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { until } from '../member'

/** What somebody can still do who has the token of a session that its member has ended. */

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

const END = 'delete from auth.sessions where user_id = $1'
const message = (from: string, to: string, conversation: string) =>
  backend.pool.query(
    `insert into messages (conversation_id, sender_id, receiver_id, content) values ($1, $2, $3, 'Hi')`,
    [conversation, from, to],
  )

test('an ended session reaches neither tables, procedures, files nor server functions', async () => {
  const thief = await backend.member('Thea')
  const { client } = thief
  const place = `${thief.id}/note.txt`
  const file = () => new Blob(['mine'], { type: 'text/plain' })
  // Functions, so that each round sends new requests. Their order counts: they run one after
  // another, and signing needs the file that the upload before it has put there.
  const tries = {
    read: () => client.from('users').select('id').limit(1),
    write: () => client.from('users').update({ full_name: 'Thea T' }).eq('id', thief.id),
    call: () => client.rpc('running_ads'),
    upload: () => client.storage.from('media').upload(place, file(), { upsert: true }),
    sign: () => client.storage.from('media').createSignedUrl(place, 60),
    ask: () => client.functions.invoke('face-match', { body: {} }),
  }
  const outcomes = async () => {
    const found: Record<string, unknown> = {}
    for (const [name, attempt] of Object.entries(tries)) {
      const { error } = await attempt()
      // Null stands for success. Errors without a code are told apart by their name, as those of
      // storage and functions are below.
      found[name] = error && ((error as { code?: string }).code ?? (error as Error).name)
    }
    return found
  }
  // The outcome of ask is not listed, and toMatchObject ignores what isn't listed.
  expect(await outcomes()).toMatchObject({ read: null, write: null, call: null, upload: null, sign: null })

  await backend.pool.query(END, [thief.id])
  // PostgREST turns a database error code of PT and three digits into that HTTP status, so PT401
  // arrives as the 401 checked further down.
  expect(await outcomes()).toMatchObject({
    ...{ read: 'PT401', write: 'PT401', call: 'PT401' },
    ...{ upload: 'StorageApiError', sign: 'StorageApiError', ask: 'FunctionsHttpError' },
  })
  // Listing and removing answer with nothing found where uploading and signing fail.
  expect((await client.storage.from('media').list(thief.id)).data).toEqual([])
  expect((await client.storage.from('media').remove([place])).data).toEqual([])
  expect((await client.from('users').select('id')).status).toBe(401)
  // Having no session at all still allows public reading; only an ended one is turned away.
  expect((await backend.visitor().from('legal_documents').select('id').limit(1)).error).toBeNull()
})

test('an ended session hears no more live changes, and its device is sent no notifications', async () => {
  const [vera, otto] = [await backend.member('Vera'), await backend.member('Otto')]
  const { rows } = await backend.pool.query(
    'insert into conversations (participant_ids) values ($1) returning id',
    [[vera.id, otto.id]],
  )
  const heard = { vera: 0, otto: 0 }
  for (const [name, { client }] of Object.entries({ vera, otto })) {
    // Changes made before the server is listening would be missed, so each channel waits for its
    // system message before anything is written.
    let isReady = false
    client
      .channel('messages')
      .on('postgres_changes', { event: 'INSERT', schema: 'public', table: 'messages' }, () => {
        // The cast only satisfies the type checker; the name may just as well be otto.
        heard[name as 'vera'] += 1
      })
      .on('system', {}, () => {
        isReady = true
      })
      .subscribe()
    await until(() => isReady)
  }
  await vera.client
    .from('push_notification_tokens')
    .insert({ user_id: vera.id, token: 'phone' })
    .throwOnError()

  await message(otto.id, vera.id, rows[0].id)
  await until(() => heard.vera === 1 && heard.otto === 1)
  await backend.pool.query(END, [vera.id])
  await message(otto.id, vera.id, rows[0].id)
  // Otto's second message shows that the change was sent out. Without that wait, Vera's count of 1
  // could merely mean that it was checked too early.
  await until(() => heard.otto === 2)
  expect(heard.vera).toBe(1)
  const devices = await backend.pool.query('select active from push_notification_tokens where user_id = $1', [
    vera.id,
  ])
  // Nothing here touches the token after adding it, so its change to inactive comes from ending
  // the session.
  expect(devices.rows).toEqual([{ active: false }])
  await Promise.all([vera, otto].map(({ client }) => client.removeAllChannels()))
})
