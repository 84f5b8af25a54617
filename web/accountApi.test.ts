/*
 * Tests the account mail service against a running test backend. Requests go straight into the app
 * through `app.request`, and `sendMail` puts each mail into `mails` instead of sending it. A
 * typical test signs up a member, asks for a link, takes the token out of the mail and follows it,
 * then looks at the result in the database or by signing in. Backend and app are shared by all
 * tests, so each test uses addresses of its own; only `mails` starts empty each time.
 */
import { startTestBackend, type TestBackend } from '../tests/backend'
import { accountApi } from './accountApi'
import type { Mail } from './mail'

const webUrl = 'https://tethervow.example'
const password = 'correct horse'
let backend: TestBackend
let app: ReturnType<typeof accountApi>
let mails: Mail[] = []

beforeAll(async () => {
  backend = await startTestBackend()
  app = accountApi({
    webUrl,
    backend: { url: backend.url, serviceKey: backend.keys.service },
    // Looks up `mails` at each call, so it fills the new array that `beforeEach` puts there.
    sendMail: async mail => {
      mails.push(mail)
    },
    mailsPerHour: { address: 3, origin: 5 },
    proxyHeader: 'x-forwarded-for',
  })
})
afterAll(() => backend.stop())
beforeEach(() => {
  mails = []
})

let origins = 0
/** Each request comes from elsewhere unless it says where from. */
async function ask(path: string, body?: object, headers: Record<string, string> = {}) {
  // The given headers are spread last, so a test can replace the origin. The foreign `Host` is
  // sent so that a link built from the request, not from `webUrl`, would show up in the mail.
  const answer = await app.request(path, {
    method: body ? 'POST' : 'GET',
    body: body && JSON.stringify(body),
    headers: {
      'Content-Type': 'application/json',
      'X-Forwarded-For': `198.51.100.${++origins}`,
      Host: 'evil.example',
      ...headers,
    },
  })
  return { status: answer.status, body: await answer.json() }
}

async function signUp(email: string) {
  const client = backend.visitor()
  const { data, error } = await client.auth.signUp({ email, password })
  // A session is needed although the address is still unconfirmed: the tests act as a member who
  // is waiting for the mail.
  if (error || !data.session) throw error ?? new Error('no session')
  // The member's own profile says the same as what the app asks before it lets them in.
  const isVerified = async () => {
    const { rows } = await backend.pool.query(
      'select is_verified, email_verified from profiles join users using (id) where id = $1',
      [data.user?.id],
    )
    // Every look at the flag also checks that `profiles` and `users` agree.
    expect(rows[0].email_verified).toBe(rows[0].is_verified)
    return rows[0].is_verified
  }
  return { client, id: data.session.user.id, token: data.session.access_token, isVerified }
}

/**
 * Takes what follows `token=` up to the next white space in the plain text of the mail.
 */
const tokenIn = (mail: Mail | undefined) => mail?.text.match(/token=(\S+)/)?.[1] ?? ''
/**
 * Uses a new client each time, so a try leaves the member's own session alone. Gives the error's
 * code or "signed in", which lets one comparison cover both outcomes.
 */
const signIn = async (email: string, typed: string) =>
  (await backend.visitor().auth.signInWithPassword({ email, password: typed })).error?.code ?? 'signed in'

test('the mailed link confirms the address of the account that asked', async () => {
  const ann = await signUp('ann@example.com')
  // The body names another address, but the session's own address goes first, so the mail must go
  // to Ann.
  const sent = await ask(
    '/send-verification',
    { email: 'somebody-else@example.com' },
    { Authorization: `Bearer ${ann.token}` },
  )
  expect(sent).toMatchObject({ status: 200, body: { success: true } })
  expect(mails).toMatchObject([{ to: 'ann@example.com' }])
  expect(mails[0]?.text).toContain(`${webUrl}/verify-email?token=`)
  expect(mails[0]?.html).toContain(`${webUrl}/verify-email?token=`)
  expect(await ann.isVerified()).toBe(false)

  const link = `/verify-email?token=${tokenIn(mails[0])}`
  // The session was opened with a password, so the service passes her id on with the token and the
  // link confirms at once. Without it, the next test is asked whose account it is.
  const inHerSession = { Authorization: `Bearer ${ann.token}` }
  expect((await ask(link, undefined, inHerSession)).body).toEqual({ ok: true })
  expect(await ann.isVerified()).toBe(true)
  // A second look is no failure.
  expect((await ask(link)).body).toEqual({ ok: true })
  // Whoever finds her phone open can't take the account to another address.
  expect((await ann.client.auth.updateUser({ email: 'thief@example.com' })).error).toBeTruthy()
  expect(await signIn('ann@example.com', password)).toBe('signed in')
})

test('on another device the link asks whose account it is, and a stranger loses it', async () => {
  const linkFor = async (email: string) => {
    // Without a session the service doesn't wait for the mail to be sent. The mail is there all
    // the same, because `sendMail` is called before the answer and adds to `mails` at once.
    await ask('/send-verification', { email })
    return tokenIn(mails.at(-1))
  }
  const kim = await signUp('kim@example.com')
  const token = await linkFor('kim@example.com')
  // Opening the link without a session neither confirms the address nor uses up the token: the
  // same token works in the POST that follows.
  expect((await ask(`/verify-email?token=${token}`)).body).toEqual({ ok: false, ask: true })
  expect(await kim.isVerified()).toBe(false)
  expect((await ask('/verify-email', { token, isOwn: true })).body).toEqual({ ok: true })
  expect(await kim.isVerified()).toBe(true)
  // That button is pressed quickly. What could lock the owner out takes a code from the mailbox.
  const factor = { secret: 'GEZDGNBVGY3TQOJQ', backup_codes: Array(10).fill('ABCD1234') }
  // Names Kim's address as the first admin's. Her address is confirmed by now, but the role has to
  // wait for the code as well.
  await backend.pool.query(`insert into private.settings values ('first_admin_email', 'kim@example.com')`)
  const isAdmin = async () =>
    (await backend.pool.query('select role from users where id = $1', [kim.id])).rows[0].role !== 'user'
  expect(await isAdmin()).toBe(false)
  // Gives the error's hint, here "email code" for the missing step, or "done".
  const setUp = async () => (await kim.client.rpc('set_up_two_factor', factor)).error?.hint ?? 'done'
  expect(await setUp()).toBe('email code')
  // The code is read from the procedure's result, so this part needs no mail.
  const { data: made } = await backend.service().rpc('make_verification_code', {
    member: kim.id,
    verification_type: 'email',
    destination: 'kim@example.com',
  })
  await kim.client.rpc('check_verification_code', {
    verification_type: 'email',
    destination: 'kim@example.com',
    code: made[0].code,
  })
  // The order matters: the factor is set up first, then the role is read.
  expect([await setUp(), await isAdmin()]).toEqual(['done', true])
  // Nobody is removed by it once the address is confirmed.
  await ask('/verify-email', { token, isOwn: false })
  expect(await kim.isVerified()).toBe(true)

  await signUp('owner@example.com')
  const stranger = await linkFor('owner@example.com')
  expect((await ask('/verify-email', { token: stranger, isOwn: false })).body).toEqual({ ok: true })
  expect(await signIn('owner@example.com', password)).toBe('invalid_credentials')
  // Checks that the address is free again, since `signUp` throws when it gets an error or no
  // session.
  await signUp('owner@example.com')
})

test('who resets the password of an unconfirmed address begins with nothing that a stranger left there', async () => {
  const stranger = await signUp('victim@example.com')
  const factor = { secret: 'GEZDGNBVGY3TQOJQ', backup_codes: Array(10).fill('ABCD1234') }
  expect((await stranger.client.rpc('set_up_two_factor', factor)).error?.message).toMatch(
    /confirm your email/,
  )
  // Something the stranger leaves in the account, to be looked for after the reset.
  await stranger.client.from('users').update({ date_of_birth: '1990-01-01' }).eq('id', stranger.id)
  // A factor of the auth service's own.
  await backend.pool.query(
    `insert into auth.mfa_factors (id, user_id, factor_type, status, created_at, updated_at)
     values (gen_random_uuid(), $1, 'totp', 'verified', now(), now())`,
    [stranger.id],
  )

  // Asked and answered without a session, so nothing ties the stranger's data to the person who
  // reads the mail.
  await ask('/request-password-reset', { email: 'victim@example.com' })
  const reset = { token: tokenIn(mails[0]), newPassword: 'mine alone' }
  expect((await ask('/reset-password', reset)).body).toEqual({ ok: true })
  // The stranger's client still holds its old token, which must no longer open the account.
  expect((await stranger.client.from('accounts').select()).error).toBeTruthy()
  const owner = backend.visitor()
  await owner.auth.signInWithPassword({ email: 'victim@example.com', password: 'mine alone' })
  const { data } = await owner.from('accounts').select('full_name, date_of_birth, email_verified').single()
  expect(data).toEqual({ full_name: 'New Member', date_of_birth: null, email_verified: true })
  // Shows that the stranger's factor is gone: with a verified factor, the auth service would ask
  // for a second step before it changes a password.
  expect((await owner.auth.updateUser({ password: 'mine for good' })).error).toBeNull()
})

test('who resets a password in the session of the sign-up, or with a confirmed address, keeps everything', async () => {
  for (const [email, isConfirmed] of [
    ['waiting@example.com', false],
    ['member@example.com', true],
  ] as const) {
    const { client, id, token } = await signUp(email)
    await client.from('users').update({ date_of_birth: '1990-01-01' }).eq('id', id)
    if (isConfirmed) await backend.confirmEmail(id)
    // Emptied in each round, so that `mails[0]` is this member's reset mail.
    mails = []
    await ask('/request-password-reset', { email })
    // Each case has just one proof of ownership: the unconfirmed member brings the session of the
    // sign-up, the confirmed one comes without any.
    const headers: Record<string, string> = isConfirmed ? {} : { Authorization: `Bearer ${token}` }
    await ask('/reset-password', { token: tokenIn(mails[0]), newPassword: 'another one' }, headers)
    const { rows } = await backend.pool.query('select date_of_birth from users where id = $1', [id])
    expect(rows[0].date_of_birth).not.toBeNull()
  }
})

test('opening the waiting screen again sends no second mail, pressing for one does', async () => {
  const { token } = await signUp('reloads@example.com')
  const send = (automatic: boolean) =>
    ask('/send-verification', { automatic }, { Authorization: `Bearer ${token}` })
  // Eight is more than the three mails an hour for one address, so repeated automatic requests
  // must not count as refused. The answer is a success whether or not a mail goes out.
  for (let n = 0; n < 8; n++) expect((await send(true)).body.success).toBe(true)
  expect(mails).toHaveLength(1)
  expect((await send(false)).body.success).toBe(true)
  expect(mails).toHaveLength(2)
})

test('a reset link changes the password once and ends every session', async () => {
  const bob = await signUp('bob@example.com')
  // The capitals must make no difference: both requests lead to a mail for Bob's account, which
  // gives two links.
  await ask('/request-password-reset', { email: 'Bob@Example.com' })
  await ask('/request-password-reset', { email: 'bob@example.com' })
  const [first, second] = mails.map(tokenIn)

  // The length is checked before the token is taken, so the first link is still good for the two
  // tries below.
  const short = await ask('/reset-password', { token: first, newPassword: '12345' })
  expect(short.body).toMatchObject({ ok: false, error: 'Password must be at least 6 characters.' })
  // Both tries use the same token at the same time, and only one may win. Either can, so the
  // sorted results are compared and `chosen` is worked out afterwards.
  const tries = await Promise.all(
    ['new horse 1', 'new horse 2'].map(newPassword => ask('/reset-password', { token: first, newPassword })),
  )
  expect(tries.map(({ body }) => body.ok).sort()).toEqual([false, true])
  const chosen = tries[0]?.body.ok ? 'new horse 1' : 'new horse 2'
  expect([await signIn('bob@example.com', chosen), await signIn('bob@example.com', password)]).toEqual([
    'signed in',
    'invalid_credentials',
  ])
  expect((await bob.client.auth.refreshSession()).error).toBeTruthy()
  // The second link was never used, but the reset through the first one ends it too.
  expect((await ask('/reset-password', { token: second, newPassword: 'too late' })).body.ok).toBe(false)
})

test('links expire, and one kind does not do the work of the other', async () => {
  const carol = await signUp('carol@example.com')
  await ask('/request-password-reset', { email: 'carol@example.com' })
  await ask('/send-verification', { email: 'carol@example.com' })
  // The mails lie in the order of the requests: first the reset, then the confirmation.
  const [reset, verify] = mails.map(tokenIn)
  expect((await ask(`/verify-email?token=${reset}`)).body.ok).toBe(false)
  // The password is long enough, so the refusal can only be about the token.
  expect((await ask('/reset-password', { token: verify, newPassword: 'stolen!' })).body.ok).toBe(false)

  // Moves the end of both links to the present instead of waiting for an hour or a day.
  await backend.pool.query('update account_mails set expires_at = now() where user_id = $1', [carol.id])
  expect((await ask(`/verify-email?token=${verify}`)).body.ok).toBe(false)
  expect((await ask('/reset-password', { token: reset, newPassword: 'too late' })).body.ok).toBe(false)
})

test('an unknown address gets the same answers and limits as a known one', async () => {
  await signUp('dora@example.com')
  const answersFor = async (email: string) => {
    const answers = []
    // Four requests against a limit of three: the last one gets 429. The confirmation after them
    // gets 200, so one kind of mail doesn't use up the other's limit.
    for (let n = 0; n < 4; n++) answers.push(await ask('/request-password-reset', { email }))
    answers.push(await ask('/send-verification', { email }))
    return answers
  }
  const known = await answersFor('dora@example.com')
  // Compares status and body of all five answers, so a different wording would fail as well.
  expect(await answersFor('nobody@example.com')).toEqual(known)
  expect(known.map(({ status }) => status)).toEqual([200, 200, 200, 429, 200])
  expect(known[3]?.body.error).toContain('rate limit')
  expect(mails.every(({ to }) => to === 'dora@example.com')).toBe(true)
})

test('one place cannot ask for mails to everybody, whatever it claims to be', async () => {
  // The first entry of the header changes from 0 to 7, as if the client had made it up, while the
  // last stays 203.0.113.9. If the limit went by the first entry, all eight would pass.
  const answers = await Promise.all(
    Array.from({ length: 8 }, (_, n) =>
      ask(
        '/request-password-reset',
        { email: `p${n}@example.com` },
        { 'X-Forwarded-For': `${n}, 203.0.113.9` },
      ),
    ),
  )
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(5)
})

test('only the backend has codes mailed', async () => {
  const { token } = await signUp('eve@example.com')
  const body = { email: 'eve@example.com', code: '123456' }
  // No key, a member's token and the public key: none of them is the service key.
  for (const key of ['', token, backend.keys.publishable]) {
    const refused = await ask('/send-verification-code', body, { Authorization: `Bearer ${key}` })
    expect(refused.status).toBe(403)
  }
  expect(mails).toEqual([])
  const headers = { Authorization: `Bearer ${backend.keys.service}` }
  expect((await ask('/send-verification-code', body, headers)).body).toEqual({ success: true })
  expect(mails[0]?.text).toContain('123456')
  // Even with the right key, only six digits are accepted, so no free text gets into a mail.
  const text = await ask('/send-verification-code', { ...body, code: 'Buy now' }, headers)
  expect(text.status).toBe(400)
})

test('members and visitors reach neither the tokens nor their procedures', async () => {
  const { client } = await signUp('frank@example.com')
  // Calls the backend directly, past the web service, once as a member and once signed out.
  for (const caller of [client, backend.visitor()]) {
    expect((await caller.from('account_mails').select()).error).toBeTruthy()
    for (const name of ['take_reset_token', 'open_confirmation_link']) {
      expect((await caller.rpc(name, { p_token_hash: 'x' })).error).toBeTruthy()
    }
  }
})

// Each row is a path, a body and the expected status. The address of 20,000 letters exceeds the
// limit of 16 KB for a body, so it gets 413 before its form is checked, where it would get 400.
test.each([
  ['/send-verification', {}, 401],
  ['/request-password-reset', { email: 'nonsense' }, 400],
  ['/request-password-reset', { email: `${'a'.repeat(20_000)}@example.com` }, 413],
  ['/reset-password', { token: 'short', newPassword: 'long enough' }, 400],
  ['/reset-password', { token: { $ne: '' }, newPassword: 'long enough' }, 400],
  ['/elsewhere', {}, 404],
])('%s refuses %j', async (path, body, status) => {
  expect(await ask(path, body)).toMatchObject({ status, body: { success: false, ok: false } })
})
