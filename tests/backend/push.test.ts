/*
 * Tests the path of a push notification from an inserted database row to the request that reaches
 * a push service, here replaced by a small local HTTP server. That server starts first, because
 * the backend's functions get its address through their environment. Delivery happens in the
 * background, so the tests poll what the server received or which tokens are still active.
 * Members, tokens and the sets of unknown devices carry over from test to test, so the order of
 * the tests matters; only the list of sent messages is emptied before each.
 */
import { serve } from '@hono/node-server'
import { Hono } from 'hono'
import { type Member, startTestBackend, type TestBackend } from '../backend'

interface Message {
  to: string
  title: string
  sound: string | null
  channelId: string
  data: Record<string, string>
}

const SECRET = 'between the database and its functions'
/**
 * Serves both as a ticket and as a receipt, so a device can be reported gone at either stage.
 */
const GONE = { status: 'error', message: 'gone', details: { error: 'DeviceNotRegistered' } }

let backend: TestBackend
let ada: Member
let ben: Member
let server: ReturnType<typeof serve>
/** What the push service was sent; tokens it doesn't know, at once or only in its receipts. */
let sent: Message[] = []
const unknown = new Set<string>()
const unknownLater = new Set<string>()
/**
 * How many of the next sends to refuse. With 1, the first request gets a 429 and the second
 * passes; the count then drops below zero, which still means not busy.
 */
let busy = 0

beforeAll(async () => {
  const service = new Hono()
  service.post('/send', async c => {
    if (busy-- > 0) return c.text('Too many requests', 429)
    const messages: Message[] = await c.req.json()
    sent.push(...messages)
    const ticket = (to: string) => (unknown.has(to) ? GONE : { status: 'ok', id: `ticket of ${to}` })
    return c.json({ data: messages.map(({ to }) => ticket(to)) })
  })
  service.post('/getReceipts', async c => {
    const { ids }: { ids: string[] } = await c.req.json()
    // Ticket ids contain the token, so "ticket of phone" leads back to "phone" without the server
    // remembering what it handed out.
    const receipt = (id: string) => (unknownLater.has(id.replace('ticket of ', '')) ? GONE : { status: 'ok' })
    return c.json({ data: Object.fromEntries(ids.map(id => [id, receipt(id)])) })
  })
  const PUSH_SERVICE_URL = await new Promise<string>(resolve => {
    // Port 0 lets the system pick a free port, which is known only once the server listens; hence
    // the promise.
    server = serve({ fetch: service.fetch, port: 0, hostname: '127.0.0.1' }, ({ port }) =>
      resolve(`http://127.0.0.1:${port}`),
    )
  })

  backend = await startTestBackend({ functionEnv: { FUNCTIONS_SECRET: SECRET, PUSH_SERVICE_URL } })
  // The database must hold the same secret as the functions' environment.
  await backend.pool.query(
    `insert into private.settings values ('functions_url', $1), ('functions_secret', $2)`,
    [`${backend.url}/functions/v1`, SECRET],
  )
  ada = await backend.member('Ada')
  ben = await backend.member('Ben')
})
afterAll(async () => {
  server.close()
  await backend.stop()
})
beforeEach(() => {
  sent = []
})

/**
 * Registering the same user and token again updates that row. The change comes last, so it can
 * override any default, even the owner.
 */
const register = (who: Member, token: string, change = {}) =>
  who.client
    .from('push_notification_tokens')
    .upsert(
      { user_id: who.id, token, platform: 'android', active: true, ...change },
      { onConflict: 'user_id,token' },
    )

const notify = (who: Member, title = 'News') =>
  backend.pool.query(
    `insert into notifications (user_id, type, title, data) values ($1, 'other', $2, '{"postId": "1"}')`,
    [who.id, title],
  )

const activeTokens = async () =>
  (
    await backend.pool.query('select token from push_notification_tokens where active order by token')
  ).rows.map(row => row.token)

/**
 * Polls for about five seconds, 100 tries 50 ms apart, and returns at the first match. The
 * comparison is by JSON text, so order counts. The last expect reports the difference when time
 * runs out.
 */
async function eventually<Value>(read: () => Value | Promise<Value>, expected: Value) {
  for (let i = 0; i < 100; i++) {
    if (JSON.stringify(await read()) === JSON.stringify(expected)) return
    await new Promise(done => setTimeout(done, 50))
  }
  expect(await read()).toEqual(expected)
}

test('a notification reaches the active devices of its recipient, after a busy moment too', async () => {
  await register(ada, 'phone').throwOnError()
  await register(ada, 'old phone', { active: false }).throwOnError()
  await register(ben, 'other phone').throwOnError()
  busy = 1
  await notify(ada)
  await eventually(() => sent.length, 1)
  expect(sent).toMatchObject([
    {
      to: 'phone',
      title: 'News',
      sound: 'default',
      channelId: 'default',
      data: { postId: '1', type: 'other' },
    },
  ])
})

test('whoever switched sound off is told silently', async () => {
  await backend.pool.query(`update user_settings set notification_settings = '{"soundEnabled": false}'`)
  await notify(ada)
  // Only "phone" gets this message, as "old phone" is inactive.
  await eventually(() => sent.map(({ sound, channelId }) => [sound, channelId]), [[null, 'default-silent']])
  await backend.pool.query('update user_settings set notification_settings = null')
})

test('devices that are gone are switched off, at once or when the receipt tells', async () => {
  await register(ada, 'lost').throwOnError()
  unknown.add('lost')
  unknownLater.add('phone')
  await notify(ada)
  // "lost" is refused in the ticket and goes at once; "phone" got a good ticket and stays until
  // its receipt is read.
  await eventually(activeTokens, ['other phone', 'phone'])
  const due = `update private.push_tickets set created_at = now() - interval '1 hour' returning id`
  // Backdates the ticket by an hour so that its receipt is due. Polling is needed as the ticket
  // may not be stored yet.
  await eventually(async () => (await backend.pool.query(due)).rowCount, 1)
  await backend.pool.query('select private.ask_for_push_receipts()')
  await eventually(activeTokens, ['other phone'])
})

test('a device belongs to whoever registered it last', async () => {
  await register(ada, 'shared').throwOnError()
  await register(ben, 'shared').throwOnError()
  await notify(ada)
  await notify(ben, 'For Ben')
  // Ada's notification has nowhere to go: her earlier devices are off and "shared" is now Ben's.
  // Sorting makes the order of arrival irrelevant.
  await eventually(
    () => sent.map(({ to, title }) => `${to}: ${title}`).sort(),
    ['other phone: For Ben', 'shared: For Ben'],
  )
  // Postgres answers 42501 for insufficient privilege: Ada can't register a device in Ben's name.
  expect((await register(ada, 'x', { user_id: ben.id })).error?.code).toBe('42501')
  const { data } = await ada.client.from('push_notification_tokens').select().eq('user_id', ben.id)
  expect(data).toEqual([])
})

test('an account keeps its 20 newest devices', async () => {
  const cy = await backend.member('Cy')
  for (let number = 1; number <= 25; number++) {
    await register(cy, `device ${number}`).throwOnError()
  }
  const { data } = await cy.client.from('push_notification_tokens').select('token').order('updated_at')
  // Of 25 devices the first five are dropped, so the oldest one left is number 6.
  expect([data?.length, data?.[0]?.token]).toEqual([20, 'device 6'])
})

test('staff learn which settings pushes need', async () => {
  const moderator = await backend.staff('moderator')
  expect((await ada.client.rpc('missing_push_settings')).error?.code).toBe('42501')
  expect((await moderator.client.rpc('missing_push_settings')).data).toEqual([])
  await backend.pool.query(`update private.settings set name = 'away' where name = 'functions_secret'`)
  expect((await moderator.client.rpc('missing_push_settings')).data).toEqual(['functions_secret'])
  await backend.pool.query(`update private.settings set name = 'functions_secret' where name = 'away'`)
})

test('nobody but the database sends pushes', async () => {
  const body = JSON.stringify({ messages: [{ to: 'phone', title: 'Fake' }] })
  for (const secret of ['', 'guessed']) {
    // Ada's valid session is sent along to show that signing in doesn't replace the secret.
    const headers = { 'x-functions-secret': secret, authorization: `Bearer ${ada.token}` }
    const response = await fetch(`${backend.url}/functions/v1/push`, { method: 'POST', headers, body })
    expect(response.status).toBe(401)
  }
  const settle = { p_tickets: [], p_gone: ['other phone'] }
  expect((await ada.client.rpc('settle_pushes', settle)).error?.code).toBe('42501')
  expect(sent).toEqual([])
})
