/*
 * Checks how the functions send-sms and send-email pick a provider, whom they obey and what they
 * refuse, along with the settings they draw on. The backend runs once for all tests, and a
 * replaced `fetch` lets requests to it through while recording every other one in `sent` and
 * replying with `answer`. A test invokes a function as some member and then looks at what it tried
 * to send. `sent` and `answer` start afresh before each test, but saved settings aren't cleared
 * here, so the first test relies on running before any provider is configured.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

const WEB = 'http://web.test'

let backend: TestBackend
let root: Member
/** What would have left for a provider or the mailbox. */
let sent: { url: string; authorization: string | null; body: string }[]
let answer: () => Response

beforeAll(async () => {
  backend = await startTestBackend({ functionEnv: { WEB_URL: WEB, MAILBOX_SECRET: 'open sesame' } })
  root = await backend.staff('super_admin')
  // Taken before the spy is in place; inside the mock, `globalThis.fetch` is the mock itself and
  // would call itself without end.
  const reallyFetch = globalThis.fetch
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const url = String(input)
    if (url.startsWith(backend.url)) return reallyFetch(input, init)
    sent.push({
      url,
      authorization: new Headers(init?.headers).get('authorization'),
      body: String(init?.body),
    })
    // Builds a new Response for each request, because the body of a Response can be read only
    // once.
    return answer()
  })
})
beforeEach(() => {
  sent = []
  answer = () => Response.json({}, { status: 201 })
})
afterAll(() => {
  jest.restoreAllMocks()
  return backend.stop()
})

const text = { phoneNumber: '+12125550147', code: '482913' }
const mail = { email: 'ana@example.com', code: '482913' }

/**
 * Throws if the invocation itself fails, for example on an error status. A refusal that the
 * function words itself comes back as data with `success: false`, and the tests below tell the two
 * apart.
 */
const send = async (who: Pick<Member, 'client'>, name: string, body: object) => {
  const { data, error } = await who.client.functions.invoke(name, { body })
  if (error) throw error
  return data as { success: boolean; error?: string }
}

const save = async (who: Member, settings: Record<string, string>) => {
  const rows = Object.entries(settings).map(([key, value]) => ({ key, value }))
  return who.client.from('app_settings').upsert(rows, { onConflict: 'key' })
}

test('without a provider, codes land in the mailbox', async () => {
  const asBackend = { client: backend.service() }
  expect(await send(asBackend, 'send-sms', text)).toEqual({ success: true })
  expect(await send(asBackend, 'send-email', mail)).toEqual({ success: true })
  expect(sent.map(({ url, authorization }) => [url, authorization])).toEqual(
    Array(2).fill([`${WEB}/mailbox`, 'Bearer open sesame']),
  )
  expect(sent.map(({ body }) => JSON.parse(body))).toMatchObject([
    { kind: 'sms', to: text.phoneNumber, text: expect.stringContaining(text.code) },
    { kind: 'mail', to: mail.email, subject: expect.stringContaining(mail.code) },
  ])
})

test('only the backend and super admins send codes, and nothing but codes', async () => {
  const [ana, admin] = [await backend.member('Ana Silva'), await backend.staff('admin')]
  for (const who of [ana, admin]) {
    expect((await send(who, 'send-sms', text)).success).toBe(false)
    expect((await send(who, 'send-email', mail)).success).toBe(false)
  }
  await expect(send({ client: backend.visitor() }, 'send-sms', text)).rejects.toThrow()
  // Words instead of digits, no number at all, and a number of nothing but a space.
  for (const body of [{ ...text, code: 'Buy now' }, { code: text.code }, { ...text, phoneNumber: ' ' }]) {
    expect((await send(root, 'send-sms', body)).success).toBe(false)
  }
  expect(sent).toEqual([])
  expect((await send(root, 'send-sms', text)).success).toBe(true)
})

test('secrets are written and never read, and an empty one changes nothing', async () => {
  const admin = await backend.staff('admin')
  expect((await save(admin, { resend_from_name: 'Mallory' })).error?.code).toBe('42501')
  // Reading gives an admin an empty list and no error, unlike writing, which is refused with
  // 42501.
  expect((await admin.client.from('app_settings').select()).data).toEqual([])

  expect((await save(root, { openai_api_key: '' })).error).toBeNull()
  const read = async () =>
    (await root.client.from('app_settings').select('key, value, has_value').eq('key', 'openai_api_key')).data
  expect(await read()).toEqual([{ key: 'openai_api_key', value: null, has_value: false }])
  // Saved one after the other, as the order matters: 'sk-second' replaces 'sk-first', and the
  // empty value at the end must leave it standing.
  for (const openai_api_key of ['sk-first', 'sk-second', '']) await save(root, { openai_api_key })
  expect(await read()).toEqual([{ key: 'openai_api_key', value: null, has_value: true }])
  expect((await backend.service().rpc('get_app_settings')).data).toEqual({ openai_api_key: 'sk-second' })
  expect((await root.client.rpc('get_app_settings')).error?.code).toBe('42501')
})

test('a complete account in the application settings wins over one of the verification services', async () => {
  await root.client.from('verification_service_configs').upsert([
    {
      service_type: 'sms',
      provider: 'twilio',
      config: { account_sid: 'AC1', auth_token: 't1', phone_number: '+11' },
    },
    {
      service_type: 'email',
      provider: 'resend',
      config: { api_key: 're_1', from_email: 'no-reply@one.example', from_name: 'One' },
    },
  ])
  // Still lacks the token, so the first text message goes out through AC1 although AC2 is already
  // named. The next save completes both accounts.
  await save(root, { twilio_account_sid: 'AC2', twilio_from_number: '+12', resend_from_name: '' })
  await send(root, 'send-sms', text)
  await send(root, 'send-email', mail)
  await save(root, {
    twilio_auth_token: 't2',
    resend_api_key: 're_2',
    resend_from_email: 'hi@two.example',
    resend_from_name: 'Two',
  })
  await send(root, 'send-sms', text)
  await send(root, 'send-email', mail)

  // In the order of the four sends above: two before the accounts were complete, two after.
  const [sms, letter, laterSms, laterLetter] = sent
  const twilio = (id: string) => `https://api.twilio.com/2010-04-01/Accounts/${id}/Messages.json`
  expect([sms?.url, laterSms?.url]).toEqual([twilio('AC1'), twilio('AC2')])
  expect(laterSms?.authorization).toBe(`Basic ${btoa('AC2:t2')}`)
  expect(Object.fromEntries(new URLSearchParams(laterSms?.body))).toMatchObject({
    To: text.phoneNumber,
    From: '+12',
    Body: expect.stringContaining(text.code),
  })
  expect([letter?.authorization, laterLetter?.authorization]).toEqual(['Bearer re_1', 'Bearer re_2'])
  expect(JSON.parse(letter?.body ?? '')).toMatchObject({
    from: '"One" <no-reply@one.example>',
    to: mail.email,
  })
  expect(JSON.parse(laterLetter?.body ?? '')).toMatchObject({ from: '"Two" <hi@two.example>' })

  jest.spyOn(console, 'error').mockImplementation()
  answer = () => Response.json({ message: 'Authenticate' }, { status: 401 })
  expect(await send(root, 'send-sms', text)).toEqual({ success: false, error: 'Authenticate' })
  // A throwing fetch stands for a provider that can't be reached. There is no reply to quote then,
  // so a fixed sentence is expected in place of the provider's own message.
  answer = () => {
    throw new TypeError('fetch failed')
  }
  expect(await send(root, 'send-email', mail)).toEqual({
    success: false,
    error: 'The provider could not be reached.',
  })
})
