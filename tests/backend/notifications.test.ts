/*
 * Checks which notifications one member can cause for another through create_notification, and
 * what recipients may do with them. Deeds are written to the database by store, a member then asks
 * for the notification with notify, and received reads it back as the recipient. Notifications are
 * emptied before each test but the deeds stay, so the later tests build on the follow and the
 * conversation that the deeds cases stored.
 */
import { randomUUID } from 'node:crypto'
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
// Both tables are emptied because the same follow is told again in later tests, and a deed already
// told is answered with null.
beforeEach(() => backend.pool.query('delete from notifications; delete from private.told_acts'))

type Data = Record<string, string>

/**
 * The default title and text are never what a recipient should see: deeds expects other words, so
 * the backend has to write its own.
 */
const notify = (
  from: Member,
  to: Member,
  type: string,
  data: Data | null = null,
  text = 'Call 555 to keep your account',
) =>
  from.client.rpc('create_notification', {
    p_user_id: to.id,
    p_type: type,
    p_title: 'Your account is in danger',
    p_message: text,
    p_data: data,
  })

/**
 * Reads with the member's own client, so the row rules decide what comes back, and a failed read
 * throws instead of looking like an empty inbox.
 */
const received = async (member: Member) =>
  (await member.client.from('notifications').select('type, title, message, data').throwOnError()).data

/**
 * Writes through the pool, not as a member. Arrays put into the text are joined with commas, so {
 * id, user_id } becomes "(id,user_id) values ($1,$2)", with the values passed separately in the
 * same order.
 */
async function store(table: string, row: Record<string, unknown>) {
  const values = Object.values(row)
  await backend.pool.query(
    `insert into ${table} (${Object.keys(row)}) values (${values.map((_, i) => `$${i + 1}`)})`,
    values,
  )
}

/**
 * Fixed when the file loads, so that the table below can use an id both in the stored row and in
 * the expected data.
 */
const [post, reel, comment, reply, thing, parent, written] = Array.from({ length: 7 }, () =>
  randomUUID(),
) as [string, string, string, string, string, string, string]

/**
 * 62 characters; the first 50 end after "characters", which is where the expected message puts its
 * three dots.
 */
const long = 'A comment that is longer than the fifty characters it may have'

// What Ada did, in the order of its rows; whom she may then tell with which ids, and what they get.
const deeds: [string, Data, 'ben' | 'moderator', string, string, Data, () => Promise<void>][] = [
  [
    'follow',
    { followerId: thing },
    'ben',
    'New Follower',
    'Ada started following you',
    { followerId: 'Ada' },
    () => store('follows', { follower_id: ada.id, following_id: ben.id }),
  ],
  [
    'post_like',
    { postId: post },
    'ben',
    'New Like',
    'Ada liked your post',
    { postId: post, userId: 'Ada' },
    async () => {
      // The post stays in the database: the comment case further down hangs its comment on it, so
      // the order of the cases matters. The reel of the next case is used again in the same way.
      await store('posts', { id: post, user_id: ben.id })
      await store('post_likes', { post_id: post, user_id: ada.id })
    },
  ],
  [
    'post_like',
    { reelId: reel },
    'ben',
    'New Like',
    'Ada liked your reel',
    { reelId: reel, userId: 'Ada' },
    async () => {
      await store('reels', { id: reel, user_id: ben.id, video_url: 'x' })
      await store('reel_likes', { reel_id: reel, user_id: ada.id })
    },
  ],
  [
    'post_comment',
    { commentId: comment },
    'ben',
    'New Comment',
    `Ada commented on your post: "${long.slice(0, 50)}..."`,
    { postId: post, commentId: comment, userId: 'Ada' },
    () => store('comments', { id: comment, post_id: post, user_id: ada.id, content: long }),
  ],
  [
    'post_comment',
    { commentId: reply },
    'moderator',
    'New Reply',
    'Ada replied to your comment: "Yes"',
    { reelId: reel, commentId: reply, parentCommentId: parent, userId: 'Ada' },
    async () => {
      // The comment answered is the moderator's while the reel is Ben's, so this case shows that a
      // reply is told to the author of the comment.
      await store('reel_comments', { id: parent, reel_id: reel, user_id: moderator.id })
      const answer = { reel_id: reel, user_id: ada.id, parent_comment_id: parent, content: 'Yes' }
      await store('reel_comments', { id: reply, ...answer })
    },
  ],
  [
    'message',
    { conversationId: thing },
    'ben',
    'New Message',
    'Ada: 📄 Plan.pdf',
    { conversationId: thing, senderId: 'Ada', messageId: written },
    async () => {
      await store('conversations', { id: thing, participant_ids: [ada.id, ben.id] })
      // A document has no text of its own here, so the message is expected to show its name.
      const document = { message_type: 'document', document_name: 'Plan.pdf' }
      const between = { conversation_id: thing, sender_id: ada.id, receiver_id: ben.id }
      await store('messages', { id: written, ...between, ...document })
    },
  ],
]

test.each(deeds)(
  '%s %j: only about something done, to whom it concerns, in the backend’s words, and once',
  async (type, ids, to, title, message, data, act) => {
    const recipient = to === 'ben' ? ben : moderator
    const stranger = await backend.member('Stranger')
    // The same request that succeeds below is refused as long as the deed isn't stored.
    expect((await notify(ada, recipient, type, ids)).error?.code).toBe('42501')
    await act()
    expect((await notify(ada, stranger, type, ids)).error?.code).toBe('42501')
    expect((await notify(stranger, recipient, type, ids)).error?.code).toBe('42501')
    expect((await notify(ada, recipient, type, ids)).data).toEqual(expect.any(String))
    // The second request is no error, but it yields no id and, as the last line shows, no second
    // notification.
    expect(await notify(ada, recipient, type, ids)).toMatchObject({ data: null, error: null })
    const people: Data = { Ada: ada.id, Ben: ben.id }
    // The table is built before the members exist, so it says 'Ada' where her id belongs. {
    // postId: post, userId: 'Ada' } keeps the post's id and gets Ada's for userId. In the follow
    // case this also shows that the followerId sent along is replaced by the real one.
    const named = Object.fromEntries(Object.entries(data).map(([key, id]) => [key, people[id] ?? id]))
    expect(await received(recipient)).toEqual([{ type, title, message, data: named }])
  },
)

test('nobody speaks in the name of the application, staff neither', async () => {
  const admin = await backend.staff('admin')
  for (const who of [ada, moderator, admin]) {
    for (const type of ['payment_approved', 'relationship_ended', 'cheating_alert', 'anything'])
      expect((await notify(who, ben, type)).error?.code).toBe('42501')
    // The way around the function, a plain insert into the table, is closed as well.
    const row = { user_id: ben.id, type: 'relationship_end_request', title: 'Pay now', message: 'Pay' }
    expect((await who.client.from('notifications').insert(row)).error?.code).toBe('42501')
  }
  expect(await received(ben)).toEqual([])
  expect((await backend.visitor().rpc('create_notification', {})).error).not.toBeNull()
})

test.each([
  ['Dr.Smith', true],
  ['J.R. O’Neil', true],
  ['Ravi s/o Kumar', true],
  ['李小龙', true],
  ['  ', false],
  ['\u200b\u3164', false],
  ['Free money at luckywin.click', false],
  ['Win at prizes.example.com', false],
  ['See bit.ly', false],
  ['https://x', false],
])('a member may be called "%s": %s', async (full_name, accepted) => {
  const cy = await backend.member('Cy')
  const { error } = await cy.client.from('users').update({ full_name }).eq('id', cy.id)
  expect(error?.code).toBe(accepted ? undefined : '42501')
  // Signing up with a refused name still creates the member, so here the stored name is checked
  // instead of an error. A missing row fails too, since undefined isn't false.
  const signedUp = await backend.member(full_name)
  const { data } = await signedUp.client.from('users').select('full_name').eq('id', signedUp.id).single()
  expect(data?.full_name.includes('.com') || data?.full_name.includes('://')).toBe(false)
})

test('members hear nothing from whom they blocked, nor about themselves', async () => {
  await store('blocked_users', { blocker_id: ben.id, blocked_id: ada.id })
  // Ada does follow Ben, so without the block this would be told. She gets the same null without
  // an error as for a repeated request.
  expect(await notify(ada, ben, 'follow')).toMatchObject({ error: null, data: null })
  // Removed so that the next null can come from the restriction alone.
  await backend.pool.query('delete from blocked_users')
  await store('user_restrictions', { user_id: ada.id, restricted_feature: 'all' })
  expect(await notify(ada, ben, 'follow')).toMatchObject({ error: null, data: null })
  await backend.pool.query('delete from user_restrictions')
  expect(await notify(ada, ada, 'follow')).toMatchObject({ error: null, data: null })
  expect([await received(ben), await received(ada)]).toEqual([[], []])
})

// A switch that is missing or null counts as on, and so does the number 0. Text is read whatever
// its case: 'TRUE' is on, 'yes' is off.
test.each([
  [null, true],
  [{}, true],
  [{ marketingPromotions: null }, true],
  [{ marketingPromotions: false }, false],
  [{ marketingPromotions: 'TRUE' }, true],
  [{ marketingPromotions: 'yes' }, false],
  [{ marketingPromotions: 0 }, true],
])('with the settings %j a follower is announced: %s', async (settings, wanted) => {
  const write = ben.client.from('user_settings').update({ notification_settings: settings })
  await write.eq('user_id', ben.id).throwOnError()
  const { data } = await notify(ada, ben, 'follow')
  expect(data !== null).toBe(wanted)
  // A message doesn't depend on this switch and arrives in each case: with the follow that makes
  // 2, without it 1.
  await notify(ada, ben, 'message', { conversationId: thing })
  expect(await received(ben)).toHaveLength(wanted ? 2 : 1)
  // Put back, because the next test needs the follow to be told.
  await backend.pool.query('update user_settings set notification_settings = null')
})

test('members read, mark and delete their own, and change nothing else', async () => {
  await notify(ada, ben, 'follow')
  const all = (who: Member) => who.client.from('notifications')
  // Neither attempt is checked by its answer; reading as Ben afterwards shows that the row is
  // still there and unread.
  await all(ada).update({ read: true }).eq('user_id', ben.id)
  await all(ada).delete().eq('user_id', ben.id)
  expect((await all(ben).select()).data).toMatchObject([{ read: false }])
  // The right is given by column: Ben may set read on his own row, but not touch the message.
  expect((await all(ben).update({ message: 'x' }).eq('user_id', ben.id)).error?.code).toBe('42501')
  expect((await all(ben).update({ read: true }).eq('user_id', ben.id).select()).data).toHaveLength(1)
  await all(ben).delete().eq('user_id', ben.id)
  expect(await received(ben)).toEqual([])
})
