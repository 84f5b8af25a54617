/*
 * Runs requests against one started backend and checks what the database allows around a member's
 * own records: reading and writing them, rank, bans, names, uploads and deletion. Requests go
 * through a member's client, where a refusal shows as an error code or as zero rows. The pool sets
 * up states that members cannot reach and reads what was really stored. The accounts made before
 * the first test are shared by all tests, so a test that bans Ada or Ben lifts the ban again
 * before it ends.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ada: Member
let ben: Member
let moderator: Member
let admin: Member

beforeAll(async () => {
  backend = await startTestBackend()
  // Ada stays unconfirmed because the first test expects is_verified to be false for her.
  ada = await backend.member('Ada', { confirmed: false })
  ben = await backend.member('Ben')
  moderator = await backend.staff('moderator')
  admin = await backend.staff('admin')
})
afterAll(() => backend.stop())

/** The code of a refusal, or how many rows were written or read. */
async function outcome(request: PromiseLike<{ error: { code: string } | null; data: unknown }>) {
  // '42501' is PostgreSQL's code for insufficient privilege. Rows that a policy hides are no
  // error, so an update that matches none of them gives 0. A write without select() brings no data
  // back and gives 0 too: after a bare insert, 0 means that it was accepted.
  const { error, data } = await request
  return error ? error.code : Array.isArray(data) ? data.length : 0
}

/**
 * Goes over the pool, so a row is found whether or not a member may see it. Names of tables and
 * columns cannot be bound as parameters and are written into the text; only the id is bound.
 * Without a match the result is undefined, which the deletion test relies on.
 */
const stored = async (table: string, key: string, id: string) =>
  (await backend.pool.query(`select * from public.${table} where ${key} = $1`, [id])).rows[0]

test('a new account has every record that belongs to a member', async () => {
  expect(await stored('users', 'id', ada.id)).toMatchObject({
    full_name: 'Ada',
    email: ada.email,
    role: 'user',
  })
  expect(await stored('profiles', 'id', ada.id)).toMatchObject({ is_verified: false })
  expect(await stored('user_onboarding_data', 'user_id', ada.id)).toMatchObject({
    has_completed_onboarding: false,
  })
  expect(await stored('user_settings', 'user_id', ada.id)).toMatchObject({ notification_settings: null })
  expect(await stored('user_status', 'user_id', ada.id)).toMatchObject({ status_type: 'offline' })
})

test.each([
  ['user_settings', 'user_id', { theme_preference: 'dark' }],
  ['user_onboarding_data', 'user_id', { has_completed_onboarding: true }],
  ['user_status', 'user_id', { status_type: 'busy' }],
])('%s: members write their own row and nobody else’s', async (table, key, change) => {
  // Sign-up has already made Ada's row, so the upsert needs onConflict on the owner's column to
  // change that row instead of adding a second.
  const write = (who: string) => ada.client.from(table).upsert({ [key]: who, ...change }, { onConflict: key })
  expect(await outcome(write(ada.id).select(key))).toBe(1)
  expect(await outcome(write(ben.id))).toBe('42501')
  // Aimed at Ben's existing row, the update is not refused but finds nothing to change, hence 0
  // where the upsert above gave a code.
  expect(await outcome(ada.client.from(table).update(change).eq(key, ben.id).select(key))).toBe(0)
  expect(await outcome(backend.visitor().from(table).select())).toBe('42501')
})

test.each([
  ['user_settings', 'user_id'],
  ['user_onboarding_data', 'user_id'],
  ['profiles', 'id'],
  ['user_sessions', 'user_id'],
])('%s: nobody reads another member’s row', async (table, key) => {
  // The moderator is tried as well, since that rank opens none of these tables.
  for (const reader of [ada, moderator])
    expect(await outcome(reader.client.from(table).select().eq(key, ben.id))).toBe(0)
})

test('no member proves their own address, raises their own role or lifts their own ban', async () => {
  expect(await outcome(ada.client.from('profiles').update({ is_verified: true }).eq('id', ada.id))).toBe(
    '42501',
  )
  for (const change of [
    { role: 'admin' },
    { email_verified: true },
    { id_verified: true },
    { banned_at: null },
  ]) {
    // The ban is set anew in each round, so that the last change, banned_at to null, has a ban to
    // lift.
    await backend.pool.query('update users set banned_at = now() where id = $1', [ada.id])
    expect(await outcome(ada.client.from('users').update(change).eq('id', ada.id))).toBe('42501')
  }
  // Ada is still needed by the tests on sessions and the activity log.
  await backend.pool.query('update users set banned_at = null where id = $1', [ada.id])
})

test('a banned moderator has no more rights than any member', async () => {
  const fallen = await backend.staff('moderator', 'Fallen')
  const ban = async () => (await fallen.client.rpc('ban_member', { member: ben.id })).error?.code
  await backend.pool.query('update users set banned_at = now() where id = $1', [fallen.id])
  // The same call is made during the ban and after it. Only the second result shows that the
  // refusal came from the ban and not from the call itself.
  expect(await ban()).toBe('42501')
  await backend.pool.query('update users set banned_at = null where id = $1', [fallen.id])
  expect(await ban()).toBeUndefined()
  // The call that succeeded has banned Ben, whom later tests still use.
  await backend.pool.query('update users set banned_at = null where id = $1', [ben.id])
})

test('whoever proves the address of the first admin becomes one, once', async () => {
  const [owner, next] = (await Promise.all(
    ['Owner', 'Next'].map(name => backend.member(name, { confirmed: false })),
  )) as [Member, Member]
  // Members cannot set is_verified themselves, as an earlier test shows, so this goes through the
  // service client.
  const prove = (member: Member) =>
    backend.service().from('profiles').update({ is_verified: true }).eq('id', member.id).throwOnError()
  // The setting is unique by name, so a second call replaces the address instead of adding
  // another.
  const name = (address: string) =>
    backend.pool.query(
      `insert into private.settings values ('first_admin_email', $1)
       on conflict (name) do update set value = excluded.value`,
      [address],
    )
  const role = async (member: Member) => (await stored('users', 'id', member.id)).role

  // Upper case on purpose: Owner must still be recognised, so the comparison has to ignore case.
  await name(owner.email.toUpperCase())
  await prove(next)
  // Neither being named without proof nor proving some other address raises anybody.
  expect([await role(owner), await role(next)]).toEqual(['user', 'user'])
  await prove(owner)
  expect(await role(owner)).toBe('super_admin')
  // Next has proved this address already, and Owner holds the rank by now. Naming the address
  // afterwards leaves Next a plain user.
  await name(next.email)
  expect(await role(next)).toBe('user')
})

test('an address that the installation changes is shown, and nobody has to prove it', async () => {
  const mover = await backend.member('Mover')
  await backend.pool.query('update profiles set is_verified = true where id = $1', [mover.id])
  // The change is made where sign-in keeps its accounts. It has to arrive in users in lower case,
  // without resetting is_verified in profiles.
  await backend.pool.query(`update auth.users set email = 'New.Home@example.com' where id = $1`, [mover.id])
  expect(await stored('profiles', 'id', mover.id)).toMatchObject({ is_verified: true })
  expect(await stored('users', 'id', mover.id)).toMatchObject({ email: 'new.home@example.com' })
})

test('ending a sign-in from another device ends its session', async () => {
  const token = 'a'.repeat(64)
  const { rows } = await backend.pool.query('insert into auth.sessions (user_id) values ($1) returning id', [
    ada.id,
  ])
  // auth_session_id ties this record to the real session. Through it, setting is_active to false
  // on the record can end the sign-in itself.
  await backend.pool.query(
    'insert into user_sessions (user_id, auth_session_id, session_token) values ($1, $2, $3)',
    [ada.id, rows[0].id, token],
  )
  const end = (member: Member) =>
    outcome(
      member.client.from('user_sessions').update({ is_active: false }).eq('session_token', token).select(),
    )
  // PostgreSQL accepts a select without columns. The rows are empty then, but rowCount still
  // counts them.
  const sessions = async () =>
    (await backend.pool.query('select from auth.sessions where id = $1', [rows[0].id])).rowCount
  // Array elements are evaluated from left to right, so the sessions are counted after the
  // attempt. Ben matches no record and the session stays; Ada matches one and it is gone.
  expect([await end(ben), await sessions()]).toEqual([0, 1])
  expect([await end(ada), await sessions()]).toEqual([1, 0])

  const record = (owner: Member) =>
    outcome(ada.client.from('user_sessions').insert({ user_id: owner.id, session_token: token }))
  expect([await record(ben), await record(ada)]).toEqual(['42501', 0])
})

test('the activity log takes own entries and is read by super admins', async () => {
  // Asks for no row back, because Ada may add entries but not read them, and returning a row needs
  // the right to read it.
  const log = (who: string) => ada.client.from('activity_logs').insert({ user_id: who, action: 'edit_post' })
  expect([await outcome(log(ada.id)), await outcome(log(ben.id))]).toEqual([0, '42501'])
  const chief = await backend.staff('super_admin')
  const read = (member: Member) =>
    outcome(member.client.from('activity_logs').select('*, users!activity_logs_user_id_fkey(full_name)'))
  // The one row is Ada's accepted entry. The rank of admin is not enough to see it.
  expect([await read(ada), await read(admin), await read(chief)]).toEqual([0, 0, 1])
})

test('a member who stored 500 files today stores no more before tomorrow', async () => {
  const fay = await backend.member('Fay')
  const store = async (name: string) =>
    (await fay.client.storage.from('media').upload(name, new Blob(['x'], { type: 'image/jpeg' }))).error
  expect(await store('first.jpg')).toBeNull()
  const { rows } = await backend.pool.query('update private.uploads set files = 500 returning files, bytes')
  // The pg driver hands over number types that may exceed a JavaScript number as strings, hence
  // '1' for the single byte stored.
  expect(rows).toEqual([{ files: 500, bytes: '1' }])
  expect(await store('second.jpg')).not.toBeNull()
  // Moves the count to yesterday, which stands in for waiting until midnight.
  await backend.pool.query('update private.uploads set day = day - 1')
  expect([await store('third.jpg'), await store('fourth.jpg')]).toEqual([null, null])
  // Counting began afresh with the third file, and no row of the day before is left.
  expect((await backend.pool.query('select files from private.uploads')).rows).toEqual([{ files: 2 }])
})

test('an account deletes itself with all its records, and only itself', async () => {
  const leaver = await backend.member('Leaver')
  await leaver.client.from('follows').insert({ follower_id: leaver.id, following_id: ada.id }).throwOnError()
  expect((await backend.visitor().rpc('delete_user_account')).error?.code).toBe('42501')
  await leaver.client.rpc('delete_user_account').throwOnError()
  expect(await stored('users', 'id', leaver.id)).toBeUndefined()
  expect(await stored('follows', 'follower_id', leaver.id)).toBeUndefined()
  expect(await stored('users', 'id', ada.id)).toBeDefined()
  // The client still holds its sign-in, but the account behind it is gone. PostgREST turns a code
  // of the form PT401 into the HTTP status 401.
  expect((await leaver.client.rpc('delete_user_account')).error?.code).toBe('PT401')
})

// What an account is called that was made under the name.
test.each([
  ['Tethervow AI', 'New Member'],
  ['T e t h e r v ö w', 'New Member'],
  ['Теthеrvоw Help', 'New Member'],
  ['ＴＥＴＨＥＲＶＯＷ', 'New Member'],
  ['Te7h3rv0vv', 'New Member'],
  ['ꓔꓰꓔꓧꓰꓣꓦꓳꓪ', 'New Member'],
  ['🆃🅴🆃🅷🅴🆁🆅🅾🆆', 'New Member'],
  [' \u200b\u3164', 'New Member'],
  ['\ufe0f\u0301\u{e0041}', 'New Member'],
  ['Win.money.now.com', 'Win money now com'],
  ['Ana\u202evliS', 'AnavliS'],
  ['x'.repeat(20_000), 'x'.repeat(100)],
])('nobody is called “%s”, at sign-up or later', async (name, called) => {
  // Even an admin is refused such a name. A later change is answered with an error, whereas
  // sign-up goes through and stores a replacement: 'Win.money.now.com' loses its dots, and 20,000
  // letters are cut to 100.
  const rename = admin.client.from('users').update({ full_name: name }).eq('id', admin.id)
  const { error } = await rename
  expect(error).toMatchObject({ code: '42501', message: expect.stringMatching(/name/) })
  const member = await backend.member(name)
  expect(await stored('users', 'id', member.id)).toMatchObject({ full_name: called })
  // Travels with each request.
  const { rows } = await backend.pool.query('select raw_user_meta_data from auth.users where id = $1', [
    member.id,
  ])
  // The row with 20,000 letters has to fit as well, so the long name must not survive in the
  // metadata of the account either.
  expect(JSON.stringify(rows[0]).length).toBeLessThan(500)
})

test('ordinary names of all alphabets can be entered', async () => {
  // The joiners inside the Persian name and the emoji are invisible but belong to the spelling, so
  // they must pass here, although names made of invisible characters alone do not. One dot, as in
  // 'Dr.Smith', is fine too.
  for (const full_name of ['Ольга Тетерева', 'Νίκος', 'علی\u200cرضا', 'Dr.Smith', '👩\u200d🚀 Ana']) {
    // There is no expect because throwOnError makes a refusal fail the test.
    await admin.client.from('users').update({ full_name }).eq('id', admin.id).throwOnError()
  }
  const call = (username: string) =>
    outcome(admin.client.from('users').update({ username }).eq('id', admin.id).select('id'))
  expect(await call('ana.silva')).toBe(1)
  for (const username of ['tethervow_help', '', '\u3164']) expect(await call(username)).toBe('42501')
})
