/*
 * Checks the limits and reading rights that the backend itself enforces. Members and staff write
 * and read through their own clients, while the pool prepares rows and counts what was really
 * stored. Ana and Ben are shared by the tests, and Ben stays banned once a test has banned him, so
 * whatever needs him active has to run earlier.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben] = [await backend.member('Ana Silva'), await backend.member('Ben Okafor')]
})
afterAll(() => backend.stop())

/**
 * Repeats one and the same object, which is enough because the rows are only sent, as one array in
 * one request.
 */
const many = <Row>(count: number, row: Row) => Array.from({ length: count }, () => row)

const conversationOf = async (one: Member, other: Member) => {
  // The outer array is the list of parameters and the inner one the Postgres array of
  // participants.
  const { rows } = await backend.pool.query(
    'insert into conversations (participant_ids) values ($1) returning id',
    [[one.id, other.id]],
  )
  return rows[0].id as string
}

test('what members write is limited, one row or a thousand in a request', async () => {
  const { rows } = await backend.pool.query(
    `insert into posts (user_id, content, moderation_status) values ($1, 'Hello', 'approved') returning id`,
    [ben.id],
  )
  const comment = { post_id: rows[0].id, user_id: ana.id, content: 'Hey' }
  const post = { user_id: ana.id, content: 'Look', media_urls: [] }
  const entry = { user_id: ana.id, action: 'share_post', resource_type: 'post', resource_id: 'x' }
  const errors = [
    await ana.client.from('comments').insert(many(300, comment)),
    await ana.client.from('posts').insert(many(300, post)),
    await ana.client.from('activity_logs').insert(many(1500, entry)),
  ]
  // 22023 is the Postgres code for an invalid parameter value. Comments and posts are refused
  // aloud, whereas the log entries report success.
  expect(errors.map(({ error }) => error?.code ?? 'stored')).toEqual(['22023', '22023', 'stored'])
  const logged = await backend.pool.query('select count(*)::int as entries from activity_logs')
  // Of 1500 entries 100 were kept: the surplus is dropped without an error. The count spans the
  // whole table, so entries written by an earlier test would change it.
  expect(logged.rows[0].entries).toBe(100)
})

test('whoever never answers gets 50 messages a day', async () => {
  // `message` reads this variable at each call, so assigning a new conversation further down
  // redirects all later messages to it.
  let conversation_id = await conversationOf(ana, ben)
  const message = (from: Member, to: Member) => ({
    conversation_id,
    sender_id: from.id,
    receiver_id: to.id,
    content: 'Hey',
    message_type: 'text',
  })
  const write = async (count: number) =>
    (await ana.client.from('messages').insert(many(count, message(ana, ben)))).error?.message ?? 'stored'
  // A request is stored whole or not at all. Had any of these 1000 been kept, the 50 that follow
  // would no longer fit; as it is they use up the allowance, and a single one more is refused.
  expect(await write(1000)).toMatch('wait for an answer')
  expect(await write(50)).toBe('stored')
  expect(await write(1)).toMatch('wait for an answer')

  // Nor does deleting the conversation give another 50.
  await ana.client.rpc('delete_conversation', { p_id: conversation_id }).throwOnError()
  conversation_id = await conversationOf(ana, ben)
  expect(await write(1)).toMatch('wait for an answer')
  // One answer from Ben lifts the limit, so 100 pass in one request where 50 had been the most.
  await ben.client.from('messages').insert(message(ben, ana)).throwOnError()
  expect(await write(100)).toBe('stored')

  // The phone rings for the first ones only.
  const { data } = await ana.client.from('messages').select('id').eq('sender_id', ana.id).throwOnError()
  // 60 calls are made and none may fail, yet 40 notices are stored. Those past the limit are
  // swallowed quietly, so the sender gets no error.
  for (const { id } of data.slice(0, 60)) {
    await ana.client
      .rpc('create_notification', {
        p_user_id: ben.id,
        p_type: 'message',
        p_title: '',
        p_message: '',
        p_data: { conversationId: conversation_id, messageId: id },
      })
      .throwOnError()
  }
  const { rows } = await backend.pool.query(
    'select count(*)::int as told from notifications where user_id = $1',
    [ben.id],
  )
  expect(rows[0].told).toBe(40)
})

test('banned staff get no notices of staff', async () => {
  const [fired, present] = [
    await backend.staff('admin', 'Fired'),
    await backend.staff('moderator', 'Present'),
  ]
  await backend.pool.query('update users set banned_at = now() where id = $1', [fired.id])
  const { rows } = await backend.pool.query('select private.staff_members() as id')
  // Looks for the two members by id instead of comparing the whole list, so other staff in the
  // backend don't matter.
  expect(rows).toContainEqual({ id: present.id })
  expect(rows).not.toContainEqual({ id: fired.id })
})

test('banned members cost nothing but the replies of the assistant', async () => {
  await backend.pool.query(`update users set banned_at = now() where id = $1`, [ben.id])
  // The answer is the text of a refusal, or null where there is none. Each kind is asked for once
  // with room for 10, so the refusals come from the ban and not from the count.
  const count = async (kind: string) =>
    (await backend.service().rpc('count_ai_request', { member: ben.id, kind, most: 10 })).data
  expect([await count('picture'), await count('document'), await count('reply')]).toEqual([
    'You are restricted from this.',
    'You are restricted from this.',
    null,
  ])
})

test('moderators read of members what their screens show, and no more', async () => {
  const [moderator, admin, paul] = [
    await backend.staff('moderator'),
    await backend.staff('admin'),
    await backend.member('Paul'),
  ]
  // One statement fills three tables: the profile returns the ids that the session needs. Postgres
  // runs `booked` although the last insert doesn't read from it.
  await backend.pool.query(
    `with pro as (
       insert into professional_profiles (user_id, role_id, full_name)
       select $1, id, 'Paul' from professional_roles limit 1 returning id, role_id
     ), booked as (
       insert into professional_sessions (user_id, professional_id, role_id, session_type, status, ai_summary,
         location_address, booking_notes)
       select $2, id, role_id, 'offline_booking', 'scheduled', 'They argue', '5 Elm Street', 'I am afraid' from pro
     )
     insert into relationships (user_id, partner_name, partner_phone, type) values ($2, 'Cleo', '+15550104444', 'dating')`,
    [paul.id, ana.id],
  )
  const reads = async ({ client }: Member) => ({
    accounts: (await client.from('accounts').select('id').in('id', [ana.id, paul.id])).data?.length,
    addresses: (await client.from('member_addresses').select('id').in('id', [ana.id, paul.id])).data?.length,
    relationships: (await client.from('relationships').select('partner_phone')).data?.length,
    session: (await client.from('session_details').select('ai_summary, location_address, booking_notes'))
      .data,
  })
  // Staff get the row of the session, but with address and notes blanked to null. An admin sees no
  // more of it than a moderator; Ana, whose session it is, reads all of it.
  const session = [{ ai_summary: 'They argue', location_address: null, booking_notes: null }]
  expect(await reads(moderator)).toEqual({ accounts: 0, addresses: 1, relationships: 0, session })
  expect(await reads(admin)).toEqual({ accounts: 2, addresses: 2, relationships: 1, session })
  expect((await reads(ana)).session).toEqual([
    { ai_summary: 'They argue', location_address: '5 Elm Street', booking_notes: 'I am afraid' },
  ])
})

test('staff change roles and proofs in another member’s row, whatever columns there are', async () => {
  const admin = await backend.staff('admin')
  // A column added only now can't be named in any rule of the backend. Its refusal below shows
  // that columns are closed to staff unless they are opened, as `id_verified` is.
  await backend.pool.query('alter table users add column shoe_size int')
  const change = async (values: object) =>
    (
      await admin.client
        .from('users')
        .update(values as never)
        .eq('id', ana.id)
    ).error?.message ?? 'changed'
  expect(await change({ id_verified: true })).toBe('changed')
  expect(await change({ shoe_size: 44 })).toBe('Only the member can change this.')
})
