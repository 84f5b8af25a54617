/*
 * Tries the auth API on one backend, started once for all tests, mostly through the Supabase
 * client and through plain fetch where the exact request matters. The tests share its database, so
 * they sign up under different addresses, and accounts stay behind for later ones. Mail is
 * collected in `mails` instead of being sent. Tests about limits name a place in X-Forwarded-For,
 * so that their many requests are counted apart from those of the other tests.
 */
import { createClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { startTestBackend, type TestBackend } from '../../tests/backend'

const password = 'correct horse'
let backend: TestBackend
const mails: { to: string; text: string }[] = []

beforeAll(async () => {
  // `landingPlaces` is what the redirect tests below measure against, once as an origin and once
  // as a bare scheme. `proxyHeader` names the header by which a request can pose as coming from
  // elsewhere.
  backend = await startTestBackend({
    projectDir: __dirname,
    landingPlaces: ['https://app.example', 'app:'],
    proxyHeader: 'x-forwarded-for',
  })
  backend.backend.platform.sendMail = async mail => {
    mails.push(mail)
  }
})
afterAll(() => backend.stop())

/**
 * Throws when there is no session, so that a failed preparation shows up here and not as a
 * puzzling expectation later.
 */
async function signUp(email: string) {
  const client = backend.visitor()
  const { data, error } = await client.auth.signUp({ email, password })
  if (error || !data.session) throw error ?? new Error('no session')
  return { client, id: data.session.user.id, session: data.session }
}

/**
 * Uses a new visitor each time: the token given is the only one in play, and the client that it
 * came from keeps its old one.
 */
const refresh = (token: string) => backend.visitor().auth.refreshSession({ refresh_token: token })

test('signing up gives a session, once for each address', async () => {
  const client = backend.visitor()
  const options = { data: { full_name: 'Ann' } }
  // The space and the capitals are there on purpose: the address must come back trimmed and in
  // lower case, and so collide with the other spelling below.
  const { data } = await client.auth.signUp({ email: ' Ann@Example.com', password, options })
  expect(data.session?.user).toMatchObject({ email: 'ann@example.com', user_metadata: options.data })
  expect((await client.auth.getUser()).data.user?.id).toBe(data.user?.id)

  const again = await backend.visitor().auth.signUp({ email: 'ANN@example.com', password })
  expect(again.error).toMatchObject({ code: 'user_already_exists', status: 422 })
})

test('two sign-ups with one address at the same moment make one account', async () => {
  // Both requests are under way before either is answered, so it isn't enough to look for the
  // address before inserting it. Either one may win, hence the sorting.
  const both = await Promise.all(
    [1, 2].map(() => backend.visitor().auth.signUp({ email: 'twice@example.com', password })),
  )
  expect(both.map(result => result.error?.code ?? 'signed up').sort()).toEqual([
    'signed up',
    'user_already_exists',
  ])
})

// An empty password counts as a missing field and gives 400, while one of five characters is
// well-formed but weak and gives 422.
test.each([
  ['not an address', password, 'validation_failed', 400],
  ['short@example.com', '12345', 'weak_password', 422],
  ['none@example.com', '', 'validation_failed', 400],
])('refuses to sign up %s with "%s"', async (email, typed, code, status) => {
  const { error } = await backend.visitor().auth.signUp({ email, password: typed })
  expect(error).toMatchObject({ code, status })
})

test('a wrong password and an unknown address are refused alike', async () => {
  await signUp('bob@example.com')
  const attempt = (email: string, typed: string) =>
    backend.visitor().auth.signInWithPassword({ email, password: typed })
  const wrong = await attempt('bob@example.com', 'wrong password')
  expect(wrong.error).toMatchObject({ code: 'invalid_credentials', status: 400 })
  // Compares the whole results, message included: any difference would tell which addresses have
  // an account.
  expect(await attempt('nobody@example.com', password)).toEqual(wrong)
  expect((await attempt('Bob@example.com', password)).data.session).toBeTruthy()
})

test('guessing a password ends in a pause for who guesses, not for the owner elsewhere', async () => {
  await signUp('guessed@example.com')
  await signUp('bystander@example.com')
  const attempt = (from: string, email: string, typed = password) =>
    createClient(backend.url, backend.keys.publishable, {
      auth: { persistSession: false, autoRefreshToken: false },
      global: { headers: { 'X-Forwarded-For': from } },
    }).auth.signInWithPassword({ email, password: typed })
  // After these guesses even the right password is refused from the same place. The two attempts
  // that still succeed show that neither the place nor the account is blocked by itself, only the
  // two together.
  await Promise.all(Array.from({ length: 20 }, () => attempt('192.0.2.1', 'guessed@example.com', 'guess')))
  expect((await attempt('192.0.2.1', 'guessed@example.com')).error).toMatchObject({ status: 429 })
  expect((await attempt('192.0.2.1', 'bystander@example.com')).error).toBeNull()
  expect((await attempt('192.0.2.2', 'guessed@example.com')).error).toBeNull()
})

test('thirty accounts at once are enough for one place, and nobody elsewhere waits for them', async () => {
  const visitor = (from: string) =>
    createClient(backend.url, backend.keys.publishable, {
      auth: { persistSession: false, autoRefreshToken: false },
      global: { headers: { 'X-Forwarded-For': from } },
    }).auth
  // Each sign-up has its own address, so what stops the second thirty can only be a count by
  // place.
  const crowd = Array.from({ length: 60 }, (_, n) =>
    visitor('192.0.2.3').signUp({ email: `crowd${n}@example.com`, password }),
  )
  // Sent before the crowd is awaited, so that it competes with the crowd's requests.
  const elsewhere = visitor('192.0.2.4').signUp({ email: 'alone@example.com', password })
  const answers = await Promise.all(crowd)
  expect(answers.filter(({ error }) => !error)).toHaveLength(30)
  expect(answers.filter(({ error }) => error?.status === 429)).toHaveLength(30)
  expect((await elsewhere).error).toBeNull()
})

describe('refreshing', () => {
  test('a repeat within moments gets the same next token; a later one ends the session', async () => {
    const { id, session } = await signUp('carol@example.com')
    const next = (await refresh(session.refresh_token)).data.session
    expect(next?.refresh_token).not.toBe(session.refresh_token)
    // The old token is presented again at once, as happens when an answer gets lost. It must lead
    // to the same successor and not to a second line of tokens.
    expect((await refresh(session.refresh_token)).data.session?.refresh_token).toBe(next?.refresh_token)

    // Moves the last refresh back instead of waiting; the time in which a repeat is forgiven has
    // to be shorter than these 11 seconds.
    await backend.pool.query(
      `update auth.sessions set refreshed_at = now() - interval '11 seconds' where user_id = $1`,
      [id],
    )
    const replayed = await refresh(session.refresh_token)
    expect(replayed.error).toMatchObject({ code: 'refresh_token_already_used', status: 400 })
    // The late repeat ended the whole session, so its newest token, never used until now, fails as
    // well.
    const honest = await refresh(next?.refresh_token ?? '')
    expect(honest.error).toMatchObject({ code: 'refresh_token_not_found', status: 400 })
  })

  test('a token that was not issued is refused', async () => {
    const { session } = await signUp('forged@example.com')
    // The first and last parts come from a genuine token, so the third case below looks right in
    // form but has a middle part that the signature doesn't belong to. The fourth has no signature
    // at all.
    const [id, , signature] = session.refresh_token.split('.')
    for (const token of ['', 'x', `${id}.1.${signature}`, `${id}.0.`]) {
      const response = await fetch(`${backend.url}/auth/v1/token?grant_type=refresh_token`, {
        method: 'POST',
        body: JSON.stringify({ refresh_token: token }),
      })
      expect(response.status).toBe(400)
    }
    // Unlike a late repeat, a forged token must not end the session whose id it carries.
    expect((await refresh(session.refresh_token)).error).toBeNull()
  })
})

test('signing out ends the sessions of its scope', async () => {
  const first = await signUp('dora@example.com')
  const second = backend.visitor()
  const third = backend.visitor()
  for (const client of [second, third]) {
    await client.auth.signInWithPassword({ email: 'dora@example.com', password })
  }
  // Asks the server with the token that the client still holds. That client never learns the next
  // token, so a second call repeats a used one and succeeds only within the moments in which
  // repeats are forgiven. A client without a stored session counts as ended without a request.
  const alive = async (client: typeof second) => {
    const { data } = await client.auth.getSession()
    if (!data.session) return false
    return (await refresh(data.session.refresh_token)).error === null
  }
  await third.auth.signOut({ scope: 'local' })
  expect([await alive(first.client), await alive(second), await alive(third)]).toEqual([true, true, false])
  await second.auth.signOut({ scope: 'others' })
  expect([await alive(first.client), await alive(second)]).toEqual([false, true])

  // Read before signing out, because the client forgets its session then. The token itself hasn't
  // expired, so the refusal below comes from the ended session.
  const { data } = await second.auth.getSession()
  await second.auth.signOut()
  const after = await backend.visitor().auth.getUser(data.session?.access_token)
  expect(after.error?.name).toBe('AuthSessionMissingError')
})

test('a new password ends the other sessions and keeps this one', async () => {
  const { client, session } = await signUp('eve@example.com')
  const other = backend.visitor()
  const otherSession = (await other.auth.signInWithPassword({ email: 'eve@example.com', password })).data
    .session

  const put = (body: object) =>
    fetch(`${backend.url}/auth/v1/user`, {
      method: 'PUT',
      headers: { Authorization: `Bearer ${session.access_token}`, apikey: backend.keys.publishable },
      body: JSON.stringify(body),
    })
  // Setting the same password is refused, and this comes first because the next request changes
  // the password.
  const same = await put({ password })
  expect([same.status, ((await same.json()) as { msg: string }).msg]).toEqual([
    422,
    'New password should be different from the old password.',
  ])
  expect((await put({ password: 'another horse' })).status).toBe(200)
  expect((await client.auth.refreshSession()).error).toBeNull()
  expect((await refresh(otherSession?.refresh_token ?? '')).error?.code).toBe('refresh_token_not_found')
  const signIn = await backend
    .visitor()
    .auth.signInWithPassword({ email: 'eve@example.com', password: 'another horse' })
  expect(signIn.error).toBeNull()
})

test('expired and foreign access tokens are refused', async () => {
  const { id } = await signUp('frank@example.com')
  // Both tokens name an existing user and the usual role. `foreign` is still in time but signed
  // with another secret; `expired` has the right secret but ended an hour ago.
  const token = (secret: Uint8Array, expires: string) =>
    new SignJWT({ role: 'authenticated' })
      .setProtectedHeader({ alg: 'HS256' })
      .setSubject(id)
      .setExpirationTime(expires)
      .sign(secret)
  const foreign = await token(new TextEncoder().encode('a secret of somebody else, 32 bytes'), '1h')
  const expired = await token(backend.keys.jwtSecret, '-1h')
  for (const jwt of [foreign, expired, 'nonsense']) {
    const answer = await fetch(`${backend.url}/auth/v1/user`, { headers: { Authorization: `Bearer ${jwt}` } })
    expect(answer.status).toBe(403)
  }
})

describe('mailed links', () => {
  const follow = async (mail: { text: string } | undefined) => {
    const link = mail?.text.match(/http\S+/)?.[0] ?? ''
    return new URL((await fetch(link, { redirect: 'manual' })).headers.get('location') ?? '')
  }

  test('a link asked for with a proof gives a code that only that device can use, once', async () => {
    await signUp('gina@example.com')
    const device = createClient(backend.url, backend.keys.publishable, {
      auth: { flowType: 'pkce', persistSession: false, autoRefreshToken: false },
    })
    // The backend under another local name, which `landingPlaces` doesn't list; arriving at the
    // path below shows that it is accepted all the same.
    const redirectTo = `${backend.url.replace('127.0.0.1', 'localhost')}/auth-callback?type=recovery`
    await device.auth.resetPasswordForEmail('gina@example.com', { redirectTo })
    const mail = mails.find(({ to }) => to === 'gina@example.com')
    const landed = await follow(mail)
    expect(landed.pathname).toBe('/auth-callback')
    const code = landed.searchParams.get('code') ?? ''

    // This visitor lacks the verifier that `device` stored when it asked for the mail. It tries
    // first, so the exchange after it also shows that a failed attempt doesn't use up the code.
    expect((await backend.visitor().auth.exchangeCodeForSession(code)).error).toBeTruthy()
    const { data } = await device.auth.exchangeCodeForSession(code)
    expect(data.user?.email).toBe('gina@example.com')
    expect((await follow(mail)).hash).toContain('otp_expired')
  })

  test('nothing is mailed to an unknown address, and the answer is the same', async () => {
    const before = mails.length
    const { error } = await backend.visitor().auth.resetPasswordForEmail('stranger@example.com')
    // Success is reported although no mail went out; an error would reveal who has no account.
    expect([error, mails.length]).toEqual([null, before])
  })

  test.each([
    ['https://app.example/auth-callback', true],
    ['app://auth-callback', true],
    ['https://elsewhere.example/steal', false],
    ['https://app.example.elsewhere.example', false],
    ['another-app://auth-callback', false],
    ['blob:https://app.example/1', false],
    ['javascript:alert(1)', false],
  ])('a session reaches only the product itself: %s', async (redirectTo, isOwn) => {
    // Every row signs up on the same backend, so each needs a new address.
    const email = `hana.${Math.random()}@example.com`
    await signUp(email)
    const { data } = await backend
      .service()
      .auth.admin.generateLink({ type: 'magiclink', email, options: { redirectTo } })
    const landed = await follow({ text: data.properties?.action_link ?? '' })
    // A forbidden target doesn't make the link fail: the session is still handed over, but at the
    // backend's own address.
    expect(landed.href.startsWith(isOwn ? redirectTo : `${backend.url}/`)).toBe(true)
    expect(landed.hash).toContain('access_token=')
  })
})

describe('administration', () => {
  test('is for the service key alone', async () => {
    const { client } = await signUp('ivan@example.com')
    // One caller is signed in as an ordinary user, the other not at all; the status may differ
    // between them.
    for (const caller of [client, backend.visitor()]) {
      const { error } = await caller.auth.admin.listUsers()
      expect([401, 403]).toContain(error?.status)
    }
  })

  test('creates, changes, finds, bans and deletes accounts', async () => {
    const { admin } = backend.service().auth
    const email = 'jane@example.com'
    const signIn = async (typed: string) =>
      (await backend.visitor().auth.signInWithPassword({ email, password: typed })).error?.code ?? 'signed in'

    const { data } = await admin.createUser({ email, password, user_metadata: { full_name: 'Jane' } })
    const id = data.user?.id ?? ''
    // The account was created without `email_confirm`, so even the right password isn't enough
    // yet.
    expect(await signIn(password)).toBe('email_not_confirmed')
    expect((await admin.createUser({ email, password })).error).toMatchObject({ code: 'email_exists' })

    await admin.updateUserById(id, { email_confirm: true, password: 'new password' })
    expect([await signIn(password), await signIn('new password')]).toEqual([
      'invalid_credentials',
      'signed in',
    ])
    // The change above didn't mention the metadata, so it has to be as it was.
    expect((await admin.getUserById(id)).data.user?.user_metadata).toEqual({ full_name: 'Jane' })
    // The list begins with the newest account, which is this one. The client takes `nextPage` from
    // the Link header, and there is a second page only because earlier tests left accounts behind.
    const list = await admin.listUsers({ page: 1, perPage: 1 })
    expect(list.data).toMatchObject({ users: [{ id }], nextPage: 2 })

    await admin.updateUserById(id, { ban_duration: '24h' })
    expect(await signIn('new password')).toBe('user_banned')
    await admin.updateUserById(id, { ban_duration: 'none' })
    expect(await signIn('new password')).toBe('signed in')

    expect((await admin.deleteUser(id)).error).toBeNull()
    expect((await admin.getUserById(id)).error).toMatchObject({ code: 'user_not_found', status: 404 })
    // A deleted account is refused just like an address that never had one.
    expect(await signIn('new password')).toBe('invalid_credentials')
  })
})

test('malformed and oversized requests get a clear refusal', async () => {
  const post = async (path: string, body: string) =>
    (await fetch(`${backend.url}/auth/v1/${path}`, { method: 'POST', body })).status
  expect(await post('signup', '{')).toBe(400)
  // An object where text belongs has to stop at the schema and not reach a query.
  expect(await post('signup', '{"email":{"$ne":null},"password":"abcdefgh"}')).toBe(400)
  expect(await post('signup', `{"email":"${'a'.repeat(300_000)}"}`)).toBe(413)
  // The escape arrives as JSON and becomes a real NUL character, which Postgres can't store in
  // text. It has to be refused as bad input before the database fails on it.
  expect(await post('token?grant_type=password', '{"email":"a\\u0000@b.co","password":"abcdefgh"}')).toBe(400)
})
