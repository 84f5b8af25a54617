/*
 * Plays live help through: a client opens a conversation with the assistant and asks for a
 * professional, who accepts, declines, stays silent or drops out. Members act through their own
 * clients, so permissions apply, while the pool serves setup, state and staff's changes. Minutes
 * pass only on paper: letPass ages the stored times, and watch must run after it to act on them.
 * The tests share one backend, and each makes a role of its own to keep its professionals apart.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
/**
 * Id of the member whom clients converse with. Their messages are addressed to it even while a
 * professional is in the conversation.
 */
let assistant: string
beforeAll(async () => {
  backend = await startTestBackend()
  assistant = (await backend.pool.query('select private.assistant_id() as id')).rows[0].id
})
afterAll(() => backend.stop())

/**
 * Gives undefined for a call that succeeded. Otherwise 42501 marks a caller who may not do this,
 * and 22023 a call whose argument or moment is wrong.
 */
const codeOf = async (call: PromiseLike<{ error: { code: string } | null }>) => (await call).error?.code

/** Nobody of one test is offered in another. */
async function newRole(): Promise<string> {
  const { rows } = await backend.pool.query(
    `insert into professional_roles (name, category) values ('Listener', 'Tests') returning id`,
  )
  return rows[0].id
}

/**
 * Profile and status are made in one statement, because the status needs the id that the profile
 * has just got. The rating settles who is asked first: with 3, 2 and 1 the tests expect Ann, then
 * Bob, then Cat.
 */
async function professional(role: string, name: string, rating = 0) {
  const member = await backend.member(name)
  const { rows } = await backend.pool.query(
    `with made as (
       insert into professional_profiles (user_id, role_id, full_name, approval_status, rating_average)
       values ($1, $2, $3, 'approved', $4) returning id
     ) insert into professional_status (professional_id, status) select id, 'online' from made
     returning professional_id as id`,
    [member.id, role, name, rating],
  )
  await member.client.rpc('stay_online').throwOnError()
  // `id` is the member and `profile` the professional. Requests, sessions and status rows go by
  // the profile, messages, blocks and notices by the member.
  return { ...member, profile: rows[0].id as string }
}
type Professional = Awaited<ReturnType<typeof professional>>

async function client(name = 'Mia') {
  const member = await backend.member(name)
  const { data } = await member.client.rpc('open_conversation', { other_id: assistant }).throwOnError()
  return { ...member, conversation: data as string }
}
type Client = Awaited<ReturnType<typeof client>>

/**
 * `changes` is spread last, so a test can replace any argument. p_id is new for each call unless a
 * test passes its own to send one request twice.
 */
const ask = (who: Client, whom: Professional, role: string, changes = {}) =>
  who.client.rpc('request_live_help', {
    p_id: randomUUID(),
    p_conversation_id: who.conversation,
    p_professional_id: whom.profile,
    p_role_id: role,
    p_summary: 'I need to talk',
    p_consent: true,
    ...changes,
  })

/** The newest session of the conversation. */
async function session(who: Client) {
  const { rows } = await backend.pool.query(
    'select * from professional_sessions where conversation_id = $1 order by created_at desc limit 1',
    [who.conversation],
  )
  // Read through the pool, so it shows the stored state whoever may see it. It is undefined when
  // the conversation has no session.
  return rows[0]
}

const write = (from: Member, to: string, conversation: string, content: string) =>
  from.client.from('messages').insert({
    conversation_id: conversation,
    sender_id: from.id,
    receiver_id: to,
    content,
  })

/**
 * Tells null, a conversation that this reader can't see at all, from a list of texts. maybeSingle
 * is what turns a missing row into null instead of an error.
 */
const textsFor = async (who: Member, conversation: string) => {
  const { data } = await who.client
    .from('member_conversations')
    .select()
    .eq('id', conversation)
    .maybeSingle()
    .throwOnError()
  return data?.messages.map(({ content }: { content: string }) => content) ?? null
}

/**
 * Oldest first, so at(-1) is the latest notice.
 */
const notices = async (who: Member) =>
  (await who.client.from('notifications').select('title, message').order('created_at').throwOnError()).data

const sessionCount = async ({ profile }: Professional) =>
  (
    await backend.pool.query(
      'select current_session_count from professional_status where professional_id = $1',
      [profile],
    )
  ).rows[0].current_session_count

/**
 * Asks and accepts, and throws if either is refused, so a test never goes on without a session
 * that was really accepted.
 */
async function activeSession(role: string, whom: Professional, who?: Client) {
  const member = who ?? (await client())
  await ask(member, whom, role).throwOnError()
  const { id } = await session(member)
  await whom.client.rpc('accept_live_help', { p_id: id }).throwOnError()
  return { member, id }
}

/** As if everything of the session had happened so much earlier. */
const letPass = async (who: Client, time: string) => {
  // Calls add up: 4 minutes 50 seconds and then 10 seconds make 5 minutes. A
  // professional_joined_at that is null stays null, and since all sessions of the conversation
  // move by the same span, the newest stays the newest.
  await backend.pool.query(
    `update professional_sessions set created_at = created_at - $2::interval,
       professional_joined_at = professional_joined_at - $2::interval where conversation_id = $1`,
    [who.conversation, time],
  )
  // How long nobody has written is kept with the conversation and not with the session, so it has
  // to age too.
  await backend.pool.query(
    'update conversations set last_message_at = last_message_at - $2::interval where id = $1',
    [who.conversation, time],
  )
  // Events know their session but not the conversation, hence the way through
  // professional_sessions.
  await backend.pool.query(
    `update escalation_events set created_at = created_at - $2::interval, updated_at = updated_at - $2::interval
     where session_id in (select id from professional_sessions where conversation_id = $1)`,
    [who.conversation, time],
  )
}
/**
 * Makes one pass over the sessions. Some tests run it twice, or at the same moment as
 * check_my_live_help, to see that its effect comes once.
 */
const watch = () => backend.pool.query('select private.watch_live_sessions()')

test('a professional is in the conversation from accepting to the end, and no longer', async () => {
  const role = await newRole()
  const paul = await professional(role, 'Paul')
  const mia = await client()
  // Taken back before the request is made, so this text must be missing from what Paul reads after
  // accepting, while the next one is there.
  await write(mia, assistant, mia.conversation, 'Never mind').throwOnError()
  await mia.client
    .from('messages')
    .update({ deleted_for_sender: true })
    .eq('content', 'Never mind')
    .throwOnError()
  await write(mia, assistant, mia.conversation, 'I feel alone').throwOnError()
  await ask(mia, paul, role).throwOnError()
  expect(await notices(paul)).toEqual([expect.objectContaining({ title: 'New Session Request' })])
  // A request brings Paul a notice and nothing more. Until he accepts he can neither read the
  // conversation nor write in it.
  expect(await textsFor(paul, mia.conversation)).toBeNull()
  expect(await codeOf(write(paul, mia.id, mia.conversation, 'Hi'))).toBe('42501')

  const { id } = await session(mia)
  await paul.client.rpc('accept_live_help', { p_id: id }).throwOnError()
  expect(await sessionCount(paul)).toBe(1)
  const introduction = expect.stringMatching(/^Great news! Paul, a verified Listener, has joined/)
  expect(await textsFor(paul, mia.conversation)).toEqual(['I feel alone', introduction])
  const { data: seen } = await paul.client.from('member_conversations').select().single().throwOnError()
  // To Paul the conversation shows himself and Mia as participants, without the assistant.
  expect(seen).toMatchObject({ participant_ids: [paul.id, mia.id], as_professional: true })

  // Paul's next message contains this word, and the warnings Mia can read must stay empty all the
  // same. The word remains in the shared database for the tests that follow.
  await backend.pool.query(`insert into trigger_words (word_phrase, severity) values ('darling', 'high')`)
  await write(paul, mia.id, mia.conversation, 'Tell me, darling').throwOnError()
  // Paul may write to Mia only, not to the assistant. Mia goes on writing to the assistant, and
  // Paul reads it and gets a notice of it.
  expect(await codeOf(write(paul, assistant, mia.conversation, 'Hi'))).toBe('42501')
  await write(mia, assistant, mia.conversation, 'Thank you').throwOnError()
  expect(await textsFor(mia, mia.conversation)).toEqual([
    'I feel alone',
    introduction,
    'Tell me, darling',
    'Thank you',
  ])
  expect((await mia.client.from('message_warnings').select().throwOnError()).data).toEqual([])
  expect((await notices(paul))?.at(-1)).toEqual({ title: 'New Message', message: 'Mia: Thank you' })

  await mia.client.rpc('end_live_help', { p_id: id }).throwOnError()
  expect(await sessionCount(paul)).toBe(0)
  expect(await textsFor(paul, mia.conversation)).toBeNull()
  // With the session over, the conversation is closed to Paul, but the message he sent himself
  // stays readable to him. Neither Mia's texts nor the introduction are in the list.
  expect((await paul.client.from('messages').select('content').throwOnError()).data).toEqual([
    { content: 'Tell me, darling' },
  ])
  expect(await codeOf(write(paul, mia.id, mia.conversation, 'Wait'))).toBe('42501')
  expect((await textsFor(mia, mia.conversation)).at(-1)).toMatch(/^Your session with Paul has ended/)
  // Paul did belong to this session, so the refusal is about the moment, as it has already ended.
  expect(await codeOf(paul.client.rpc('end_live_help', { p_id: id }))).toBe('22023')
})

test('only whose turn it is changes a session, and only once', async () => {
  const role = await newRole()
  const [paul, eve, mia] = [await professional(role, 'Paul'), await professional(role, 'Eve'), await client()]
  const other = await client('Otto')
  expect(await codeOf(ask(mia, paul, role, { p_conversation_id: other.conversation }))).toBe('42501')
  expect(await codeOf(ask(mia, paul, role, { p_consent: false }))).toBe('22023')
  // Spreading Paul over Mia gives the call his client and id but leaves her conversation, so he is
  // asking for himself in a conversation that is hers.
  expect(await codeOf(ask({ ...mia, ...paul, conversation: mia.conversation }, paul, role))).toBe('42501')

  // The same request sent twice and one to somebody else arrive together. Which of them wins is
  // left open, but at least one has to fail and a single session may come of it.
  const p_id = randomUUID()
  const asked = await Promise.all([
    ask(mia, paul, role, { p_id }),
    ask(mia, paul, role, { p_id }),
    ask(mia, eve, role),
  ])
  expect(asked.filter(({ error }) => error).length).toBeGreaterThan(0)
  const { id, professional_id } = await session(mia)
  // Eve may have won as well as Paul, so the stored row decides who plays which part from here on.
  const [mine, others] = professional_id === paul.profile ? [paul, eve] : [eve, paul]
  // PostgreSQL allows a select without columns; the rows come back empty but can still be counted.
  const { rows } = await backend.pool.query('select from professional_sessions where user_id = $1', [mia.id])
  expect(rows).toHaveLength(1)

  // Every call here has to leave the session pending, as the race below starts from that. Mia may
  // end a session of hers, but not one that nobody has accepted, hence 22023 for her and not
  // 42501. Comparing the name along with the code shows in a failure which call it was.
  for (const [who, change, refusal] of [
    [others, 'accept_live_help', '42501'],
    [others, 'decline_live_help', '42501'],
    [mia, 'accept_live_help', '42501'],
    [mine, 'cancel_live_help', '42501'],
    [other, 'cancel_live_help', '42501'],
    [other, 'end_live_help', '42501'],
    [other, 'request_session_address', '42501'],
    [mia, 'end_live_help', '22023'],
  ] as const)
    expect([change, await codeOf(who.client.rpc(change, { p_id: id }))]).toEqual([change, refusal])

  // Two accepts and a cancel compete for one pending request, and one of the three may succeed. An
  // accept counted twice would show as 2 below; if the cancel wins, the count stays 0.
  const race = await Promise.all([
    mine.client.rpc('accept_live_help', { p_id: id }),
    mine.client.rpc('accept_live_help', { p_id: id }),
    mia.client.rpc('cancel_live_help', { p_id: id }),
  ])
  expect(race.filter(({ error }) => !error)).toHaveLength(1)
  const { status } = await session(mia)
  expect(await sessionCount(mine)).toBe(status === 'active' ? 1 : 0)
})

test('declines, silence and idling together ask each professional once', async () => {
  const role = await newRole()
  const [ann, bob, cat] = [
    await professional(role, 'Ann', 3),
    await professional(role, 'Bob', 2),
    await professional(role, 'Cat', 1),
  ]
  const mia = await client()
  await ask(mia, ann, role).throwOnError()
  await ann.client.rpc('decline_live_help', { p_id: (await session(mia)).id }).throwOnError()
  // Bob is next by rating, and the summary travels with the request, so Mia need not tell it
  // again.
  expect(await session(mia)).toMatchObject({
    professional_id: bob.profile,
    status: 'pending_acceptance',
    ai_summary: 'I need to talk',
  })
  expect((await textsFor(mia, mia.conversation)).at(-1)).toMatch(
    /requested help from Bob, another verified Listener/,
  )

  // Without a rule from staff, silence runs out after five minutes: at 4:50 the request is still
  // Bob's, ten seconds later it is Cat's.
  await letPass(mia, '4 minutes 50 seconds')
  await watch()
  expect((await session(mia)).professional_id).toBe(bob.profile)
  await letPass(mia, '10 seconds')
  await watch()
  const third = await session(mia)
  expect(third).toMatchObject({ professional_id: cat.profile, status: 'pending_acceptance' })

  await cat.client.rpc('accept_live_help', { p_id: third.id }).throwOnError()
  // An accepted session in which nobody writes gets the same five minutes before it ends.
  await letPass(mia, '4 minutes 50 seconds')
  await watch()
  expect((await session(mia)).status).toBe('active')
  await letPass(mia, '10 seconds')
  // Both ways into the check run at once on a session that is due. It must end once, with Cat's
  // count back at 0 and a single text about inactivity.
  await Promise.all([watch(), mia.client.rpc('check_my_live_help').throwOnError()])
  expect(await session(mia)).toMatchObject({ id: third.id, status: 'ended', ended_by: 'system' })
  expect(await sessionCount(cat)).toBe(0)
  const texts = await textsFor(mia, mia.conversation)
  // Ann declined and Bob let the time run out, so neither is asked a second time and the text has
  // nobody left to offer.
  expect(texts.filter((text: string) => text.includes('due to inactivity'))).toEqual([
    expect.stringContaining('No other professionals are currently available'),
  ])
})

test('what a client takes back leaves the professional’s notices and the summary', async () => {
  const role = await newRole()
  const paul = await professional(role, 'Paul')
  const mia = await client()
  const home = 'I live at 12 Mill Lane'
  // Finds the message by its exact text, deletes it for both sides and overwrites it, all through
  // Mia's own client.
  const take = (content: string) =>
    mia.client
      .from('messages')
      .update({ deleted_for_sender: true, deleted_for_receiver: true, content: 'This message was deleted' })
      .eq('content', content)
      .throwOnError()
  await write(mia, assistant, mia.conversation, home).throwOnError()
  // The summary quotes the message on a line of its own. Taking the message back has to remove
  // that line together with its line break, which leaves 'Hello'.
  await ask(mia, paul, role, { p_summary: `Hello\n${home}` }).throwOnError()
  await take(home)
  const { id, ai_summary } = await session(mia)
  expect(ai_summary).toBe('Hello')

  await paul.client.rpc('accept_live_help', { p_id: id }).throwOnError()
  await write(mia, assistant, mia.conversation, home).throwOnError()
  await mia.client.rpc('request_session_address', { p_id: id, p_note: home }).throwOnError()
  const toldHome = async () => (await notices(paul))?.filter(({ message }) => message.includes(home)).length
  // One notice comes from the message sent after the accept, the other from the request for the
  // address with its note. Each disappears with its own message, so the number goes 2, 1, 0.
  expect(await toldHome()).toBe(2)
  await take(home)
  expect(await toldHome()).toBe(1)
  // The request for the address stands in the conversation as this sentence followed by the note,
  // so it is found only by the whole text.
  await take(`I need the address for our in-person session. ${home}`)
  expect(await toldHome()).toBe(0)
})

test('only a professional who is there is offered, and whoever finds nobody reads whom to call', async () => {
  const role = await newRole()
  const [ann, bob, mia] = [
    await professional(role, 'Ann', 3),
    await professional(role, 'Bob'),
    await client(),
  ]
  const free = async () =>
    (
      await mia.client.rpc('find_professionals', { p_role_id: role, p_online_only: true }).throwOnError()
    ).data.map(({ profile }: { profile: { full_name: string } }) => profile.full_name)
  expect(await free()).toEqual(['Ann', 'Bob'])
  // Ann's own presence, kept in user_status, is enough to take her out of the offer, with no
  // change to her professional_status here.
  await ann.client.from('user_status').update({ status_type: 'offline' }).eq('user_id', ann.id).throwOnError()
  expect(await free()).toEqual(['Bob'])
  // Having no presence row at all counts as not being there, the same as being offline.
  await backend.pool.query('delete from user_status where user_id = $1', [bob.id])
  expect(await free()).toEqual([])

  const advice = 'Llama a los servicios de emergencia.'
  // Ann can still be asked directly although she is no longer offered. When she declines, nobody
  // is left to take over.
  await ask(mia, ann, role, { p_emergency_advice: advice }).throwOnError()
  await ann.client.rpc('decline_live_help', { p_id: (await session(mia)).id }).throwOnError()
  // The advice has to close the message, after a blank line and in the very words the client
  // passed. The s flag lets the dot run across line breaks.
  expect((await textsFor(mia, mia.conversation)).at(-1)).toMatch(
    new RegExp(`^I'm sorry.*\\n\\n${advice}$`, 's'),
  )
})

test("staff's rules move a request that nobody takes, as often as they say", async () => {
  const role = await newRole()
  const [ann, bob] = [
    await professional(role, 'Ann', 3),
    await professional(role, 'Bob', 2),
    await professional(role, 'Cat', 1),
  ]
  // The rule is tied to this role. Its 600 seconds take the place of the five minutes, and its one
  // attempt lets the request move from Ann to Bob but not on to Cat, so Bob's silence cancels it.
  await backend.pool.query(
    `insert into escalation_rules (name, role_id, trigger_type, timeout_seconds, max_escalation_attempts, is_active,
       require_user_confirmation)
     values ('Slow', $1, 'timeout', 600, 1, true, false)`,
    [role],
  )
  const mia = await client()
  await ask(mia, ann, role).throwOnError()
  const { id } = await session(mia)
  await letPass(mia, '9 minutes')
  await watch()
  expect((await session(mia)).professional_id).toBe(ann.profile)
  await letPass(mia, '1 minute')
  await watch()
  // The session keeps its id while the request moves; the professional and the level are what
  // change.
  expect(await session(mia)).toMatchObject({ id, professional_id: bob.profile, escalation_level: 1 })
  expect((await notices(bob))?.at(-1)?.title).toBe('New Session Request')
  await letPass(mia, '10 minutes')
  await watch()
  expect(await session(mia)).toMatchObject({ id, status: 'cancelled', ended_by: 'system' })
  expect((await textsFor(mia, mia.conversation)).at(-1)).toMatch(/^I'm sorry, but no other professionals/)
})

test('the fallback to who is online asks the silent once more, not who declined', async () => {
  const role = await newRole()
  const [ann, bob] = [await professional(role, 'Ann', 3), await professional(role, 'Bob', 2)]
  const cat = await professional(role, 'Cat', 1)
  // require_user_confirmation is left to its default, with which Mia has to answer before Ann's
  // silence moves the request on to Bob.
  await backend.pool.query(
    `insert into escalation_rules (name, role_id, trigger_type, timeout_seconds, fallback_rules)
     values ('Slow', $1, 'timeout', 300, '{"local_to_online": true}')`,
    [role],
  )
  const mia = await client()
  // Cat is asked first so that she has declined by the time the fallback looks for somebody. Ann
  // and Bob were merely silent, and of these two Ann has the higher rating.
  await ask(mia, cat, role).throwOnError()
  await cat.client.rpc('decline_live_help', { p_id: (await session(mia)).id }).throwOnError()
  expect((await session(mia)).professional_id).toBe(ann.profile)
  await letPass(mia, '5 minutes')
  await watch()
  const { data } = await mia.client.from('escalation_events').select('id').throwOnError()
  await mia.client.rpc('answer_escalation', { p_id: data?.[0]?.id, p_accept: true }).throwOnError()
  expect((await session(mia)).professional_id).toBe(bob.profile)
  await letPass(mia, '5 minutes')
  await watch()
  // Nobody new is left, and nobody is asked whether to go on.
  expect(await session(mia)).toMatchObject({ professional_id: ann.profile, status: 'pending_acceptance' })
  const { rows } = await backend.pool.query(
    'select reason, result from escalation_events where to_professional_id = $1',
    [ann.profile],
  )
  // Ann's first turn came from Cat's decline, which recorded no event with her as the target, so
  // the fallback's is the only one. It already counts as accepted, without an answer from Mia.
  expect(rows).toEqual([{ reason: 'Fallback: Local to online escalation', result: 'accepted' }])
})

test('a rule that wants it so moves a request only once the member agrees', async () => {
  const role = await newRole()
  const [ann, bob] = [await professional(role, 'Ann', 3), await professional(role, 'Bob', 2)]
  await professional(role, 'Cat', 1)
  await backend.pool.query(
    `insert into escalation_rules (name, role_id, trigger_type, timeout_seconds) values ('Ask', $1, 'timeout', 300)`,
    [role],
  )
  // Brings a new client to the point of being asked. The check runs twice after the five minutes,
  // and there must still be one notice and one event, whose null result means that it is
  // unanswered. Until the answer comes, the request stays with Ann.
  const asked = async () => {
    const mia = await client()
    await ask(mia, ann, role).throwOnError()
    await letPass(mia, '5 minutes')
    await watch()
    await watch()
    expect(await session(mia)).toMatchObject({ professional_id: ann.profile, status: 'pending_acceptance' })
    expect(await notices(mia)).toEqual([expect.objectContaining({ title: 'Live Help' })])
    const { data } = await mia.client.from('escalation_events').select('id, result').throwOnError()
    expect(data).toEqual([{ id: expect.any(String), result: null }])
    const answer = (p_accept: boolean, who: Member = mia) =>
      codeOf(who.client.rpc('answer_escalation', { p_id: data?.[0]?.id, p_accept }))
    return { mia, answer }
  }

  const agreeing = await asked()
  // Not even the two professionals whom the move concerns may answer for the member.
  for (const other of [ann, bob, await client('Otto')])
    expect(await agreeing.answer(true, other)).toBe('42501')
  const answers = await Promise.all([agreeing.answer(true), agreeing.answer(true)])
  // Either answer may be the one that counts, the other finds the question settled. sort puts
  // undefined last, so the order in which they finish does not matter.
  expect(answers.sort()).toEqual(['22023', undefined])
  expect(await session(agreeing.mia)).toMatchObject({ professional_id: bob.profile, escalation_level: 1 })

  const waiting = await asked()
  // Saying no leaves the request with Ann and gives her five more minutes: nothing happens at
  // 4:50, and at 5:00 the system cancels it.
  expect(await waiting.answer(false)).toBeUndefined()
  await letPass(waiting.mia, '4 minutes 50 seconds')
  await watch()
  expect(await session(waiting.mia)).toMatchObject({
    professional_id: ann.profile,
    status: 'pending_acceptance',
  })
  await letPass(waiting.mia, '10 seconds')
  await watch()
  expect(await session(waiting.mia)).toMatchObject({ status: 'cancelled', ended_by: 'system' })
  expect((await textsFor(waiting.mia, waiting.mia.conversation)).at(-1)).toMatch(/nobody has answered/)
})

test('a member who asks and takes it back in a loop soon can’t', async () => {
  const role = await newRole()
  const [paul, mia] = [await professional(role, 'Paul'), await client()]
  // Five requests taken back are let through, and the sixth is refused with a text that points to
  // the emergency services.
  for (let times = 0; times < 5; times += 1) {
    await ask(mia, paul, role).throwOnError()
    await mia.client.rpc('cancel_live_help', { p_id: (await session(mia)).id }).throwOnError()
  }
  expect((await ask(mia, paul, role)).error?.message).toMatch(/several times.*emergency services/)
  // The limit holds for Mia and not for Paul, who can be asked by somebody else right away.
  await ask(await client('Otto'), paul, role).throwOnError()
})

test('nobody is alarmed without end by requests to others, who are blocked at once', async () => {
  const role = await newRole()
  // Paul has the highest rating, so a request that Quinn or Rosa loses goes to him first.
  const [paul, mia] = [await professional(role, 'Paul', 5), await client()]
  for (const name of ['Quinn', 'Rosa']) {
    const other = await professional(role, name)
    for (let times = 0; times < 4; times += 1) {
      await ask(mia, other, role).throwOnError()
      // The block takes the request away from the professional who was asked. It is removed
      // straight away so that the next round can ask the same one again.
      const block = { blocker_id: mia.id, blocked_id: other.id }
      await mia.client.from('blocked_users').insert(block).throwOnError()
      await mia.client.from('blocked_users').delete().match(block).throwOnError()
      const { id, status } = await session(mia)
      // A request that was handed on is still open and has to be cancelled before the next one.
      // Where nobody took over, there is nothing pending to cancel.
      if (status === 'pending_acceptance')
        await mia.client.rpc('cancel_live_help', { p_id: id }).throwOnError()
    }
  }
  const requests = (await notices(paul))?.filter(({ title }) => title === 'New Session Request')
  // Two professionals with four rounds each make eight requests that could reach Paul, but he may
  // be notified of no more than five.
  expect(requests).toHaveLength(5)
})

test('who declines a request, or loses it, reads no more of it', async () => {
  const role = await newRole()
  const [paul, mia] = [await professional(role, 'Paul'), await client()]
  const seen = async () =>
    (await paul.client.from('session_details').select('ai_summary').throwOnError()).data
  // The request is lost once by Paul's own decline and once by Mia's cancelling. Both times its
  // summary is readable while it waits and gone afterwards.
  for (const [who, change] of [
    [paul, 'decline_live_help'],
    [mia, 'cancel_live_help'],
  ] as const) {
    await ask(mia, paul, role).throwOnError()
    expect(await seen()).toEqual([{ ai_summary: 'I need to talk' }])
    await who.client.rpc(change, { p_id: (await session(mia)).id }).throwOnError()
    expect(await seen()).toEqual([])
  }
})

test('professionals in their quiet hours count as busy, unless staff set their status', async () => {
  const role = await newRole()
  const paul = await professional(role, 'Paul')
  // Asks the matching function, which weighs the quiet hours, instead of reading the status
  // column. Paul is the only professional of this role, so the first row is his.
  const status = async () =>
    (await backend.pool.query('select status from private.match_professionals($1, $2)', [assistant, role]))
      .rows[0].status
  expect(await status()).toBe('online')
  // PostgreSQL accepts 24:00 as the end of a day, so the quiet hours cover all of it and the
  // result does not depend on when the test runs.
  await backend.pool.query(
    `update professional_profiles set quiet_hours_start = '00:00', quiet_hours_end = '24:00' where id = $1`,
    [paul.profile],
  )
  expect(await status()).toBe('busy')
  await backend.pool.query(
    'update professional_status set status_override = true where professional_id = $1',
    [paul.profile],
  )
  expect(await status()).toBe('online')
})

test('what the member asks of a professional reaches them as a notice', async () => {
  const role = await newRole()
  const [paul, mia] = [await professional(role, 'Paul'), await client()]
  await ask(mia, paul, role).throwOnError()
  const { id } = await session(mia)
  await mia.client.rpc('request_session_address', { p_id: id }).throwOnError()
  // The address can be asked for once in a session; the second call is refused and leaves no
  // further notice in the list below.
  expect(await codeOf(mia.client.rpc('request_session_address', { p_id: id }))).toBe('22023')
  await mia.client.rpc('cancel_live_help', { p_id: id, p_reschedule: 'Tomorrow?' }).throwOnError()
  const wish = 'I would like to reschedule our session. Tomorrow?'
  // slice(1) drops the notice of the request itself. The notices put Mia's name before the text,
  // while the conversation holds the wish without it.
  expect((await notices(paul))?.slice(1).map(({ message }) => message)).toEqual([
    'Mia: I need the address for our in-person session.',
    `Mia: ${wish}`,
  ])
  expect((await textsFor(mia, mia.conversation)).at(-1)).toBe(wish)
  expect((await session(mia)).status).toBe('cancelled')

  await ask(mia, paul, role).throwOnError()
  const again = { p_id: (await session(mia)).id }
  // A second wish to reschedule is refused as a whole, so the request must not be cancelled along
  // the way. Without a wish the same call goes through.
  expect(await codeOf(mia.client.rpc('cancel_live_help', { ...again, p_reschedule: 'Or today?' }))).toBe(
    '22023',
  )
  expect((await session(mia)).status).toBe('pending_acceptance')
  await mia.client.rpc('cancel_live_help', again).throwOnError()
})

// Each case pushes the professional out in another way, by staff's SQL or by the client's own
// doing, and what follows has to be the same. PromiseLike fits both the pool's promise and the
// client's builder.
test.each<[string, (paul: Professional, mia: Client) => PromiseLike<unknown>]>([
  [
    'is suspended',
    paul =>
      backend.pool.query(`update professional_profiles set approval_status = 'suspended' where id = $1`, [
        paul.profile,
      ]),
  ],
  ['is banned', paul => backend.pool.query('update users set banned_at = now() where id = $1', [paul.id])],
  [
    'is blocked',
    (paul, mia) =>
      mia.client.from('blocked_users').insert({ blocker_id: mia.id, blocked_id: paul.id }).throwOnError(),
  ],
  [
    'loses the conversation',
    (_, mia) => mia.client.rpc('delete_conversation', { p_id: mia.conversation }).throwOnError(),
  ],
])('a professional who %s is out of the conversation at once', async (_case, happen) => {
  const role = await newRole()
  const paul = await professional(role, 'Paul')
  const { member, id } = await activeSession(role, paul)
  await happen(paul, member)
  expect(await textsFor(paul, member.conversation)).toBeNull()
  // Looked up by its id and not through the conversation, which one of the cases has deleted.
  const { rows } = await backend.pool.query('select status from professional_sessions where id = $1', [id])
  expect(rows[0].status).toBe('ended')
  expect(await sessionCount(paul)).toBe(0)
})

test('who deletes the conversation is not told to rate there, nor for a request that nobody took', async () => {
  const role = await newRole()
  const paul = await professional(role, 'Paul')
  const { member } = await activeSession(role, paul)
  const waiting = await client()
  await ask(waiting, paul, role).throwOnError()
  for (const who of [member, waiting])
    await who.client.rpc('delete_conversation', { p_id: who.conversation }).throwOnError()
  // The outer array is the list of parameters and the inner one the single value for $1. Of the
  // three, only Paul hears of an end: one client deleted the conversation herself, and the other's
  // request never became a session.
  const { rows } = await backend.pool.query(
    `select user_id from notifications where title = 'Session Ended' and user_id = any ($1)`,
    [[paul.id, member.id, waiting.id]],
  )
  expect(rows).toEqual([{ user_id: paul.id }])
})

test('whoever waits for a professional who leaves is handed over', async () => {
  const role = await newRole()
  const [ann, bob] = [await professional(role, 'Ann', 3), await professional(role, 'Bob')]
  const mia = await client()
  await ask(mia, ann, role).throwOnError()
  // Ann neither declines nor lets the time run out. Her leaving alone must hand the request to
  // Bob, without a pass of watch.
  await ann.client.rpc('delete_user_account').throwOnError()
  expect(await session(mia)).toMatchObject({ professional_id: bob.profile, status: 'pending_acceptance' })
})

test('a professional who accepts while staff suspend them is refused, and neither waits for ever', async () => {
  const role = await newRole()
  const [paul, mia] = [await professional(role, 'Paul'), await client()]
  await ask(mia, paul, role).throwOnError()
  // A transaction lives on one connection, so it needs a client of its own that stays open while
  // the accept runs on another.
  const staff = await backend.pool.connect()
  await staff.query('begin')
  // This is the lock that an ordinary update of the row takes, so an accept that needs to lock the
  // profile has to wait for staff to commit.
  await staff.query('select from professional_profiles where id = $1 for no key update', [paul.profile])
  // codeOf awaits the call inside and thereby sends it now. A bare builder would send nothing
  // until it was awaited, after the commit.
  const accepting = codeOf(paul.client.rpc('accept_live_help', { p_id: (await session(mia)).id }))
  // Leaves the accept time to arrive before the suspension is written. What it knew of Paul until
  // then is out of date after the commit, so it has to be refused.
  await new Promise(resolve => setTimeout(resolve, 200))
  await staff.query(`update professional_profiles set approval_status = 'suspended' where id = $1`, [
    paul.profile,
  ])
  await staff.query('commit')
  staff.release()
  expect(await accepting).toBe('22023')
  // Paul was the only professional of the role, so the request is cancelled instead of being
  // handed on.
  expect((await session(mia)).status).toBe('cancelled')
})

test('a professional who accepts at the moment of their ban is banned', async () => {
  const role = await newRole()
  const [paul, mia] = [await professional(role, 'Paul'), await client()]
  await ask(mia, paul, role).throwOnError()
  const working = await backend.pool.connect()
  await working.query('begin')
  // This transaction plays the part of the accept: it holds the conversation first and writes to
  // Paul's notices later. A ban that took its locks the other way round could leave both waiting
  // for each other, and PostgreSQL would then abort one of them as a deadlock.
  await working.query('select from conversations where id = $1 for no key update', [mia.conversation])
  const admin = await backend.staff('admin')
  const banning = codeOf(admin.client.rpc('ban_member', { member: paul.id }))
  await new Promise(resolve => setTimeout(resolve, 200))
  await working.query(`insert into notifications (user_id, type, title) values ($1, 'message', 'Hi')`, [
    paul.id,
  ])
  await working.query('commit')
  working.release()
  // Undefined means that the ban itself went through, after waiting if it had to, and was not the
  // one to be aborted.
  expect(await banning).toBeUndefined()
  expect((await session(mia)).status).toBe('cancelled')
})

test('a ban ends the member’s session, and the assistant is theirs again', async () => {
  const role = await newRole()
  const olga = await professional(role, 'Olga')
  const { member } = await activeSession(role, olga)
  const admin = await backend.staff('admin')
  await admin.client.rpc('ban_member', { member: member.id }).throwOnError()
  expect(await session(member)).toMatchObject({ status: 'ended', ended_by: 'system' })
  expect(await sessionCount(olga)).toBe(0)
  // The banned member can still write to the assistant, as a refusal would throw here, and Olga no
  // longer sees the conversation.
  await write(member, assistant, member.conversation, 'Are you there?').throwOnError()
  expect(await textsFor(olga, member.conversation)).toBeNull()
})
