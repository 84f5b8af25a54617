/*
 * Exercises a running test backend through the members' own clients to show what a block between
 * two people stops and what it leaves alone. The setup stores one block, by quiet against pushy,
 * and friend stays outside it as the control whose calls still work. Rows that a member could not
 * write are seeded in SQL through backend.pool, and the outcome is then read as the member
 * concerned. Backend, members and rows are shared by the tests and stay in place, so their order
 * matters; tests that need a state before the block create members of their own.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let quiet: Member
let pushy: Member
let friend: Member

// The members have to exist before the block can name their ids. The client reports a failed
// insert in its result instead of throwing, so without throwOnError the tests would run with no
// block in place.
beforeAll(async () => {
  backend = await startTestBackend()
  quiet = await backend.member('Quiet')
  pushy = await backend.member('Pushy')
  friend = await backend.member('Friend')
  await quiet.client
    .from('blocked_users')
    .insert({ blocker_id: quiet.id, blocked_id: pushy.id })
    .throwOnError()
})
afterAll(() => backend.stop())

/**
 * A function, because quiet and pushy are assigned only in beforeAll; an array built while the
 * module loads would hold undefined. The single stored block is tried in both directions this way.
 */
const both = () =>
  [
    [quiet, pushy],
    [pushy, quiet],
  ] as const

/**
 * PromiseLike rather than Promise, because the client's query builders are thenables that send
 * their request when awaited.
 */
type Answer = PromiseLike<{ data: unknown; error: { code: string } | null }>
/** Whether a request came to anything: neither refused nor empty. */
const reached = async (request: Answer) => {
  const { data, error } = await request
  // Refused calls, null and an empty list all count as nothing. A result of { data: [], error:
  // null } gives false, while an id or a list with one row gives true.
  return !error && data !== null && !(Array.isArray(data) && data.length === 0)
}

/** Every procedure that takes a member's id, with what a member would give it to reach another. */
const TAKE_A_MEMBER: Record<string, (other: Member) => Record<string, unknown>> = {
  // Arguments are passed by name, so these keys must match the parameter names of the procedures,
  // and presence_of wants a list even for one member.
  open_conversation: ({ id }) => ({ other_id: id }),
  presence_of: ({ id }) => ({ member_ids: [id] }),
  get_profile: ({ id }) => ({ member: id }),
}
/** The one who blocked still finds the profile, to take the block back. */
const FOR_THE_BLOCKER = ['get_profile']
/** These need more than an id, and are tried across a block below or among the tests of their area. */
const TRIED_ELSEWHERE = [
  'book_professional',
  'create_date_request',
  'create_notification',
  'dating_compatibility',
  'delete_conversation',
  'discover_dating_profiles',
  'find_professionals',
  'get_bookable_professional',
  'get_dating_profile',
  'get_member_relationship',
  'like_dating_profile',
  'register_relationship',
  'request_live_help',
  'send_ai_message',
  'update_ai_learnings',
]
/** Whose ids name something else, such as a request or a post, or that staff alone may call. */
const TAKE_OTHER_IDS = `
  accept_live_help answer_escalation cancel_live_help decline_live_help decrement_professional_session_count end_live_help
  increment_professional_session_count request_session_address why_professional_cannot_accept
  archive_status create_status react_to_status set_status_audience status_feed submit_ad_payment
  verify_ad_payment view_status
  ban_member correct_date_of_birth decide_appeal decide_report find_accounts find_relationships lift_restriction unban_member
  accept_relationship_request ad_standing apply_as_professional approve_identity_document approve_professional
  approve_professional_application cancel_booking cancel_date_request complete_booking confirm_booking
  confirm_relationship_end delete_dating_profile delete_member delete_professional_profile decide_relationship_end
  insert_user_legal_acceptance moderate_dating_profile moderate_professional_review post_threads reel_threads
  reject_identity_document reject_professional_application reject_relationship_end reject_relationship_request
  report_false_relationship request_relationship_end reschedule_booking resolve_false_relationship_report
  respond_to_date_request resubmit_professional_profile set_professional_service staff_delete_relationship
  staff_end_relationship staff_request_relationship_end staff_verify_relationship review_prompt_suggestion suspend_professional
  unmatch_dating_member update_date_request withdraw_registration withdraw_relationship_end`.match(
  /\w+/g,
) as string[]

test('every procedure that takes ids is known: a new one that takes a member’s has to be tried here', async () => {
  // Asks the database catalogue instead of a list kept by hand. The && keeps procedures with at
  // least one input of type uuid or uuid[], and distinct folds overloads into one name. An id
  // passed as text or inside JSON is not found this way.
  const { rows } = await backend.pool.query(
    `select distinct proname as name from pg_proc
     where pronamespace = 'public'::regnamespace and has_function_privilege('authenticated', oid, 'execute')
       and (proargtypes::oid[] && array['uuid'::regtype, 'uuid[]'::regtype]::oid[])`,
  )
  const known = [...Object.keys(TAKE_A_MEMBER), ...TRIED_ELSEWHERE, ...TAKE_OTHER_IDS]
  // Comparing the names themselves with an empty list makes a failure print which procedures still
  // have to be sorted into one of the lists above.
  expect(rows.map(({ name }) => name).filter(name => !known.includes(name))).toEqual([])
})

test.each(Object.keys(TAKE_A_MEMBER))('%s reaches nobody across a block', async name => {
  const call = (from: Member, to: Member) => from.client.rpc(name, TAKE_A_MEMBER[name]?.(to))
  // The control comes first: if friend gets through with the same arguments, an empty result for
  // pushy is due to the block and not to a bad call.
  expect(await reached(call(friend, quiet))).toBe(true)
  expect(await reached(call(pushy, quiet))).toBe(false)
  // For get_profile this expects true, for open_conversation and presence_of false.
  expect(await reached(call(quiet, pushy))).toBe(FOR_THE_BLOCKER.includes(name))
})

test('neither follows, writes to, likes or answers the other', async () => {
  const conversation = randomUUID()
  // Written in SQL because open_conversation does not open one across a block. The row stays, and
  // from then on open_conversation returns it even to these two, so the test of the procedures
  // above has to run before this one.
  await backend.pool.query('insert into conversations (id, participant_ids) values ($1, $2)', [
    conversation,
    [quiet.id, pushy.id],
  ])
  for (const [from, to] of both()) {
    const { rows: posts } = await backend.pool.query(
      `insert into posts (user_id, content, moderation_status) values ($1, 'Hi', 'approved') returning id`,
      [to.id],
    )
    // The comment stands under a post by friend, so a refused like or reply comes from the block
    // with the comment's author, not from one with the author of the post.
    const { rows: comments } = await backend.pool.query(
      `with post as (insert into posts (user_id, moderation_status) values ($1, 'approved') returning id)
       insert into comments (post_id, user_id, content) select id, $2, 'Hi' from post returning id, post_id`,
      [friend.id, to.id],
    )
    const [post, comment] = [posts[0].id, comments[0]]
    const by = { user_id: from.id }
    const acts = {
      follows: { follower_id: from.id, following_id: to.id },
      messages: { conversation_id: conversation, sender_id: from.id, receiver_id: to.id, content: 'Hi' },
      post_likes: { ...by, post_id: post },
      comment_likes: { ...by, comment_id: comment.id },
      comments: { ...by, post_id: post, content: 'Hi' },
    }
    // The reply gets a key of its own because comments is already taken by the plain comment; the
    // loop turns it back into that table.
    const refused = { ...acts, reply: { ...by, post_id: comment.post_id, parent_comment_id: comment.id } }
    for (const [table, row] of Object.entries(refused)) {
      const { error } = await from.client.from(table === 'reply' ? 'comments' : table).insert(row as object)
      // 42501 is Postgres's insufficient_privilege, which a row policy raises on a refused insert.
      // A broken foreign key would give another code and fail here. The table is compared too, so
      // that a failure names it.
      expect([table, error?.code]).toEqual([table, '42501'])
    }
    // What there is stays readable.
    expect((await from.client.rpc('open_conversation', { other_id: to.id })).data).toBe(conversation)
    // A read is filtered rather than refused: the answer is an empty list. An error would leave
    // data null and fail the comparison.
    const { data } = await from.client.from('user_status').select('user_id').eq('user_id', to.id)
    expect(data).toEqual([])
  }
})

test('whoever was blocked no longer reads whom the other follows and what they like', async () => {
  const [hidden, blocked] = [await backend.member('Hidden'), await backend.member('Blocked')]
  // $1 is hidden, $2 blocked and $3 friend. All content belongs to blocked and every reaction
  // comes from hidden, so even the owner of a post is covered. Postgres runs the inserts a to f to
  // the end although nothing selects from them.
  await backend.pool.query(
    `with post as (insert into posts (user_id, moderation_status) values ($2, 'approved') returning id),
       reel as (insert into reels (user_id, video_url, moderation_status) values ($2, '', 'approved') returning id),
       comment as (insert into comments (user_id, post_id) select $2, id from post returning id),
       reel_comment as (insert into reel_comments (user_id, reel_id) select $2, id from reel returning id),
       story as (insert into statuses (user_id, content_type, privacy_level) values ($2, 'text', 'public') returning id),
       a as (insert into post_likes (post_id, user_id) select id, $1 from post),
       b as (insert into reel_likes (reel_id, user_id) select id, $1 from reel),
       c as (insert into comment_likes (comment_id, user_id) select id, $1 from comment),
       d as (insert into reel_comment_likes (comment_id, user_id) select id, $1 from reel_comment),
       e as (insert into status_views (status_id, viewer_id) select id, $1 from story),
       f as (insert into status_reactions (status_id, user_id, reaction_type) select id, $1, 'heart' from story)
     insert into follows (follower_id, following_id) values ($1, $3), ($3, $1), ($1, $2)`,
    [hidden.id, blocked.id, friend.id],
  )
  // Maps each table to the column that holds who acted. The order counts, because read() collects
  // names in it and the result is compared with these keys.
  const columns = {
    follows: 'follower_id',
    post_likes: 'user_id',
    reel_likes: 'user_id',
    comment_likes: 'user_id',
    reel_comment_likes: 'user_id',
    status_reactions: 'user_id',
    status_views: 'viewer_id',
  }
  const read = async () => {
    const found = []
    for (const [table, column] of Object.entries(columns)) {
      // throwOnError keeps a failed read from passing as an empty one.
      const { data } = await blocked.client.from(table).select(column).eq(column, hidden.id).throwOnError()
      if (data.length > 0) found.push(table)
    }
    return found
  }
  // Everything has to be readable before the block, or the empty list after it would prove
  // nothing.
  expect(await read()).toEqual(Object.keys(columns))
  await hidden.client
    .from('blocked_users')
    .insert({ blocker_id: hidden.id, blocked_id: blocked.id })
    .throwOnError()
  expect(await read()).toEqual([])
  // The other direction: friend's follow of hidden was stored above, and blocked may not see that
  // either.
  const followers = blocked.client.from('follows').select('follower_id').eq('following_id', hidden.id)
  expect((await followers).data).toEqual([])
})

test('what was done before a block is not told after it', async () => {
  // Stored directly, since the clients of these two are refused such a row while the block stands.
  await backend.pool.query('insert into follows (follower_id, following_id) values ($1, $2), ($2, $1)', [
    quiet.id,
    pushy.id,
  ])
  for (const [from, to] of both()) {
    const notice = { p_user_id: to.id, p_type: 'follow', p_title: '', p_message: '' }
    // The call is not refused but answers with null, so the sender gets no error that would point
    // to the block.
    expect(await from.client.rpc('create_notification', notice)).toMatchObject({ error: null, data: null })
  }
})

test('whoever was blocked sees name and picture only beside what the two share or anybody reads', async () => {
  const [hidden, blocked, admin] = [
    await backend.member('Hidden'),
    await backend.member('Blocked'),
    await backend.staff('admin'),
  ]
  const sees = async (who: Member, id: string) =>
    (await who.client.from('users').select('full_name').eq('id', id).throwOnError()).data?.length === 1
  const block = (by: Member, whom: Member) =>
    by.client.from('blocked_users').insert({ blocker_id: by.id, blocked_id: whom.id }).throwOnError()
  // Hidden and blocked end up blocking each other, yet see differently: hidden, whose block came
  // first, still finds blocked, while blocking back does not let blocked find hidden. Staff see
  // hidden in spite of the block.
  await block(hidden, blocked)
  await block(hidden, admin)
  await block(blocked, hidden)
  expect(await sees(blocked, hidden.id)).toBe(false)
  expect(await sees(hidden, blocked.id)).toBe(true)
  expect(await sees(admin, hidden.id)).toBe(true)
  expect(await sees(friend, hidden.id)).toBe(true)

  for (const [shared, values] of [
    ['conversations (participant_ids)', `array['${hidden.id}', '${blocked.id}']::uuid[]`],
    ['posts (user_id, moderation_status)', `'${hidden.id}', 'approved'`],
  ]) {
    const { rows } = await backend.pool.query(`insert into ${shared} values (${values}) returning id`)
    expect([shared, await sees(blocked, hidden.id)]).toEqual([shared, true])
    // Takes the table name from the text, 'posts' from 'posts (user_id, moderation_status)'.
    // Removing the row lets the next case stand alone, and the check after the loop shows that the
    // name disappears again.
    await backend.pool.query(`delete from ${shared?.split(' ')[0]} where id = $1`, [rows[0].id])
  }
  expect(await sees(blocked, hidden.id)).toBe(false)
})

test('the key of a deleted row, which everybody hears, names no member', async () => {
  // By default Postgres publishes the primary key of a deleted row. The query lists published
  // tables where a primary key column is also part of a foreign key, whichever table that refers
  // to, and expects none.
  const { rows } = await backend.pool.query(
    `select distinct c.relname as name from pg_publication_tables p
       join pg_class c on c.relname = p.tablename and c.relnamespace = 'public'::regnamespace
       join pg_index i on i.indrelid = c.oid and i.indisprimary
       join pg_constraint f on f.conrelid = c.oid and f.contype = 'f' and f.conkey && i.indkey::int2[]
     where pubname = 'supabase_realtime' order by 1`,
  )
  expect(rows).toEqual([])
})

test('a heartbeat is no event, a change of presence is one', async () => {
  // A member without a row yet counts as 0, and Number() makes the sum below work even if the
  // driver hands the count over as text.
  const changes = async () =>
    Number(
      (await backend.pool.query('select changes from presence_changes where user_id = $1', [friend.id]))
        .rows[0]?.changes ?? 0,
    )
  // The first call may itself change friend's presence, so the baseline is read after it. The
  // second is then a pure heartbeat and must leave the count alone, while the change to away adds
  // exactly one.
  await friend.client.rpc('stay_online').throwOnError()
  const before = await changes()
  await friend.client.rpc('stay_online').throwOnError()
  expect(await changes()).toBe(before)
  await friend.client
    .from('user_status')
    .update({ status_type: 'away' })
    .eq('user_id', friend.id)
    .throwOnError()
  expect(await changes()).toBe(before + 1)
  const live = await backend.pool.query(`select from pg_publication_tables where tablename = 'user_status'`)
  expect(live.rowCount).toBe(0)
})
