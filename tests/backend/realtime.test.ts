/*
 * Checks that what one member does reaches another member's app through realtime channels, against
 * a started test backend. Ana's and Ben's apps are opened once and shared, so the tests depend on
 * their order: later ones count on messages, notifications and a sign-out left by earlier ones.
 * Most steps act through one app's state and then wait with until for the other's state to show
 * it, while some read or write the database directly through the pool. Cy and Dee get apps of
 * their own.
 */
import { startTestBackend, type TestBackend } from '../backend'
import { fakeDevice } from '../device'
import { openApp, until } from '../member'

type App = Awaited<ReturnType<typeof openApp<unknown>>>

let backend: TestBackend
let ana: App
let ben: App

/**
 * Takes a name for a new member or, as after a sign-out, a member signed in again. It calls
 * followChanges itself because these apps are never started; only Dee's test calls start and
 * leaves the subscribing to the app.
 */
const openAppWithChannels = async (who: Parameters<typeof openApp>[1]) => {
  const app = await openApp(backend, who, {
    modules: () => require('#/state/realtime') as typeof import('#/state/realtime'),
  })
  await app.extra.followChanges(app.id)
  return app
}

/** What the backend has told once, is heard from then on. */
const isListening = async (app: App) => {
  const { rows } = await backend.pool.query(
    `insert into notifications (user_id, type, title) values ($1, 'ready', 'Ready') returning id`,
    [app.id],
  )
  await until(() => app.state().notifications.some(({ id }) => id === rows[0].id))
}

beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben] = [await openAppWithChannels('Ana Silva'), await openAppWithChannels('Ben')]
  // Leaves one 'ready' notification with both members, which the exact list of Ana's notifications
  // further down includes.
  await Promise.all([isListening(ana), isListening(ben)])
})
afterAll(async () => {
  await Promise.all([ana.close(), ben.close()])
  await backend.stop()
})

/**
 * The same pair gets the same conversation whichever side writes, so an id from Ana's call also
 * finds Ben's answer. If a step returns nothing, the ids become '' and the expectations that
 * follow fail.
 */
const write = async (from: App, to: App, text: string) => {
  const conversation = await from.state().createOrGetConversation(to.id)
  const message = await from.state().sendMessage(conversation?.id ?? '', to.id, text)
  return { conversationId: conversation?.id ?? '', id: message?.id ?? '' }
}
const texts = (app: App, conversationId: string) =>
  app
    .state()
    .getMessages(conversationId)
    .map(({ content }) => content)

test('a first message brings its conversation, and the next ones follow live', async () => {
  const { conversationId } = await write(ana, ben, 'Hello Ben')
  await until(() => ben.state().getConversation(conversationId))
  expect(ben.state().getConversation(conversationId)).toMatchObject({
    participants: [ana.id, ben.id],
    participantNames: ['Ana Silva', 'Ben'],
    lastMessage: 'Hello Ben',
  })
  await until(() => ben.state().notifications.some(({ message }) => message === 'Ana Silva: Hello Ben'))
  await write(ben, ana, 'Hello Ana')
  await until(() => texts(ana, conversationId).length === 2)
  expect(texts(ana, conversationId)).toEqual(['Hello Ben', 'Hello Ana'])
  expect(ana.state().getConversation(conversationId)?.lastMessage).toBe('Hello Ana')
})

test('a message is taken back on both screens, and one deleted for oneself on one', async () => {
  const { conversationId, id } = await write(ana, ben, 'Oops')
  await until(() => texts(ben, conversationId).includes('Oops'))
  expect(await ana.state().deleteMessage(id, conversationId, true)).toBe(true)
  await until(() => !texts(ben, conversationId).includes('Oops'))
  expect(ben.state().getConversation(conversationId)?.lastMessage).toBe('Hello Ana')

  // The first message left is Ana's 'Hello Ben'. Ben makes the same call as Ana did above, but
  // since he did not send the message it goes from his screen only: Ana still has two messages,
  // the first not deleted for its sender.
  const other = ben.state().getMessages(conversationId)[0]?.id ?? ''
  expect(await ben.state().deleteMessage(other, conversationId, true)).toBe(true)
  expect(ana.state().getMessages(conversationId)).toMatchObject([{ deletedForSender: false }, {}])
})

test('likes, follows and posts are heard of at once', async () => {
  const post = await ana.state().createPost('Our day', [], 'image')
  // Has no where clause, so it approves whatever posts the backend holds; here that is the one
  // just created.
  await backend.pool.query("update posts set moderation_status = 'approved'")
  await until(() => ben.state().posts.some(({ id }) => id === post?.id))
  await ben.state().toggleLike(post?.id ?? '')
  await ben.state().followUser(ana.id)
  // Four, newest first: the follow, the like, Ben's 'Hello Ana' from the first test and the
  // 'ready' from the setup. Anything more that an earlier test sends Ana breaks this count.
  await until(() => ana.state().notifications.length === 4)
  expect(ana.state().notifications.map(({ type }) => type)).toEqual([
    'follow',
    'post_like',
    'message',
    'ready',
  ])
})

test('who comes and goes is seen by those who write with them', async () => {
  const statusOfAna = () => ben.state().userStatuses[ana.id]
  // Waiting for 'offline' first makes sure Ben has Ana's status before it changes, so 'busy' has
  // to arrive as an update.
  await until(() => statusOfAna()?.statusType === 'offline')
  await ana.state().updateUserStatus('busy')
  await until(() => statusOfAna()?.statusType === 'busy')
  expect(statusOfAna()?.lastActiveAt).toBeTruthy()
})

test('without a connection notifications are polled, and with it everything missed is read', async () => {
  const { conversationId } = await write(ana, ben, 'Before')
  await until(() => texts(ben, conversationId).includes('Before'))
  const isTold = (text: string) =>
    ben.state().notifications.some(({ message }) => message === `Ana Silva: ${text}`)

  await ben.supabase.realtime.disconnect()
  await write(ana, ben, 'Missed')
  await until(() => isTold('Missed'))
  // Only notifications are polled. Ben has been told of the message by now, yet its text is not in
  // the conversation until the connection is back.
  expect(texts(ben, conversationId)).not.toContain('Missed')

  ben.supabase.realtime.connect()
  await until(() => texts(ben, conversationId).includes('Missed'))
  // Lets the catching up finish before requests are counted, or its own reads would fail the check
  // below.
  await isListening(ben)
  // The spy still lets requests through. With the connection back, polling has to stop, so 2.2
  // seconds must pass without a single fetch.
  const requests = jest.spyOn(globalThis, 'fetch')
  await new Promise(resolve => setTimeout(resolve, 2200))
  expect(requests).not.toHaveBeenCalled()
  requests.mockRestore()
})

test('signing out ends every channel and leaves nothing behind; the next member hears only their own', async () => {
  const { conversationId } = await write(ana, ben, 'Last')
  await ben.state().logout()
  expect(ben.supabase.getChannels()).toEqual([])
  await write(ana, ben, 'Too late')
  const { conversations, conversationMessages, notifications, userStatuses } = ben.state()
  expect([conversations, conversationMessages, notifications, userStatuses]).toEqual([[], {}, [], {}])
  // Read from the database, because Ben's own state has just been emptied.
  const { rows } = await backend.pool.query('select status_type from user_status where user_id = $1', [
    ben.id,
  ])
  expect(rows).toEqual([{ status_type: 'offline' }])

  // A new app for the same member. The variable ben stays the signed-out one, so later tests that
  // need a partner open another member.
  const again = await openAppWithChannels(await backend.signInAgain(ben.member))
  await until(() => again.state().getConversation(conversationId)?.lastMessage === 'Too late')
  await again.close()
})

test('a deleted conversation disappears on the other side', async () => {
  const cy = await openAppWithChannels('Cy')
  const { conversationId } = await write(ana, cy, 'Bye')
  await until(() => cy.state().getConversation(conversationId))
  expect(await ana.state().deleteConversation(conversationId)).toBe(true)
  await until(() => !cy.state().getConversation(conversationId))
  expect(cy.state().getMessages(conversationId)).toEqual([])
  await cy.close()
})

test('an app that opens is told of everything, on its screen and by push, until its member signs out', async () => {
  const device = fakeDevice()
  const granted = async () => ({ granted: true })
  // Has to be in place before start, so that the app finds the permission granted and stores a
  // push token.
  Object.assign(device.modules['expo-notifications'] ?? {}, { getPermissionsAsync: granted })
  const dee = await openApp(backend, 'Dee', { device })
  const isPushed = async () =>
    (await backend.pool.query('select active from push_notification_tokens where user_id = $1', [dee.id]))
      .rows[0]?.active
  dee.start()
  await until(isPushed)
  await until(() => dee.supabase.getChannels().length >= 7)
  await isListening(dee)
  await write(ana, dee, 'Welcome')
  await until(() => dee.state().conversations[0]?.lastMessage === 'Welcome')
  await until(() => ana.state().userStatuses[dee.id]?.statusType === 'online')
  await dee.state().logout()
  // False and not undefined: the token's row stays, but is no longer active.
  expect(await isPushed()).toBe(false)
  await dee.close()
})
