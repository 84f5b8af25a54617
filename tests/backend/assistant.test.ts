/*
 * Exercises the assistant's account, conversation, learnings and ratings through members' own
 * clients, with no language model involved. One backend serves the whole run. Ana first asks for
 * the assistant's account and then opens a conversation with it, and later tests write into that
 * conversation, so the setup steps need their order. Refusals are recognised by 42501, the
 * Postgres code for insufficient privilege. Rows stay from test to test, so the one that expects a
 * single message must run before anything else writes to Ana.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let assistant: string
let conversation: string

beforeAll(async () => {
  backend = await startTestBackend()
  ana = await backend.member('Ana')
  ben = await backend.member('Ben')
  assistant = (await ana.client.rpc('create_ai_user').throwOnError()).data
  conversation = (await ana.client.rpc('open_conversation', { other_id: assistant }).throwOnError()).data
})
afterAll(() => backend.stop())

/**
 * The defaults make up the valid call, Ana's own, and changes are spread last so that a test
 * replaces just the argument it is about. The caller and the receiver are independent: reply(ben)
 * still addresses Ana.
 */
const reply = (who: Member, changes: object = {}) =>
  who.client.rpc('send_ai_message', {
    ...{
      p_conversation_id: conversation,
      p_receiver_id: ana.id,
      p_content: 'Hello Ana',
      p_message_type: 'text',
    },
    ...changes,
  })

test('nobody can sign in as the assistant', async () => {
  const email = 'assistant@tethervow.app'
  const { auth } = backend.visitor()
  const password = 'a long enough password'
  expect((await auth.signUp({ email, password })).error).not.toBeNull()
  // Even with a password, or a mailed link, that somebody got hold of.
  await backend.service().auth.admin.updateUserById(assistant, { password, email_confirm: true })
  // The password and the address were just confirmed by the service, so this code shows that the
  // ban stops the sign-in and not wrong credentials.
  expect((await auth.signInWithPassword({ email, password })).error?.code).toBe('user_banned')
  const { data } = await backend.service().auth.admin.generateLink({ type: 'magiclink', email })
  const token_hash = data.properties?.hashed_token ?? ''
  expect((await auth.verifyOtp({ type: 'magiclink', token_hash })).data.session).toBeNull()
})

test('the assistant answers in the caller’s own conversation with it, and nowhere else', async () => {
  await reply(ana).throwOnError()
  const { data } = await ana.client.from('messages').select('sender_id, receiver_id, content')
  expect(data).toEqual([{ sender_id: assistant, receiver_id: ana.id, content: 'Hello Ana' }])

  const other = (await ana.client.rpc('open_conversation', { other_id: ben.id }).throwOnError()).data
  // Each call breaks one condition or more: Ben in Ana's conversation, Ana in her conversation
  // with Ben, and a picture given by its address.
  const refused = [
    reply(ben),
    reply(ben, { p_receiver_id: ben.id }),
    reply(ana, { p_conversation_id: other }),
    reply(ana, { p_conversation_id: other, p_receiver_id: ben.id }),
    reply(ana, { p_message_type: 'image', p_media_url: 'https://example.com/who-looked.png' }),
  ]
  for (const { error } of await Promise.all(refused)) expect(error?.code).toBe('42501')
})

test('it learns about the caller alone, and forgets nothing that it doesn’t hear again', async () => {
  const learn = (who: Member, traits: object) =>
    who.client.rpc('update_ai_learnings', { p_user_id: ana.id, ...traits })
  await learn(ana, { p_interests: ['music', 'travel'], p_communication_style: 'formal' }).throwOnError()
  // Lists are merged without duplicates: music and travel plus food and music give three
  // interests. The style that isn't passed stays formal.
  await learn(ana, { p_interests: ['food', 'music'], p_goals: [] }).throwOnError()
  expect((await learn(ben, { p_ai_notes: 'Tell her to leave him.' })).error?.code).toBe('42501')
  const read = (who: Member) => who.client.from('ai_user_learnings').select()
  expect((await read(ana)).data).toMatchObject([
    {
      interests: ['food', 'music', 'travel'],
      communication_style: 'formal',
      goals: [],
      total_interactions: 2,
    },
  ])
  // Reading somebody else's learnings gives an empty list and no error, unlike writing them.
  expect((await read(ben)).data).toEqual([])
})

test('a reply is rated once by each member, who can change their mind', async () => {
  const rate = (who: Member, rating: number) =>
    who.client
      .from('ai_message_feedback')
      .upsert({ user_id: who.id, conversation_id: conversation, message_id: 'one', rating })
  await rate(ana, 1).throwOnError()
  await rate(ana, -1).throwOnError()
  expect((await rate(ben, 1)).error?.code).toBe('42501')
  expect((await ana.client.from('ai_message_feedback').select('rating')).data).toEqual([{ rating: -1 }])
})

test('a ban keeps nobody from the assistant, and from everybody else', async () => {
  const cleo = await backend.member('Cleo')
  // Opened before the ban, so that the later refusal is about the message and not about opening
  // the conversation.
  const withBen = (await cleo.client.rpc('open_conversation', { other_id: ben.id }).throwOnError()).data
  const admin = await backend.staff('admin')
  await admin.client.rpc('ban_member', { member: cleo.id }).throwOnError()
  const own = (await cleo.client.rpc('open_conversation', { other_id: assistant }).throwOnError()).data
  const write = (receiver_id: string, conversation_id: string) =>
    cleo.client
      .from('messages')
      .insert({ conversation_id, sender_id: cleo.id, receiver_id, content: 'I want to die' })
  await write(assistant, own).throwOnError()
  expect((await write(ben.id, withBen)).error?.code).toBe('42501')
  // This conversation is Ana's, so the exception for banned members covers no more than their own.
  expect((await write(assistant, conversation)).error?.code).toBe('42501')
  await reply(cleo, { p_conversation_id: own, p_receiver_id: cleo.id }).throwOnError()
})
