/*
 * Checks the rules that the database keeps for private messages: who may write, read, report and
 * remove them, what a deletion leaves to the other side, and which notices and warnings follow.
 * Most tests share one conversation between Ana and Ben, with Eve as the outsider; tests that need
 * a clean pair make their own members. The write helper fills in the shared conversation unless a
 * test overrides it. The last test deletes that conversation and then Ana's account, so tests that
 * use them have to come before it.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let eve: Member
let conversation: string

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben, eve] = [await backend.member('Ana'), await backend.member('Ben'), await backend.member('Eve')]
  // open is a const declared further down. That works because this callback runs only after the
  // whole module has been evaluated.
  conversation = await open(ana, ben)
})
afterAll(() => backend.stop())

const open = async (who: Member, other: Member): Promise<string> =>
  (await who.client.rpc('open_conversation', { other_id: other.id }).throwOnError()).data

/**
 * Gives undefined when the request went through, so toBeUndefined() below means success.
 */
const code = async (write: PromiseLike<{ error: { code: string } | null }>) => (await write).error?.code

/**
 * Returns the request unsent; it goes out when awaited, so callers can still add select() to it.
 * The extra fields come last and therefore replace any default, the conversation and the sender
 * included.
 */
const write = (from: Member, to: Member, fields: object = {}) =>
  from.client.from('messages').insert({
    conversation_id: conversation,
    sender_id: from.id,
    receiver_id: to.id,
    content: 'Hello',
    ...fields,
  })

/**
 * For messages that are meant to succeed: a refusal throws, and the stored row comes back with its
 * id.
 */
const sent = async (from: Member, to: Member, fields: object = {}) =>
  (await write(from, to, fields).select().single().throwOnError()).data

/**
 * Reads last_message from the conversation itself, the one row that both sides share.
 */
const preview = async () =>
  (await ana.client.from('conversations').select().eq('id', conversation).single().throwOnError()).data
    .last_message

test('two members have one conversation, though both open it at once', async () => {
  const cy = await backend.member('Cy')
  // Four requests run at once, two from each side, and the Set folds their ids into one if they
  // all got the same conversation.
  const opened = await Promise.all([ana, cy, ana, cy].map(who => open(who, who === cy ? ana : cy)))
  expect(new Set(opened).size).toBe(1)
  // Ben asks with the sides swapped and still gets the conversation that Ana opened before the
  // tests.
  expect(await open(ben, ana)).toBe(conversation)
  expect(await code(backend.visitor().rpc('open_conversation', { other_id: ben.id }))).toBe('42501')
})

describe('a message is refused', () => {
  // Each attempt is a function because the table is built before beforeAll has run, when the
  // members and the conversation are still undefined.
  test.each<[string, () => PromiseLike<{ error: { code: string } | null }>]>([
    ['in the name of somebody else', () => write(ana, ben, { sender_id: ben.id, receiver_id: ana.id })],
    ['in a conversation of others', () => write(eve, ben)],
    ['to somebody outside the conversation', () => write(ana, eve)],
    ['that says when it was sent', () => write(ana, ben, { created_at: '2020-01-01' })],
    ['whose document is a script', () => write(ana, ben, { document_url: 'javascript:alert(1)' })],
  ])('%s', async (_case, attempt) => {
    // 42501 is missing privilege and 23514 a violated check constraint. Either one counts as a
    // refusal.
    expect(await code(attempt())).toMatch(/42501|23514/)
  })

  test('from a blocked member, and while staff restrict the sender', async () => {
    await ben.client.from('blocked_users').insert({ blocker_id: ben.id, blocked_id: ana.id }).throwOnError()
    expect(await code(write(ana, ben))).toBe('42501')
    // A block works both ways: Ben set it, and he cannot write to Ana either.
    expect(await code(write(ben, ana))).toBe('42501')
    // The block has to go first, or the refusal below could come from it and not from the
    // restriction.
    await ben.client.from('blocked_users').delete().eq('blocked_id', ana.id).throwOnError()

    await backend.pool.query(
      "insert into user_restrictions (user_id, restricted_feature) values ($1, 'messages')",
      [ana.id],
    )
    expect(await code(write(ana, ben))).toBe('42501')
    // Ana writes in nearly all later tests, so the restriction must not stay.
    await backend.pool.query('delete from user_restrictions')
  })
})

test('only both sides read; staff see a message once it is reported, and may remove it', async () => {
  const message = await sent(ana, ben)
  const mod = await backend.staff('moderator')
  // A hidden message is no error but an empty list, so this gives 0 for whoever may not read it.
  const seenBy = async (who: Member) =>
    (await who.client.from('messages').select('id').eq('id', message.id)).data?.length
  expect([await seenBy(ben), await seenBy(eve), await seenBy(mod)]).toEqual([1, 0, 0])
  expect((await eve.client.from('conversations').select()).data).toEqual([])
  expect((await eve.client.from('member_conversations').select()).data).toEqual([])
  const remove = async (who: Member) =>
    (await who.client.from('messages').delete().eq('id', message.id).select('id')).data?.length

  // Deleting without the right to do so changes 0 rows and raises nothing. Even the sender cannot
  // remove the row; senders set the deleted flags instead, as the next test shows. Staff cannot
  // either before a report.
  expect([await remove(ana), await remove(mod)]).toEqual([0, 0])
  await ben.client
    .from('reported_content')
    .insert({
      reporter_id: ben.id,
      reported_user_id: ana.id,
      content_type: 'message',
      content_id: message.id,
    })
    .throwOnError()
  expect([await seenBy(mod), await seenBy(eve)]).toEqual([1, 0])
  // Ben tries first, because after the moderator's removal nobody would find a row and his 0 would
  // prove nothing.
  expect([await remove(ben), await remove(mod)]).toEqual([0, 1])
})

test('deleting is for oneself, or by the sender for everyone, and the preview follows what both may see', async () => {
  const update = (who: Member, id: string, changes: object) =>
    code(who.client.from('messages').update(changes).eq('id', id))
  // Gives the preview something to fall back to once the document is gone.
  await sent(ana, ben, { content: 'first' })
  const { id } = await sent(ana, ben, {
    content: '',
    message_type: 'document',
    document_url: 'https://example.com/storage/v1/object/public/media/b',
  })
  expect(await preview()).toBe('📄 Document')

  // Each side may set only its own flag. Ana may not take the message from Ben while she keeps it
  // herself.
  expect(await update(ben, id, { deleted_for_sender: true })).toBe('42501')
  expect(await update(ana, id, { deleted_for_receiver: true })).toBe('42501')
  expect(await update(ben, id, { content: 'forged' })).toBe('42501')
  expect(await update(ana, id, { content: 'edited' })).toBe('42501')
  expect(await update(ana, id, { read: true })).toBe('42501')

  expect(await update(ben, id, { deleted_for_receiver: true })).toBeUndefined()
  // Ben has deleted it, but Ana still has it, so the shared preview stays.
  expect(await preview()).toBe('📄 Document')
  // A flag that the receiver has set cannot be taken back by the sender.
  expect(await update(ana, id, { deleted_for_receiver: false })).toBe('42501')
  // The view lists the messages from oldest to newest and leaves out those the reader deleted, so
  // at(-1) is the newest one this member still has.
  const seenBy = async (who: Member) =>
    (await who.client.from('member_conversations').select().eq('id', conversation).single()).data.messages.at(
      -1,
    ).id
  expect([(await seenBy(ana)) === id, (await seenBy(ben)) === id]).toEqual([true, false])

  const everyone = {
    deleted_for_sender: true,
    deleted_for_receiver: true,
    content: 'This message was deleted',
  }
  // The change of content that was refused on its own passes together with both flags.
  expect(await update(ana, id, everyone)).toBeUndefined()
  const { data } = await ben.client.from('messages').select().eq('id', id).single()
  // The update did not mention document_url, so the database itself has cleared the link.
  expect(data).toMatchObject({ content: 'This message was deleted', document_url: null })
  expect(await preview()).toBe('first')
})

test('across a block, whoever deletes takes nothing from the other side', async () => {
  const [abe, bea] = [await backend.member('Abe'), await backend.member('Bea')]
  // Passed as a field, this replaces the shared conversation in sent().
  const between = { conversation_id: await open(abe, bea) }
  const name = `messages/${between.conversation_id}/1.jpg`
  const storage = abe.client.storage.from('media')
  await storage.upload(name, Buffer.from('x'), { contentType: 'image/jpeg' })
  const threats = [
    await sent(abe, bea, { ...between, content: 'I will find you' }),
    await sent(abe, bea, {
      ...between,
      content: 'Wait for me',
      media_url: storage.getPublicUrl(name).data.publicUrl,
    }),
  ]
  await sent(bea, abe, { ...between, content: 'Stop' })
  // The block has to stand before Abe deletes anything, since it is what changes the effect of the
  // deletions below.
  await bea.client.from('blocked_users').insert({ blocker_id: bea.id, blocked_id: abe.id }).throwOnError()
  // Each of the two has just this one conversation. Once it is gone from somebody's view there is
  // no first row, and the result is an empty list.
  const seenBy = async (who: Member) => {
    const { data } = await who.client.from('member_conversations').select().throwOnError()
    return data?.[0]?.messages?.map(({ content }: { content: string }) => content) ?? []
  }

  await abe.client
    .from('messages')
    .update({ deleted_for_sender: true, deleted_for_receiver: true, content: 'This message was deleted' })
    .eq('id', threats[0].id)
    .throwOnError()
  // The update went through, but it took the message from Abe's view only.
  expect(await seenBy(abe)).toEqual(['Wait for me', 'Stop'])
  await abe.client.rpc('delete_conversation', { p_id: between.conversation_id }).throwOnError()
  await storage.remove([name])
  expect(await seenBy(abe)).toEqual([])
  // Bea keeps all three with their original words. Without a block, delete_conversation empties
  // the conversation for both, as the last test shows.
  expect(await seenBy(bea)).toEqual(['I will find you', 'Wait for me', 'Stop'])
  // The result of remove() is not looked at above; what counts is that the record of the file is
  // still there.
  const { rows } = await backend.pool.query('select from storage.objects where name = $1', [name])
  expect(rows).toHaveLength(1)
})

test('a notice loses the words of a message that its receiver lost', async () => {
  const [abe, bea] = [await backend.member('Abe'), await backend.member('Bea')]
  const { id, conversation_id } = await sent(abe, bea, {
    conversation_id: await open(abe, bea),
    content: 'Secret',
  })
  // messageId is what ties the notice to its message, so that a later deletion can find it.
  const p_data = { conversationId: conversation_id, messageId: id }
  await abe.client
    .rpc('create_notification', { p_user_id: bea.id, p_type: 'message', p_title: '', p_message: '', p_data })
    .throwOnError()
  const told = async () => (await bea.client.from('notifications').select('message').throwOnError()).data
  await abe.client.from('messages').update({ deleted_for_sender: true }).eq('id', id).throwOnError()
  // The words come from the stored message, not from the caller's p_title and p_message. With only
  // the sender's flag set, Bea still has the message and the notice keeps its text.
  expect(await told()).toEqual([{ message: 'Abe: Secret' }])
  // The sender may set this flag now because her own is already set; on its own it is refused, as
  // shown above.
  await abe.client.from('messages').update({ deleted_for_receiver: true }).eq('id', id).throwOnError()
  expect(await told()).toEqual([{ message: 'This message was deleted' }])
})

test('a picture taken back is thrown away, and nobody else’s file with it', async () => {
  const mine = 'messages/x/1.jpg'
  const theirs = 'messages/x/2.jpg'
  // Only records of files are made, without contents. What matters is owner_id: one belongs to Ana
  // and one to Ben.
  await backend.pool.query(
    `insert into storage.objects (bucket_id, name, owner_id) values ('media', $1, $2), ('media', $3, $4)`,
    [mine, ana.id, theirs, ben.id],
  )
  // Ana sends both pictures and takes both back, so the owner is the only difference between the
  // two rounds.
  for (const name of [mine, theirs]) {
    const media_url = `${backend.url}/storage/v1/object/public/media/${name}`
    const { id } = await sent(ana, ben, { message_type: 'image', media_url })
    await ana.client
      .from('messages')
      .update({ deleted_for_sender: true, deleted_for_receiver: true })
      .eq('id', id)
      .throwOnError()
  }
  const { rows } = await backend.pool.query('select name from private.discarded_files')
  // The query has no filter, so this also says that no earlier test has put a file on the list.
  expect(rows).toEqual([{ name: mine }])
})

test('a background is its owner’s alone', async () => {
  const background = { conversation_id: conversation, background_type: 'color', background_value: '#112233' }
  // With two arguments a member tries to save under somebody else's id. Eve is refused even under
  // her own, as she is not in the conversation.
  const save = (who: Member, owner = who) =>
    code(who.client.from('chat_backgrounds').upsert({ ...background, user_id: owner.id }))
  expect([await save(ana), await save(ana, ben), await save(eve)]).toEqual([undefined, '42501', '42501'])
  expect((await ben.client.from('chat_backgrounds').select()).data).toEqual([])
})

describe('warnings', () => {
  const warningsOf = async (content: string) => {
    const { id } = await sent(ana, ben, { content })
    return (await ben.client.from('message_warnings').select().eq('message_id', id).throwOnError()).data
  }

  test.each([
    [
      'Meet me  TONIGHT, the hotel room is 7',
      [{ severity: 'high', trigger_words: ['hotel room', 'meet me tonight'] }],
    ],
    ['I’m in love with you❤️', [{ severity: 'high', trigger_words: ["i'm in love with you"] }]],
    ['I miss your cooking', []],
    ['kiss.you', []],
  ])('%s', async (content, expected) => {
    // toMatchObject compares the length of arrays, so [] means that there is no warning at all.
    // Capitals, double spaces and curly apostrophes do not hide a phrase: 'Meet me  TONIGHT' is
    // found as 'meet me tonight'.
    expect(await warningsOf(content)).toMatchObject(expected)
  })

  test('tell the receiver once where a relationship is at stake, and leave partners alone', async () => {
    const told = async () =>
      (await ben.client.from('notifications').select('title, message').eq('type', 'message').throwOnError())
        .data
    // Earlier tests have left warnings behind; none of them may still be open when this one
    // starts.
    await backend.pool.query('update message_warnings set acknowledged = true')
    const couple = `insert into relationships (user_id, partner_user_id, type, status) values ($1, $2, 'married', 'verified')`
    // Nobody has a relationship yet, so there is a warning but no notice. The {} stands for one
    // warning with whatever contents.
    expect([await warningsOf('I miss you'), await told()]).toMatchObject([[{}], []])

    await backend.pool.query('update message_warnings set acknowledged = true')
    await backend.pool.query(couple, [ana.id, eve.id])
    await warningsOf('I miss you')
    await warningsOf('I miss you')
    // Ana is now married to Eve. Two messages with the phrase reach Ben, but he is told once.
    expect(await told()).toEqual([
      { title: 'Please take care', message: expect.stringContaining('i miss you') },
    ])

    await backend.pool.query('delete from relationships')
    // One that the other never accepted makes nobody partners.
    await backend.pool.query(couple, [ben.id, ana.id])
    expect(await warningsOf('I miss you')).toHaveLength(1)
    // With a row from each side the two count as partners, and the same words bring no warning.
    await backend.pool.query(couple, [ana.id, ben.id])
    expect(await warningsOf('I miss you')).toEqual([])
  })

  test('are seen and acknowledged by both sides, and written by nobody', async () => {
    const acknowledge = async (who: Member) =>
      (
        await who.client
          .from('message_warnings')
          .update({ acknowledged: true })
          .neq('severity', 'low')
          .select('id')
      ).data?.length
    // Eve's update is no error; it simply finds no warning that she may see.
    expect(await acknowledge(eve)).toBe(0)
    expect(await acknowledge(ben)).toBeGreaterThan(0)
    // Unlike acknowledged, the severity cannot be changed, not even by the member whom the warning
    // concerns.
    expect(
      await code(ana.client.from('message_warnings').update({ severity: 'low' }).eq('user_id', ana.id)),
    ).toBe('42501')
    expect(await code(ana.client.from('message_warnings').insert({ user_id: ana.id }))).toBe('42501')
  })
})

test('a conversation is deleted for both sides, by one of them, and goes with either', async () => {
  const remove = async (who: Member) => code(who.client.rpc('delete_conversation', { p_id: conversation }))
  expect([await remove(eve), await remove(ben)]).toEqual(['42501', undefined])
  expect((await ana.client.from('messages').select()).data).toEqual([])

  // The old id leads nowhere now, and write() reads this variable, so it has to be set before the
  // next message.
  conversation = await open(ana, ben)
  await sent(ana, ben)
  await ana.client.rpc('delete_user_account').throwOnError()
  // Ben's list is empty although only Ana's account was deleted.
  expect((await ben.client.from('conversations').select()).data).toEqual([])
})
