/*
 * Drives two-factor sign-in end to end against one test backend that the whole file shares. A
 * member stores a secret and backup codes, a first authenticator code turns the factor on, and
 * from then on a session has to enter a code of its own before it reaches anything else. The tests
 * make their own members, so their rows don't meet; only the record of tries is reset for
 * everybody at once.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { authenticatorCode } from '../totp'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

const SECRET = 'GEZDGNBVGY3TQOJQ'
const BACKUP = Array.from({ length: 10 }, (_, index) => `ABCD123${index}`)

const setUp = (who: Member) => who.client.rpc('set_up_two_factor', { secret: SECRET, backup_codes: BACKUP })
/**
 * Gives true or false as the verdict on the code, and the message as a string when the call itself
 * is refused, so one value tells a wrong code from a limit or an ended session.
 */
const enter = async (client: Member['client'], code: string) => {
  const { data, error } = await client.rpc('verify_two_factor', { code })
  return error ? error.message : data
}
/** Codes work once; a test can't wait for the next. */
const forgetUsedCodes = () => backend.pool.query('update private.two_factor_tries set last_step = 0')

const signInAgain = async (who: Member) => (await backend.signInAgain(who)).client

// Codes change every 30 seconds, so 59 falls in step 1 and 1111111109 in step 37037036. SQL and
// the test helper must both meet the table, or later tests would compare the backend with a wrong
// helper.
test.each([
  [59, '287082'],
  [1111111109, '081804'],
  [1234567890, '005924'],
  [20000000000, '353130'],
])('at %s seconds the code is the one of the standard', async (seconds, code) => {
  const secret = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ'
  const { rows } = await backend.pool.query('select private.one_time_code($1, $2) as code', [
    secret,
    Math.floor(seconds / 30),
  ])
  expect(rows[0].code).toBe(code)
  expect(authenticatorCode(secret, 0, seconds)).toBe(code)
})

test('only a code switches it on, and then nobody reads or replaces its secrets', async () => {
  const ana = await backend.member('Ana')
  await setUp(ana).throwOnError()
  const row = () => ana.client.from('user_2fa')
  // 42501 is PostgreSQL's insufficient privilege: the flag can't be set past the check of a code.
  expect((await row().update({ enabled: true }).eq('user_id', ana.id)).error?.code).toBe('42501')
  // The next code doesn't count yet, and a backup code proves no authenticator.
  expect(await enter(ana.client, authenticatorCode(SECRET, 60))).toBe(false)
  expect(await enter(ana.client, BACKUP[0] as string)).toBe(false)
  expect(await enter(ana.client, authenticatorCode(SECRET))).toBe(true)

  expect((await row().select('enabled')).data).toEqual([{ enabled: true }])
  expect((await row().select('secret')).error?.code).toBe('42501')
  expect((await setUp(ana)).error?.message).toMatch(/is on/)
  const ben = await backend.member('Ben')
  expect((await ben.client.from('user_2fa').select('enabled')).data).toEqual([])
  await ben.client.rpc('switch_off_two_factor').throwOnError()
  expect((await row().select('enabled')).data).toEqual([{ enabled: true }])

  await ana.client.rpc('switch_off_two_factor').throwOnError()
  expect((await row().select('enabled')).data).toEqual([{ enabled: false }])
})

test('a session without a code reaches nothing but the code entry', async () => {
  const vera = await backend.member('Vera')
  await setUp(vera).throwOnError()
  // Signed in while the factor is still off, so this session works now and has to lose its access
  // once Vera's code turns the factor on.
  const other = await signInAgain(vera)
  await other.from('users').select('id').limit(1).throwOnError()
  expect(await enter(vera.client, authenticatorCode(SECRET))).toBe(true)

  const note = () => new Blob(['mine'], { type: 'text/plain' })
  // Tries one way in of each kind and returns the names of those that gave no error. The awaits
  // run in order, and an admitted 'factor' call really switches the factor off, so a successful
  // run has to come last.
  const reached = async (client: Member['client']) => {
    const answers = {
      table: await client.from('users').select('id').limit(1),
      factor: await client.rpc('switch_off_two_factor'),
      procedure: await client.rpc('running_ads'),
      file: await client.storage.from('media').upload(`${randomUUID()}.txt`, note()),
      function: await client.functions.invoke('ai-chat', { body: { userMessage: 7 } }),
    }
    return Object.entries(answers).flatMap(([name, { error }]) => (error ? [] : [name]))
  }
  const late = await signInAgain(vera)
  for (const client of [other, late]) expect(await reached(client)).toEqual([])
  expect((await late.from('users').select('id')).error?.code).toBe('PT428')

  // The same code again, then a backup code, which also works once.
  expect(await enter(late, authenticatorCode(SECRET))).toBe(false)
  expect(await enter(late, 'abcd-1230')).toBe(true)
  // Case and hyphen don't count, so this is the code that the other session has just spent.
  expect(await enter(other, 'ABCD1230')).toBe(false)
  expect((await late.from('users').select('id').limit(1)).error).toBeNull()
  await forgetUsedCodes()
  expect(await enter(other, authenticatorCode(SECRET))).toBe(true)
  expect(await reached(other)).toEqual(['table', 'factor', 'procedure', 'file', 'function'])
})

test('an ended session has ended, and is asked for no code', async () => {
  const ida = await backend.member('Ida')
  await setUp(ida).throwOnError()
  expect(await enter(ida.client, authenticatorCode(SECRET))).toBe(true)
  const late = await signInAgain(ida)
  // The tokens of both clients stay as they were; only the session rows behind them go. One had
  // entered a code and one hadn't, and both get 401 rather than 428.
  await backend.pool.query('delete from auth.sessions where user_id = $1', [ida.id])
  for (const client of [ida.client, late]) {
    expect((await client.from('users').select('id')).error?.code).toBe('PT401')
    expect(await enter(client, BACKUP[0] as string)).toMatch(/session has ended/)
  }
})

test('wrong codes are limited for the member, however many sessions try at once', async () => {
  const rik = await backend.member('Rik')
  await setUp(rik).throwOnError()
  await enter(rik.client, authenticatorCode(SECRET))
  await forgetUsedCodes()
  const sessions = await Promise.all(Array.from({ length: 8 }, () => signInAgain(rik)))
  const answers = await Promise.all(sessions.map(client => enter(client, 'wrong')))
  // Of eight wrong codes at once five are judged and three are turned away with a message. A count
  // read before it is written would let more through.
  expect(answers.filter(answer => answer === false)).toHaveLength(5)
  const [thief] = sessions
  expect(await enter(thief as Member['client'], authenticatorCode(SECRET))).toMatch(/Too many wrong codes/)
  // The owner gets in all the same.
  expect(await enter(sessions[1] as Member['client'], BACKUP[0] as string)).toBe(true)
  // The backup code passed the limit and started the count afresh, so five more wrong tries are
  // judged before the limit is back.
  const more = await Promise.all(Array.from({ length: 5 }, () => enter(thief as Member['client'], 'wrong')))
  expect(more).toEqual(Array(5).fill(false))
  expect(await enter(thief as Member['client'], authenticatorCode(SECRET))).toMatch(/Too many wrong codes/)
  // Sixteen minutes are past the waiting time. The code that was refused during it wasn't spent,
  // so it may still work now.
  await backend.pool.query(`update private.two_factor_tries set wrong_since = now() - interval '16 minutes'`)
  expect(await enter(thief as Member['client'], authenticatorCode(SECRET))).toBe(true)
})

test('a session without a code changes neither password nor address', async () => {
  const eva = await backend.member('Eva')
  await setUp(eva).throwOnError()
  const change = async ({ token }: Member, body: object) => {
    const answer = await fetch(`${backend.url}/auth/v1/user`, {
      method: 'PUT',
      headers: { authorization: `Bearer ${token}`, apikey: backend.keys.publishable },
      body: JSON.stringify(body),
    })
    return answer.status
  }
  await enter(eva.client, authenticatorCode(SECRET))
  const thief = await backend.signInAgain(eva)
  expect(await change(thief, { password: 'taken over' })).toBe(401)
  expect(await change(thief, { email: 'thief@example.com' })).toBe(401)
  expect(await change(eva, { password: 'my new one' })).toBe(200)

  // A backup code, as the authenticator code of this half minute may already be spent by Eva's
  // first session.
  const phone = await backend.signInAgain(eva)
  await enter(phone.client, BACKUP[0] as string)
  expect(await change(phone, { password: 'my newest one' })).toBe(200)
  await phone.client.rpc('switch_off_two_factor').throwOnError()
  expect(await change(await backend.signInAgain(eva), { password: 'without a code' })).toBe(200)
})
