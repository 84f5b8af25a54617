/*
 * Runs whole app instances against one shared test backend and checks what the session store and
 * the app state hold through sign-up, restart, sign-out, password recovery and a lost connection.
 * `signUp` goes through the app's own state and returns once the member and the profile flags are
 * both in, so a test can read either right away. A restart is played by closing an app and
 * starting another with the closed one as its `device`, which hands over the stored session.
 * Accounts stay in the backend from test to test, so names must not repeat.
 */
import { createHash } from 'node:crypto'
import { startTestBackend, type TestBackend } from '../backend'
import { openApp, startApp, until } from '../member'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

const PASSWORD = 'correct horse'

async function signUp(app: ReturnType<typeof startApp>, name: string, phone: string) {
  const email = `${name.toLowerCase()}@example.com`
  await app.state().signup(name, email, phone, PASSWORD)
  await until(() => app.state().currentUser && app.session().profileHydrated)
  return email
}

test('two members hold their own state on their own devices', async () => {
  const ana = await openApp(backend, 'Ana Silva')
  const ben = await openApp(backend, 'Ben Okafor')
  expect(ana.state().currentUser).toMatchObject({ id: ana.id, fullName: 'Ana Silva', role: 'user' })
  expect(ben.state().currentUser?.fullName).toBe('Ben Okafor')
  const { data } = await ana.supabase.auth.getSession()
  expect(data.session?.user.id).toBe(ana.id)
  await Promise.all([ana.close(), ben.close()])
})

test('a visitor is nobody, and nothing is loaded for them', async () => {
  const app = startApp(backend)
  // Read straight after the start with no wait, so it covers the state a visitor meets first.
  expect(app.state().isLoading).toBe(false)
  // Until `authLoading` ends, a null user could just mean that nobody has been looked for yet.
  await until(() => !app.session().authLoading)
  expect(app.session()).toMatchObject({ user: null, session: null, profileHydrated: false })
  expect(app.state().currentUser).toBeNull()
  await app.close()
})

test('a member signs up, is still signed in after a restart, and leaves nothing to the next one', async () => {
  const first = startApp(backend)
  const email = await signUp(first, 'Carla', '(555) 010-2030')
  // The number was typed as '(555) 010-2030'; brackets, spaces and dash are dropped and +1 goes in
  // front.
  expect(first.state().currentUser).toMatchObject({ fullName: 'Carla', email, phoneNumber: '+15550102030' })
  // The address is confirmed by the mailed link only.
  expect(first.session().user).toMatchObject({ emailVerified: false, completedOnboarding: false })
  await first.close()

  // No sign-in is made here: the member can come only from what the first app left on its device.
  const app = startApp(backend, { device: first })
  await until(() => app.state().currentUser && app.session().profileHydrated)
  const carla = app.state().currentUser
  expect(carla?.fullName).toBe('Carla')
  // The status has to be loaded before logout, or finding it null afterwards would prove nothing.
  await until(() => app.state().legalAcceptanceStatus)

  await app.state().logout()
  expect(app.state()).toMatchObject({ currentUser: null, legalAcceptanceStatus: null, isSigningOut: false })
  expect(app.session().user).toBeNull()
  // Supabase keeps its session under keys that begin with 'sb-', so an empty list means that no
  // token stays on the device.
  expect((await app.storage.getAllKeys()).filter(key => key.startsWith('sb-'))).toEqual([])
  const status = await backend.pool.query('select status_type from user_status where user_id = $1', [
    carla?.id,
  ])
  expect(status.rows[0].status_type).toBe('offline')

  // Signs up in the same running app, so anything of Carla's still held in memory would get in
  // Dario's way.
  await signUp(app, 'Dario', '555 010 2031')
  expect(app.state().currentUser?.fullName).toBe('Dario')
  await app.close()
})

test('a start asks for each thing about its member once', async () => {
  const first = startApp(backend)
  await signUp(first, 'Dunja', '555 010 2039')
  await first.close()

  // Spied on after the first app has closed, so sign-up requests are not counted. Without a mock
  // implementation the calls still go out.
  const fetched = jest.spyOn(globalThis, 'fetch')
  const app = startApp(backend, { device: first })
  await until(() => app.session().profileHydrated && app.state().legalAcceptanceStatus)
  // The last part of the path names the table, and `pathname` leaves the query out:
  // '/rest/v1/accounts?select=id' gives 'accounts'. This has to run before `mockRestore`, which
  // clears the recorded calls.
  const asked = fetched.mock.calls.map(([address]) => new URL(String(address)).pathname.split('/').at(-1))
  fetched.mockRestore()
  // Comparing a pair of table and count makes a failure say which table was asked too often or not
  // at all.
  for (const table of ['accounts', 'legal_documents', 'user_legal_acceptances', 'user_onboarding_data'])
    expect([table, asked.filter(name => name === table).length]).toEqual([table, 1])
  await app.close()
})

test('signing out on one device leaves the others signed in', async () => {
  const phone = startApp(backend)
  const email = await signUp(phone, 'Edda', '555 010 2032')
  const laptop = startApp(backend)
  await laptop.auth.signIn(email, PASSWORD)
  await until(() => laptop.state().currentUser)

  await phone.auth.signOut()
  await until(() => !phone.state().currentUser)
  // The laptop's own memory would show Edda either way. Renewing the session asks the backend,
  // which would refuse if the phone's sign-out had ended all of her sessions.
  await laptop.auth.refreshSession()
  expect(laptop.session().user?.fullName).toBe('Edda')
  await Promise.all([phone.close(), laptop.close()])
})

test('members see where they are signed in, and end what they do not recognise', async () => {
  // The module is required inside a function instead of imported at the top, and its exports turn
  // up on `phone.extra`.
  const modules = () => require('#/lib/signIns') as typeof import('#/lib/signIns')
  const [phone, laptop, tablet] = [startApp(backend, { modules }), startApp(backend), startApp(backend)]
  const email = await signUp(phone, 'Finn', '555 010 2033')
  const id = phone.state().currentUser?.id ?? ''
  for (const other of [laptop, tablet]) {
    await other.auth.signIn(email, PASSWORD)
    await until(() => other.state().currentUser)
  }
  // Asks anew at each call, so the count can be followed: two with laptop and tablet signed in,
  // one after the tablet logs out, none once the laptop is ended.
  const others = async () => (await phone.extra.readSignIns(id)).filter(({ isCurrent }) => !isCurrent)
  await until(async () => (await others()).length === 2)
  expect((await phone.extra.readSignIns(id))[0]?.isCurrent).toBe(true)

  // A renewed token is still the same sign-in.
  await laptop.auth.refreshSession()
  await tablet.state().logout()
  await until(async () => (await others()).length === 1)
  const { data } = await laptop.supabase.auth.getSession()
  // `session_token` holds the SHA-256 of the access token in hex, not the token. The token is read
  // after the refresh, so the row matches only when the renewed one has been recorded, while the
  // count of one other sign-in shows that no second row came of it.
  const digest = createHash('sha256')
    .update(data.session?.access_token ?? '')
    .digest('hex')
  const stored = async () =>
    (await backend.pool.query('select is_active from user_sessions where session_token = $1', [digest])).rows
  await until(async () => (await stored()).length === 1)

  const [left] = await others()
  await phone.extra.endSignIn(left?.id ?? '')
  expect(await others()).toEqual([])
  // Coming to the foreground is the laptop's occasion to find that its sign-in was ended; session
  // and member must both go.
  laptop.setAppState('active')
  await until(() => !laptop.session().session && !laptop.state().currentUser)
  expect(phone.session().user?.fullName).toBe('Finn')
  await Promise.all([phone, laptop, tablet].map(app => app.close()))
})

test('flags that cannot be read are asked for again, and a renewed session keeps what is known', async () => {
  const app = startApp(backend)
  const email = await signUp(app, 'Femi', '555 010 2033')
  const id = app.state().currentUser?.id
  await backend.pool.query('update profiles set is_verified = true where id = $1', [id])
  await backend.pool.query(
    'update user_onboarding_data set has_completed_onboarding = true where user_id = $1',
    [id],
  )
  // The flags were changed behind the app's back, and they are expected as soon as this resolves,
  // so the refresh reads them again before it returns.
  await app.auth.refreshSession()
  expect(app.session().user).toMatchObject({ emailVerified: true, completedOnboarding: true })

  jest.spyOn(console, 'error').mockImplementation(() => {})
  // Holds for every member of this backend until the grant further down, so the two belong
  // together.
  await backend.pool.query('revoke select on profiles from authenticated')
  await app.auth.refreshSession()
  expect(app.session()).toMatchObject({ profileHydrated: true, user: { emailVerified: true } })

  // This app has no earlier flags to keep, unlike the first. It still knows the name, but must not
  // pass for hydrated.
  const other = startApp(backend)
  await other.auth.signIn(email, PASSWORD)
  await until(() => jest.mocked(console.error).mock.calls.some(([text]) => /hydrate/.test(text)))
  expect(other.session()).toMatchObject({ profileHydrated: false, user: { fullName: 'Femi' } })
  await backend.pool.query('grant select on profiles to authenticated')
  // Nothing is called on the app after the grant: it has to ask again by itself.
  await until(() => other.session().profileHydrated)
  expect(other.session().user).toMatchObject({ emailVerified: true, completedOnboarding: true })
  jest.restoreAllMocks()
  await Promise.all([app.close(), other.close()])
})

test('whoever starts without a connection, long after the last time, is still signed in when it is back', async () => {
  const before = startApp(backend)
  await signUp(before, 'Ofelia', '555 010 2049')
  await before.close()
  const key = (await before.storage.getAllKeys()).find(name => name.endsWith('-auth-token')) ?? ''
  const stored = JSON.parse((await before.storage.getItem(key)) ?? '')
  // `expires_at` counts seconds since 1970, so 1 is long past, and the app cannot take the stored
  // access token as current while it has no connection to renew it.
  await before.storage.setItem(key, JSON.stringify({ ...stored, expires_at: 1 }))

  jest.spyOn(console, 'error').mockImplementation(() => {})
  const offline = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
  const app = startApp(backend, {
    device: before,
    modules: () => require('#/state/startFailure') as typeof import('#/state/startFailure'),
  })
  // Every fetch fails at this point, so the name can only come from the device.
  await until(() => app.session().user?.fullName === 'Ofelia')
  await until(() => app.extra.useStartFailure.getState().retry)
  offline.mockRestore()
  // The connection must be back first, or the retry would fail like the start did. `retry` holds a
  // function while a failed start waits, and null once it has gone through.
  app.extra.useStartFailure.getState().retry?.()
  await until(() => app.state().currentUser?.fullName === 'Ofelia')
  expect(app.extra.useStartFailure.getState().retry).toBeNull()
  jest.restoreAllMocks()
  await app.close()
})

test('a recovery ends with the new password', async () => {
  const app = startApp(backend)
  const email = await signUp(app, 'Gina', '555 010 2034')
  app.auth.setPasswordRecovery(true)
  expect(app.state().isPasswordRecoveryFlow).toBe(true)
  await app.auth.updatePassword('battery staple')
  // The recovery flag stands in three places, the session, its user and the app state, and all of
  // them must be cleared together.
  expect(app.session()).toMatchObject({ isPasswordRecovery: false, user: { isPasswordRecovery: false } })
  expect(app.state().isPasswordRecoveryFlow).toBe(false)

  await app.auth.signOut()
  await expect(app.auth.updatePassword('x')).rejects.toThrow('No session.')
  // The old password is tried first: a new one that works does not show that the old one has
  // stopped working.
  await expect(app.auth.signIn(email, PASSWORD)).rejects.toThrow()
  await app.auth.signIn(email, 'battery staple')
  await app.close()
})

test('once started, a member sees what others do', async () => {
  const [hana, ivo] = [startApp(backend), startApp(backend)]
  await Promise.all([signUp(hana, 'Hana', '555 010 2035'), signUp(ivo, 'Ivo', '555 010 2036')])
  const [hanaId, ivoId] = [hana.state().currentUser?.id ?? '', ivo.state().currentUser?.id ?? '']
  await backend.confirmEmail(ivoId)
  // The follow has to wait for the channels, since Hana is expected to hear of it while running,
  // without the test reloading anything.
  await until(() => hana.supabase.getChannels().length >= 7 && ivo.supabase.getChannels().length >= 7)

  await ivo.state().followUser(hanaId)
  await until(() => hana.state().notifications.some(({ type }) => type === 'follow'))
  expect(ivo.state().isFollowing(hanaId)).toBe(true)

  await hana.state().logout()
  // Checked without `until`: channels and notifications must be gone by the time `logout`
  // resolves. Ivo learns of it from the backend, hence the wait for him.
  expect(hana.supabase.getChannels()).toEqual([])
  expect(hana.state().notifications).toEqual([])
  await until(() => ivo.state().userStatuses[hanaId]?.statusType === 'offline')
  expect(ivo.state().currentUser?.id).toBe(ivoId)
  await Promise.all([hana.close(), ivo.close()])
})
