/*
 * Checks what deleting an account does to those who stay: the partner's relationship ends and
 * loses its link to the leaver, pictures of the leaver disappear from storage, and a message being
 * written at that moment doesn't make the deletion fail. Members act through their own clients,
 * while the pool sets up rows, starts the cleanup and holds a transaction open.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

const SECRET = 'between the database and its functions'

let backend: TestBackend
beforeAll(async () => {
  // The functions and the database must hold the same secret. The settings are written after the
  // start because the backend's address is known only then.
  backend = await startTestBackend({ functionEnv: { FUNCTIONS_SECRET: SECRET } })
  await backend.pool.query(
    `insert into private.settings values ('functions_url', $1), ('functions_secret', $2)`,
    [`${backend.url}/functions/v1`, SECRET],
  )
})
afterAll(() => backend.stop())

test('whoever leaves sets their partner free and takes their pictures along', async () => {
  const [leaver, partner] = [await backend.member('Leaver'), await backend.member('Partner')]
  const keep = async (who: Member, name: string) => {
    const picture = new Blob([name], { type: 'image/jpeg' })
    const { error } = await who.client.storage.from('avatars').upload(name, picture)
    if (error) throw error
    return who.client.storage.from('avatars').getPublicUrl(name).data.publicUrl
  }
  // Three cases: a picture with the leaver's id in its name, one uploaded by the partner but tied
  // to the leaver through the relationship, and one tied to nobody, which has to survive.
  const own = await keep(leaver, `profile-pictures/${leaver.id}-1.jpg`)
  const face = await keep(partner, 'partner-photos/leaver.jpg')
  const other = await keep(partner, 'partner-photos/somebody.jpg')
  await backend.pool.query(
    `insert into relationships (user_id, partner_user_id, partner_name, type, status, partner_face_photo)
     values ($1, $2, 'Leaver', 'dating', 'verified', $3)`,
    [partner.id, leaver.id, face],
  )
  await leaver.client.rpc('delete_user_account').throwOnError()

  const mine = async (table: string) => (await partner.client.from(table).select().throwOnError()).data
  expect(await mine('relationships')).toMatchObject([
    { status: 'ended', partner_user_id: null, partner_face_photo: null },
  ])
  expect(await mine('notifications')).toMatchObject([{ type: 'relationship_ended' }])

  await backend.pool.query('select private.remove_discarded_files()')
  const found = async () => (await Promise.all([own, face, other].map(url => fetch(url)))).map(({ ok }) => ok)
  // Files may vanish only after the query has answered, so this looks again every 100 ms, up to 50
  // times or about 5 seconds. It waits for the partner's photo of the leaver; the next line then
  // checks all three.
  for (let i = 0; i < 50 && (await found())[1]; i++) await new Promise(done => setTimeout(done, 100))
  expect(await found()).toEqual([false, false, true])
  // With the files gone, another run has to leave the list of discarded files empty.
  await backend.pool.query('select private.remove_discarded_files()')
  expect((await backend.pool.query('select from private.discarded_files')).rowCount).toBe(0)
})

test('whoever leaves while somebody writes to them gives way, and leaves after', async () => {
  const [leaver, friend] = [await backend.member('Leaver'), await backend.member('Friend')]
  const { data: chat } = await friend.client.rpc('open_conversation', { other_id: leaver.id }).throwOnError()
  // A transaction belongs to one connection, so it can't be spread over calls to the pool.
  const writing = await backend.pool.connect()
  await writing.query('begin')
  // The update locks the conversation's row until the commit, so the deletion starts while
  // somebody else is holding it.
  await writing.query('update conversations set updated_at = now() where id = $1', [chat])
  // The call is sent only once then() is called or it is awaited. Without then() here, the
  // deletion would start after the commit and nothing would overlap.
  const leaving = leaver.client.rpc('delete_user_account').then(({ error }) => error)
  await new Promise(resolve => setTimeout(resolve, 150))
  await writing.query(
    `insert into messages (conversation_id, sender_id, receiver_id, content) values ($1, $2, $3, 'Stay')`,
    [chat, friend.id, leaver.id],
  )
  await writing.query('commit')
  writing.release()
  expect(await leaving).toBeNull()
  expect((await backend.pool.query('select from users where id = $1', [leaver.id])).rowCount).toBe(0)
})
