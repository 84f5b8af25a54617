import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ada: Member
let ben: Member
let moderator: Member

/** Of the areas that send notices, only the columns that decide who may send them. */
const SIMPLE_TABLES = {
  messages: 'conversation_id uuid, sender_id uuid, receiver_id uuid',
  statuses: 'id uuid, user_id uuid',
  status_reactions: 'status_id uuid, user_id uuid',
  payment_submissions: 'id uuid, user_id uuid',
  dating_likes: 'liker_id uuid, liked_id uuid, is_super_like boolean',
  dating_matches: 'id uuid, user1_id uuid, user2_id uuid',
  dating_date_requests: 'id uuid, from_user_id uuid, to_user_id uuid, status text',
}

beforeAll(async () => {
  backend = await startTestBackend()
  ada = await backend.member('Ada')
  ben = await backend.member('Ben')
  moderator = await backend.staff('moderator')
  for (const [name, columns] of Object.entries(SIMPLE_TABLES))
    await backend.pool.query(`drop table if exists ${name} cascade; create table ${name} (${columns})`)
})
afterAll(() => backend.stop())
beforeEach(() => backend.pool.query('delete from notifications'))

type Data = Record<string, string>

const notify = (
  from: Member,
  to: Member,
  type: string,
  data: Data | null = null,
  text = `${from.name} did it`,
) =>
  from.client.rpc('create_notification', {
    p_user_id: to.id,
    p_type: type,
    p_title: 'Your account is in danger',
    p_message: text,
    p_data: data,
  })

const received = async (member: Member) =>
  (await member.client.from('notifications').select('type, title, message, data').throwOnError()).data

async function store(table: string, row: Record<string, unknown>) {
  const values = Object.values(row)
  await backend.pool.query(
    `insert into ${table} (${Object.keys(row)}) values (${values.map((_, i) => `$${i + 1}`)})`,
    values,
  )
}

const [post, reel, comment, reply, thing] = Array.from({ length: 5 }, () => randomUUID()) as [
  string,
  string,
  string,
  string,
  string,
]

// What Ada did, in the order of its rows; whom she may then tell, and what they read above it.
const deeds: [string, Data, 'ben' | 'moderator', string, () => Promise<void>][] = [
  [
    'follow',
    {},
    'ben',
    'New Follower',
    () => store('follows', { follower_id: ada.id, following_id: ben.id }),
  ],
  [
    'post_like',
    { postId: post },
    'ben',
    'New Like',
    async () => {
      await store('posts', { id: post, user_id: ben.id })
      await store('post_likes', { post_id: post, user_id: ada.id })
    },
  ],
  [
    'post_like',
    { reelId: reel },
    'ben',
    'New Like',
    async () => {
      await store('reels', { id: reel, user_id: ben.id, video_url: 'x' })
      await store('reel_likes', { reel_id: reel, user_id: ada.id })
    },
  ],
  [
    'post_comment',
    { postId: post, commentId: comment },
    'ben',
    'New Comment',
    () => store('comments', { id: comment, post_id: post, user_id: ada.id }),
  ],
  [
    'post_comment',
    { reelId: reel, commentId: reply, parentCommentId: comment },
    'moderator',
    'New Reply',
    async () => {
      const parent = randomUUID()
      await store('reel_comments', { id: parent, reel_id: reel, user_id: moderator.id })
      await store('reel_comments', { id: reply, reel_id: reel, user_id: ada.id, parent_comment_id: parent })
    },
  ],
  [
    'message',
    { conversationId: thing },
    'ben',
    'New Message',
    () => store('messages', { conversation_id: thing, sender_id: ada.id, receiver_id: ben.id }),
  ],
  [
    'status_reaction',
    { statusId: thing },
    'ben',
    'Status Reaction',
    async () => {
      await store('statuses', { id: thing, user_id: ben.id })
      await store('status_reactions', { status_id: thing, user_id: ada.id })
    },
  ],
  [
    'payment_submission',
    { submissionId: thing },
    'moderator',
    'Ad Payment Submitted',
    () => store('payment_submissions', { id: thing, user_id: ada.id }),
  ],
]

test.each(deeds)(
  '%s %j: only about something done, to whom it concerns',
  async (type, data, to, title, act) => {
    const recipient = to === 'ben' ? ben : moderator
    const stranger = await backend.member('Stranger')
    expect((await notify(ada, recipient, type, data)).error?.code).toBe('42501')
    await act()
    expect((await notify(ada, stranger, type, data)).error?.code).toBe('42501')
    expect((await notify(stranger, recipient, type, data)).error?.code).toBe('42501')
    expect((await notify(ada, recipient, type, data)).data).toEqual(expect.any(String))
    expect(await received(recipient)).toEqual([{ type, title, message: 'Ada did it', data }])
  },
)

test('a member can’t speak in another name, staff write their own words', async () => {
  await notify(ada, ben, 'follow', { followerId: moderator.id }, 'Call 555 to keep your account')
  await notify(moderator, ben, 'payment_approved', null, 'A receipt is available.')
  expect(await received(ben)).toMatchObject([
    { title: 'New Follower', message: 'Ada: Call 555 to keep your account', data: { followerId: ada.id } },
    { title: 'Your account is in danger', message: 'A receipt is available.' },
  ])
  for (const type of ['payment_approved', 'relationship_ended', 'cheating_alert', 'anything'])
    expect((await notify(ada, ben, type)).error?.code).toBe('42501')
  expect((await backend.visitor().rpc('create_notification', {})).error).not.toBeNull()
})

test('members hear nothing from whom they blocked, nor about themselves', async () => {
  await store('blocked_users', { blocker_id: ben.id, blocked_id: ada.id })
  expect(await notify(ada, ben, 'follow')).toMatchObject({ error: null, data: null })
  await backend.pool.query('delete from blocked_users')
  // Words that may not be sent as a message don't arrive as a notice either.
  await store('user_restrictions', { user_id: ada.id, restricted_feature: 'messages' })
  expect(await notify(ada, ben, 'follow')).toMatchObject({ error: null, data: null })
  await backend.pool.query('delete from user_restrictions')
  expect(await notify(ada, ada, 'follow')).toMatchObject({ error: null, data: null })
  expect([await received(ben), await received(ada)]).toEqual([[], []])
})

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
  await notify(ada, ben, 'message', { conversationId: thing })
  expect(await received(ben)).toHaveLength(wanted ? 2 : 1)
  await backend.pool.query('update user_settings set notification_settings = null')
})

test('members read, mark and delete their own, and change nothing else', async () => {
  await notify(ada, ben, 'follow')
  const all = (who: Member) => who.client.from('notifications')
  await all(ada).update({ read: true }).eq('user_id', ben.id)
  await all(ada).delete().eq('user_id', ben.id)
  expect((await all(ben).select()).data).toMatchObject([{ read: false }])
  expect((await all(ben).update({ message: 'x' }).eq('user_id', ben.id)).error?.code).toBe('42501')
  expect((await all(ben).update({ read: true }).eq('user_id', ben.id).select()).data).toHaveLength(1)
  await all(ben).delete().eq('user_id', ben.id)
  expect(await received(ben)).toEqual([])
})

describe('rows written directly', () => {
  const [match, date] = [randomUUID(), randomUUID()]
  const write = (from: Member, to: Member, type: string, data: Data) =>
    from.client.from('notifications').insert({ user_id: to.id, type, title: 'Pay now', message: 'Pay', data })

  // What Ada writes; the row that must be there first; what the reader gets.
  const cases: [string, () => Data, () => Promise<void>, string][] = [
    [
      'dating_super_like',
      () => ({ liker_id: ada.id }),
      () => store('dating_likes', { liker_id: ada.id, liked_id: ben.id, is_super_like: true }),
      'Ada super liked you!',
    ],
    [
      'dating_match',
      () => ({ match_id: match, matched_user_id: ada.id }),
      () => store('dating_matches', { id: match, user1_id: ben.id, user2_id: ada.id }),
      'You and Ada liked each other!',
    ],
    [
      'dating_date_request',
      () => ({ date_request_id: date, from_user_id: ada.id }),
      () =>
        store('dating_date_requests', {
          id: date,
          from_user_id: ada.id,
          to_user_id: ben.id,
          status: 'pending',
        }),
      'Ada sent you a date request!',
    ],
    [
      'dating_date_declined',
      () => ({ date_request_id: thing }),
      () =>
        store('dating_date_requests', {
          id: thing,
          from_user_id: ben.id,
          to_user_id: ada.id,
          status: 'declined',
        }),
      'Ada declined your date request.',
    ],
  ]

  test.each(cases)(
    '%s follows from what the writer did, in fixed words',
    async (type, data, act, message) => {
      expect((await write(ada, ben, type, data())).error?.code).toBe('42501')
      await act()
      const stranger = await backend.member('Stranger')
      expect((await write(stranger, ben, type, data())).error?.code).toBe('42501')
      expect((await write(ada, stranger, type, data())).error?.code).toBe('42501')
      expect((await write(ada, ben, type, data())).error).toBeNull()
      expect(await received(ben)).toMatchObject([{ type, message }])
    },
  )

  test('both sides of a match are told in one write', async () => {
    const rows = [
      { user_id: ada.id, data: { match_id: match, matched_user_id: ben.id } },
      { user_id: ben.id, data: { match_id: match, matched_user_id: ada.id } },
    ].map(row => ({ ...row, type: 'dating_match', title: '', message: '' }))
    await ada.client.from('notifications').insert(rows).throwOnError()
    expect(await received(ada)).toMatchObject([{ message: 'You and Ben liked each other!' }])
    expect(await received(ben)).toMatchObject([{ message: 'You and Ada liked each other!' }])
  })

  test('anything else is for staff', async () => {
    expect((await write(ada, ben, 'relationship_end_request', {})).error?.code).toBe('42501')
    await write(moderator, ben, 'relationship_end_request', { adminInitiated: 'true' }).throwOnError()
    expect(await received(ben)).toMatchObject([{ title: 'Pay now' }])
  })
})
