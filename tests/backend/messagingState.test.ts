/*
 * Drives the message functions of the app as two members would, each with an app of their own on
 * one backend, and checks what each side then holds. After something changed on the other side or
 * directly in the database, the tests usually load again before they look. They share one
 * conversation between Ana and Ben, and messages pile up in it from test to test, so expectations
 * look at the newest ones or filter by text. A test that blocks somebody or renames a function has
 * to undo it for the tests that follow.
 */
import { randomUUID } from 'node:crypto'
import { startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

type App = Awaited<ReturnType<typeof openApp>>

let backend: TestBackend
let ana: App
let ben: App

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben] = [await openApp(backend, 'Ana Silva'), await openApp(backend, 'Ben')]
})
// The apps are closed first because they still depend on the backend.
afterAll(async () => {
  await Promise.all([ana.close(), ben.close()])
  await backend.stop()
})

/**
 * Keeps expected failures out of the test output. The await inside try matters: without it the
 * finally block would restore console.error while the task is still running.
 */
const quietly = async <Result>(task: () => Promise<Result>) => {
  const log = jest.spyOn(console, 'error').mockImplementation()
  try {
    return await task()
  } finally {
    log.mockRestore()
  }
}

/**
 * Asks each time instead of keeping the id. The pair has just one conversation, so the answer
 * stays the same.
 */
const chat = async () => (await ana.state().createOrGetConversation(ben.id))?.id ?? ''
const send = async (text: string) => {
  const message = await ana.state().sendMessage(await chat(), ben.id, text)
  // sendMessage answers a failure with null. Throwing here stops a test that would otherwise go on
  // without its message.
  if (!message) throw new Error(`Not sent: ${text}`)
  return message
}
const previewFor = async (app: App) => {
  await app.state().loadConversations()
  return app.state().getConversation(await chat())?.lastMessage
}

test('an opened conversation is there at once, and for the other side with the first message', async () => {
  const opened = await ana.state().createOrGetConversation(ben.id)
  expect(opened).toMatchObject({ participantNames: ['Ana Silva', 'Ben'], lastMessage: '', unreadCount: 0 })
  await Promise.all([ana.state().loadConversations(), ben.state().loadConversations()])
  expect(ana.state().conversations).toHaveLength(1)
  // A conversation without messages shows up for the one who opened it, but not yet for the other.
  expect(ben.state().conversations).toEqual([])
  await send('Hello')
  expect(await previewFor(ben)).toBe('Hello')
})

test('every kind of message has its preview, and its notice is cut short', async () => {
  const { sendMessage } = ana.state()
  const id = await chat()
  // The arguments go by position: the fourth is the link of a picture, the fifth that of a
  // document, the seventh the kind of message.
  await sendMessage(
    id,
    ben.id,
    'See',
    'https://example.com/storage/v1/object/public/media/1.jpg',
    null,
    null,
    'image',
  )
  // Nothing is loaded in between, so sending itself has to update the preview. It names the kind
  // although the picture carries the text 'See'.
  expect(ana.state().getConversation(id)?.lastMessage).toBe('📷 Image')
  await sendMessage(
    id,
    ben.id,
    '',
    null,
    'https://example.com/storage/v1/object/public/media/1.pdf',
    null,
    'document',
  )
  expect(await previewFor(ben)).toBe('📄 Document')
  // The two lengths lie on either side of the limit: 50 letters stay whole, 51 are cut to 50 and
  // get three dots.
  await send('x'.repeat(50))
  await send('x'.repeat(51))
  await ben.state().loadNotifications()
  // Notices come newest first, so the message with 51 letters is on top and the document third.
  // Older ones are sliced off.
  expect(
    ben
      .state()
      .notifications.slice(0, 3)
      .map(({ message }) => message),
  ).toEqual([`Ana Silva: ${'x'.repeat(50)}...`, `Ana Silva: ${'x'.repeat(50)}`, 'Ana Silva: 📄 Document'])
})

test('a message stands though its notice fails, and is not shown when it was refused', async () => {
  await backend.pool.query('alter function create_notification rename to elsewhere')
  // While the function has another name, only the notice can fail. send() throws if no message
  // came back, so getting past this line is the check.
  await quietly(() => send('No notice'))
  await backend.pool.query('alter function elsewhere rename to create_notification')

  await ben.state().blockUser(ana.id)
  const before = ana.state().getMessages(await chat())
  expect(await quietly(async () => ana.state().sendMessage(await chat(), ben.id, 'Blocked'))).toBeNull()
  // The refused message must not linger in Ana's list.
  expect(ana.state().getMessages(await chat())).toEqual(before)
  await ben.state().unblockUser(ana.id)
})

test('deleting for oneself leaves the other side as it was', async () => {
  await send('Kept')
  const { id } = await send('Secret')
  await ben.state().loadConversations()
  // The third argument asks to delete for everyone. Coming from the receiver it still takes the
  // message from his side only: Ana's preview below remains 'Secret'. From the sender it sets both
  // flags.
  expect(await ben.state().deleteMessage(id, await chat(), true)).toBe(true)
  // Checked before anything is loaded again, and once more after loading in the next line.
  expect(ben.state().getConversation(await chat())?.lastMessage).toBe('Kept')
  expect([await previewFor(ben), await previewFor(ana)]).toEqual(['Kept', 'Secret'])

  expect(await ana.state().deleteMessage(id, await chat(), true)).toBe(true)
  expect(
    ana
      .state()
      .getMessages(await chat())
      .at(-1),
  ).toMatchObject({
    content: 'This message was deleted',
    deletedForSender: true,
    deletedForReceiver: true,
  })
  // An id that does not exist gives false and does not throw.
  expect(await ana.state().deleteMessage('nothing', await chat())).toBe(false)
})

test('older messages come up when everything newer was deleted', async () => {
  await send('Old')
  // Twenty is as many messages as the first load brings for a chat, as the next test shows. 'Old'
  // is therefore not among those loaded and has to be fetched once the newer ones are gone.
  const newer = await Promise.all(Array.from({ length: 20 }, (_, i) => send(`New ${i}`)))
  await ana.state().loadConversations()
  for (const { id } of newer) await ana.state().deleteMessage(id, await chat())
  expect(ana.state().getConversation(await chat())?.lastMessage).toBe('Old')
})

test('a busy chat pushes no quiet one out, and the list reads on to its end', async () => {
  // Makes 40 strangers with a chat each. Chat number c.row lies that many days back, and only the
  // first gets 500 messages, a minute apart. Those span a little over eight hours, less than a
  // day, so the chats keep their order.
  await backend.pool.query(
    `with people as (insert into auth.users (email) select n || '@c.example' from generate_series(1, 40) n returning id),
     chats as (insert into conversations (participant_ids) select array[id, $1::uuid] from people returning id, participant_ids)
     insert into messages (conversation_id, sender_id, receiver_id, content, created_at)
     select c.id, c.participant_ids[1], $1, 'Message ' || n, now() - interval '1 day' * c.row + interval '1 minute' * n
     from (select *, row_number() over () as row from chats) c
     cross join lateral generate_series(1, case c.row when 1 then 500 else 1 end) n`,
    [ana.id],
  )
  await ana.state().loadConversations()
  const counts = () => ana.state().conversations.map(({ id }) => ana.state().getMessages(id).length)
  // Position 0 is the chat with Ben. The busy one follows with 20 of its 500 messages, and the
  // next one still has its single message.
  expect(counts().slice(1, 3)).toEqual([20, 1])
  expect(counts()).toHaveLength(30)

  // One from further down, opened by a link, must not end the reading there.
  const { rows } = await backend.pool.query('select id from conversations order by last_message_at limit 1')
  // Picks the chat with the oldest last message, which lies beyond the 30 loaded so far.
  expect(await ana.state().loadConversation(rows[0].id)).toMatchObject({ lastMessage: 'Message 1' })
  expect(await ana.state().loadEarlierConversations()).toBe(false)
  // 30 from the first load and the one opened by itself leave ten in between. Reading on from the
  // oldest chat at hand would skip them; all 41 have to be there.
  expect(counts()).toHaveLength(41)
  expect(await ana.state().loadEarlierConversations()).toBe(false)

  await backend.pool.query('delete from conversations where id = $1', [ana.state().conversations[2]?.id])
  await ana.state().loadConversations()
  // The deleted chat is gone, while those read in further down stay: 40, not the 30 of a first
  // load.
  expect(counts()).toHaveLength(40)
})

test('a long chat is read back to its beginning, and stays read when everything is loaded anew', async () => {
  const id = await chat()
  // The last 20 of these 100 are deleted for Ana, the receiver. Reading backwards, she meets that
  // hidden stretch before the 80 that she may see, and it must not look like the beginning of the
  // chat.
  await backend.pool.query(
    `insert into messages (conversation_id, sender_id, receiver_id, content, created_at, deleted_for_receiver)
     select $1, $2, $3, 'Long ago ' || n, '2020-01-01'::timestamptz + interval '1 minute' * n, n > 80
     from generate_series(1, 100) n`,
    [id, ben.id, ana.id],
  )
  const texts = () =>
    ana
      .state()
      .getMessages(id)
      .map(({ content }) => content)
  // The loop has no body: each call fetches an older part and says whether to go on.
  while (await ana.state().loadEarlierMessages(id));
  expect(texts().filter(text => text.startsWith('Long ago'))).toEqual(
    Array.from({ length: 80 }, (_, n) => `Long ago ${n + 1}`),
  )
  // Removed behind the app's back, so that loading anew has to drop it and yet keep the older
  // messages already read.
  await backend.pool.query("update messages set deleted_for_receiver = true where content = 'Long ago 40'")
  await ana.state().loadConversations()
  expect(texts()[0]).toBe('Long ago 1')
  expect(texts()).not.toContain('Long ago 40')
})

test('what could not be sent waits, and is stored once however often it is sent', async () => {
  const id = await chat()
  const draft = {
    conversationId: id,
    receiverId: ben.id,
    content: 'On its way',
    messageType: 'text' as const,
  }
  const stored = async () =>
    (await backend.pool.query("select id from messages where content = 'On its way'")).rows.length

  // The block stands in for any failure: the message is refused, and the outbox keeps it, marked
  // as failed.
  await ben.state().blockUser(ana.id)
  await quietly(() => ana.state().postMessage(draft))
  const [unsent] = ana.state().outbox
  expect([unsent?.failed, await stored()]).toEqual([true, 0])
  await ben.state().unblockUser(ana.id)

  // As if the answer to the first had got lost.
  const again = { ...unsent, id: unsent?.id ?? '' }
  // Stores the message under the id it has in the outbox, which still lists it as unsent.
  await ana
    .state()
    .sendMessage(id, ben.id, 'On its way', null, null, null, 'text', null, null, null, again.id)
  // The second attempt meets a row with the same id. It has to count as sent, so that the outbox
  // empties and one row remains.
  await ana.state().repostMessage(again.id)
  expect([ana.state().outbox, await stored()]).toEqual([[], 1])
})

test('a message written without a connection outlasts a restart, and leaves for its member only', async () => {
  const id = await chat()
  // Rejects each request as a browser does without a network, so the message gets no further than
  // the device.
  const fetching = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  await quietly(() =>
    ana
      .state()
      .postMessage({ conversationId: id, receiverId: ben.id, content: 'Later', messageType: 'text' }),
  )
  // The apps opened next need the network again.
  fetching.mockRestore()
  // Opens Ana's account a second time on the same device, where her unsent message is still
  // stored.
  const restarted = await openApp(backend, ana.member, { device: ana })
  const other = await openApp(backend, 'Somebody Else')
  // Puts Ana's waiting messages on a device where somebody else is signed in.
  for (const key of await ana.storage.getAllKeys())
    if (key.includes('unsent')) await other.storage.setItem(key, (await ana.storage.getItem(key)) ?? '')
  await other.state().sendWaitingMessages()
  expect(other.state().outbox).toEqual([])
  await restarted.state().sendWaitingMessages()
  await restarted.state().sendWaitingMessages()
  const { rows } = await backend.pool.query("select sender_id from messages where content = 'Later'")
  // Sent twice by Ana's app and offered to another member's, the message is stored once, in Ana's
  // name.
  expect(rows).toEqual([{ sender_id: ana.id }])
  expect(restarted.state().outbox).toEqual([])

  // What another window of the browser has just written is sent there.
  const theirs = { id: randomUUID(), senderId: ana.id, conversationId: id, receiverId: ben.id }
  // Each waiting message has an entry of its own, with the member and the message in its key.
  const key = `@tethervow/unsent/${ana.id}/${theirs.id}`
  const written = { ...theirs, content: 'Theirs', messageType: 'text', createdAt: new Date().toISOString() }
  await ana.storage.setItem(key, JSON.stringify(written))
  await restarted.state().sendWaitingMessages()
  // Taken away so that no later start sends it after all.
  await ana.storage.removeItem(key)
  expect((await backend.pool.query('select from messages where id = $1', [theirs.id])).rowCount).toBe(0)
  await Promise.all([restarted.close(), other.close()])
})

test('messages count as unseen until their conversation was in front of the member', async () => {
  const id = await chat()
  await ben.state().loadConversations()
  // Sets the starting point, so the messages of earlier tests do not count below.
  ben.state().markConversationSeen(id)
  await send('One')
  await send('Two')
  await ben.state().loadConversations()
  expect(ben.state().countUnseenMessages(id)).toBe(2)
  // Ana wrote both, and her own messages are not unseen to her.
  expect(ana.state().countUnseenMessages(id)).toBe(0)
  ben.state().markConversationSeen(id)
  expect(ben.state().countUnseenMessages(id)).toBe(0)
})

test('backgrounds keep what is not given, and warnings are told and answered', async () => {
  const { setChatBackground, getChatBackground } = ana.state()
  const id = await chat()
  // Without a saved background the answer is null.
  expect(await getChatBackground(id)).toBeNull()
  expect(
    await setChatBackground(
      id,
      'image',
      'https://example.com/storage/v1/object/public/media/b.jpg',
      0.4,
      '#000000',
    ),
  ).toBe(true)
  // Gives neither opacity nor overlay colour, so 0.4 and '#000000' from the first call have to
  // remain.
  expect(await setChatBackground(id, 'color', '#112233')).toBe(true)
  expect(await getChatBackground(id)).toMatchObject({
    background_type: 'color',
    background_value: '#112233',
    opacity: 0.4,
    overlay_color: '#000000',
  })

  await send('Our little secret')
  const [warning] = await ben.state().getMessageWarnings(id)
  expect(warning).toMatchObject({
    triggerWords: ['our little secret'],
    severity: 'high',
    acknowledged: false,
  })
  expect(await ben.state().acknowledgeWarning(warning?.id ?? '')).toBe(true)
  // Ana sees the same warning that Ben answered. The list must hold exactly one entry, since
  // toMatchObject compares lengths.
  expect(await ana.state().getMessageWarnings(id)).toMatchObject([{ acknowledged: true }])
})
