/*
 * Asks the backend directly, through each member's own client, who may follow, block, see presence
 * or appeal, and checks by SQL when a restriction holds. Small helpers boil a write down to its
 * error code, where undefined means that it was stored. Rows stay from one test to the next, so
 * tests that need a clean start make members of their own.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ada: Member
let ben: Member
let moderator: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ada = await backend.member('Ada')
  ben = await backend.member('Ben')
  moderator = await backend.staff('moderator')
})
afterAll(() => backend.stop())

/**
 * Takes a PromiseLike because the client's queries are not real promises: they are sent only once
 * they are awaited.
 */
const code = async (request: PromiseLike<{ error: { code: string } | null }>) => (await request).error?.code
/**
 * `as` is the member named in the row while `who` sends it. With Ada sending and Ben as `as`, Ada
 * tries to follow in Ben's name.
 */
const follow = (who: Member, whom: Member, as = who) =>
  code(who.client.from('follows').insert({ follower_id: as.id, following_id: whom.id }))
const block = (who: Member, whom: Member, as = who) =>
  code(who.client.from('blocked_users').insert({ blocker_id: as.id, blocked_id: whom.id }))

test('members follow and block for themselves, once', async () => {
  expect(await follow(ada, ben)).toBeUndefined()
  // 23505 is the Postgres code for a broken unique constraint and 42501 the one for a missing
  // privilege, which row policies raise too.
  expect(await follow(ada, ben)).toBe('23505')
  expect(await follow(ada, moderator, ben)).toBe('42501')
  expect(await block(ada, moderator, ben)).toBe('42501')

  // Deleting a row that belongs to someone else raises no error, it just matches nothing. Hence
  // the count afterwards, read by a moderator.
  await ben.client.from('follows').delete().eq('follower_id', ada.id).throwOnError()
  const { count } = await moderator.client.from('follows').select('*', { count: 'exact', head: true })
  expect(count).toBe(1)
})

test('whoever is blocked can’t follow, and doesn’t learn of the block', async () => {
  const [quiet, pushy] = [await backend.member('Quiet'), await backend.member('Pushy')]
  await block(quiet, pushy)
  expect(await follow(pushy, quiet)).toBe('42501')
  expect(await follow(quiet, pushy)).toBe('42501')
  const blocks = pushy.client.from('blocked_users')
  expect((await blocks.select()).data).toEqual([])
  // This matches no row either. The follow tried next is still refused, which proves that the
  // block has survived.
  await blocks.delete().eq('blocker_id', quiet.id)
  expect(await follow(pushy, quiet)).toBe('42501')
})

test('presence is seen by whom it is shown to', async () => {
  const [shy, friend, penPal] = [
    await backend.member('Shy'),
    await backend.member('Friend'),
    await backend.member('Pen pal'),
  ]
  // Contacts come from what Shy does: following Friend and writing to Pen pal. Being written to,
  // as by Ada, doesn't count.
  await follow(shy, friend)
  // Ada has written to Shy, which alone makes her no contact.
  for (const [from, to] of [
    [shy, penPal],
    [ada, shy],
  ] as const) {
    const { data: conversation_id } = await from.client.rpc('open_conversation', { other_id: to.id })
    const message = { conversation_id, sender_id: from.id, receiver_id: to.id, content: 'Hello' }
    await from.client.from('messages').insert(message).throwOnError()
  }
  const seenBy = async (visibility: string) => {
    const own = shy.client.from('user_status').update({ status_visibility: visibility }).eq('user_id', shy.id)
    await own.throwOnError()
    const readers = [shy, friend, penPal, ada]
    const answers = await Promise.all(
      readers.map(reader =>
        reader.client.from('user_status').select('status_type').eq('user_id', shy.id).throwOnError(),
      ),
    )
    // Promise.all keeps the order of the readers, so the index pairs each with their answer.
    // Whoever may not see the status gets an empty list, not an error.
    return readers.filter((_, i) => answers[i]?.data.length).map(reader => reader.name)
  }
  expect(await seenBy('everyone')).toEqual(['Shy', 'Friend', 'Pen pal', 'Ada'])
  expect(await seenBy('contacts')).toEqual(['Shy', 'Friend', 'Pen pal'])
  expect(await seenBy('nobody')).toEqual(['Shy'])
})

test('a restriction holds for its feature and until it expires', async () => {
  const held = await backend.member('Held')
  const restricted = async (...features: string[]) => {
    const { rows } = await backend.pool.query(
      'select f from unnest($2::text[]) f where private.is_restricted($1, f)',
      [held.id, features],
    )
    return rows.map(row => row.f)
  }
  const features = ['comments', 'reel_comments', 'messages']
  // Of these only the first holds: `now()` has passed by the time it is checked, and the last is
  // inactive. Once that one is switched on it covers every feature asked for, even
  // `reel_comments`, which has no row of its own.
  await backend.pool.query(
    `insert into user_restrictions (user_id, restricted_feature, is_active, expires_at) values
     ($1, 'comments', true, null), ($1, 'messages', true, now()), ($1, 'all', false, null)`,
    [held.id],
  )
  expect(await restricted(...features)).toEqual(['comments'])
  await backend.pool.query(`update user_restrictions set is_active = true where restricted_feature = 'all'`)
  expect(await restricted(...features)).toEqual(features)
})

test('a banned member appeals, for themselves and without a verdict', async () => {
  // Staff on purpose: even a moderator's role doesn't let a banned member write the verdict on
  // their own appeal.
  const banned = await backend.staff('moderator', 'Banned')
  await backend.pool.query('update users set banned_at = now() where id = $1', [banned.id])
  const appeal = { user_id: banned.id, appeal_type: 'full_ban', reason: 'It was not me', status: 'pending' }
  const submit = (who: Member, change = {}) =>
    code(who.client.from('ban_appeals').insert({ ...appeal, ...change }))
  expect(await submit(banned)).toBeUndefined()
  expect(await submit(banned, { status: 'approved' })).toBe('42501')
  expect(await submit(banned, { admin_response: 'Fine' })).toBe('42501')
  expect(await submit(ada)).toBe('42501')
})
