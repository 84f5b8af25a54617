/*
 * Checks how members prove a phone number, a mail address and an identity, and how the files they
 * upload are cleaned up. Requests go to the backend as real calls, but fetch is spied on: calls to
 * the three sending endpoints are kept in `sent` and answered by `answerOfSender`, while the rest
 * goes through. The tests read the code to enter out of `sent`, since the database doesn't hold it
 * in plain form. Both variables start anew before each test; members and rows stay, which is why
 * numbers are drawn from a counter.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

const WEB = 'http://web.test'

let backend: TestBackend
/** What left the backend: texts through `send-sms`, mails through the web server. */
let sent: { url: string; authorization: string | null; body: Record<string, string> }[]
let answerOfSender: () => Response

beforeAll(async () => {
  backend = await startTestBackend({ functionEnv: { WEB_URL: WEB } })
  // Taken before the spy is installed; calling globalThis.fetch inside the mock would call the
  // mock again.
  const reallyFetch = globalThis.fetch
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const url = String(input)
    // The pattern ends at the last path part and needs `send-`, so calls to the function
    // `verification-code` itself still reach the backend.
    if (!/send-(sms|email|verification-code)$/.test(url)) return reallyFetch(input, init)
    const authorization = new Headers(init?.headers).get('authorization')
    // Recorded before the answer is made, so that an answer can depend on how many calls have
    // come, this one included.
    sent.push({ url, authorization, body: JSON.parse(String(init?.body)) })
    return answerOfSender()
  })
})
beforeEach(() => {
  sent = []
  answerOfSender = () => Response.json({ success: true })
})
afterAll(() => {
  jest.restoreAllMocks()
  return backend.stop()
})

/**
 * The first is +12125550100 and each call takes the next, so limits for one number don't carry
 * over between tests.
 */
let lastNumber = 2_125_550_100
const freshNumber = () => `+1${lastNumber++}`

const request = async (who: Member, type: string, destination: string) => {
  const { data, error } = await who.client.functions.invoke('verification-code', {
    body: { type, destination },
  })
  if (error) throw error
  return data as { success: boolean; error?: string }
}

const check = async (who: Member, verification_type: string, destination: string, code: string) => {
  const { data, error } = await who.client.rpc('check_verification_code', {
    verification_type,
    destination,
    code,
  })
  if (error) throw error
  return data as boolean
}

const account = async (who: Member) =>
  (await who.client.from('accounts').select().eq('id', who.id).single()).data
/**
 * Differs from the code in every case, also when the random code happens to be 123456.
 */
const wrong = (code: string) => (code === '123456' ? '654321' : '123456')

describe('codes', () => {
  test('a proven number becomes the number of the profile, and works once', async () => {
    const ana = await backend.member('Ana Silva')
    const phone = freshNumber()
    // For +12125550100 this is `+1 212 5550100`; the text must go to the form without spaces, and
    // the check must take either.
    const typed = `+1 ${phone.slice(2, 5)} ${phone.slice(5)}`
    expect(await request(ana, 'phone', typed)).toEqual({ success: true })
    const [message] = sent
    expect(message).toMatchObject({
      url: `${backend.url}/functions/v1/send-sms`,
      authorization: `Bearer ${backend.keys.service}`,
      body: { phoneNumber: phone, code: expect.stringMatching(/^[1-9]\d{5}$/) },
    })
    const code = message?.body.code ?? ''

    // None of these three misses, by member, by number or by code, may spend the code, as it has
    // to work right after.
    const other = await backend.member('Ben Okafor')
    expect(await check(other, 'phone', phone, code)).toBe(false)
    expect(await check(ana, 'phone', freshNumber(), code)).toBe(false)
    expect(await check(ana, 'phone', phone, wrong(code))).toBe(false)
    expect(await check(ana, 'phone', typed, code)).toBe(true)
    expect(await account(ana)).toMatchObject({
      phone_number: phone,
      phone_verified: true,
      email_verified: false,
    })
    expect(await check(ana, 'phone', phone, code)).toBe(false)
  })

  test('a proven number brings the relationships that waited for it', async () => {
    const [ana, ben] = [await backend.member('Ana Silva'), await backend.member('Ben Okafor')]
    const phone = freshNumber()
    // Nobody has proven the number yet, so the relationship can't point to Ben. It's his proof
    // that makes the request visible to him.
    await ana.client.rpc('register_relationship', { name: 'Ben', phone, relationship_type: 'dating' })
    await request(ben, 'phone', phone)
    await check(ben, 'phone', phone, sent[0]?.body.code ?? '')
    const { data } = await ben.client.from('relationship_requests').select('from_user_id')
    expect(data).toEqual([{ from_user_id: ana.id }])
  })

  test('nobody has texts sent with an account that isn’t confirmed, or banned', async () => {
    const [throwaway, spammer] = [
      await backend.member('Throwaway', { confirmed: false }),
      await backend.member('Spammer'),
    ]
    await backend.pool.query('update users set banned_at = now() where id = $1', [spammer.id])
    const answers = [
      await request(throwaway, 'phone', freshNumber()),
      await request(spammer, 'phone', freshNumber()),
    ]
    expect(answers.map(({ error }) => error)).toEqual([
      'Please confirm your email address first.',
      'Your account is banned.',
    ])
    expect(sent).toEqual([])
  })

  test('mail goes to the own address only', async () => {
    const ana = await backend.member('Ana Silva')
    expect(await request(ana, 'email', 'somebody@example.com')).toEqual({
      success: false,
      error: `Codes are sent to your account's own address only: ${ana.email}`,
    })
    // Case doesn't matter in the comparison, and the mail goes to the address as the account has
    // it, not as typed.
    expect(await request(ana, 'email', ana.email.toUpperCase())).toEqual({ success: true })
    expect(sent).toMatchObject([
      { url: `${WEB}/api/auth/send-verification-code`, body: { email: ana.email } },
    ])
    expect(await check(ana, 'email', ana.email, sent[0]?.body.code ?? '')).toBe(true)
    expect(await account(ana)).toMatchObject({ email_verified: true, phone_verified: false })
  })

  test('five wrong tries spend a code, also when they come at once', async () => {
    const ana = await backend.member('Ana Silva')
    const phone = freshNumber()
    await request(ana, 'phone', phone)
    const code = sent[0]?.body.code ?? ''
    // Twenty at once would slip past a limit that reads the count and writes it in two steps. Even
    // the right code is refused afterwards.
    await Promise.all(Array.from({ length: 20 }, () => check(ana, 'phone', phone, wrong(code))))
    expect(await check(ana, 'phone', phone, code)).toBe(false)

    // The tries belong to the code, so a new one for the same number starts with none.
    await request(ana, 'phone', phone)
    expect(await check(ana, 'phone', phone, sent[1]?.body.code ?? '')).toBe(true)
  })

  test('an expired code is worth nothing', async () => {
    const ana = await backend.member('Ana Silva')
    const phone = freshNumber()
    await request(ana, 'phone', phone)
    await backend.pool.query(
      `update verification_codes set expires_at = now() - interval '1 second' where user_id = $1`,
      [ana.id],
    )
    expect(await check(ana, 'phone', phone, sent[0]?.body.code ?? '')).toBe(false)
  })

  test('a number gets five texts a day, and nobody keeps its owner from proving it', async () => {
    const strangers = [await backend.member('Ana Silva'), await backend.member('Ben Okafor')]
    const phone = freshNumber()
    // Twelve requests in two bursts, of which five lead to a text. The limit counts for the
    // number, whoever asks.
    for (const who of strangers)
      await Promise.all(Array.from({ length: 6 }, () => request(who, 'phone', phone)))
    expect(sent).toHaveLength(5)
    // They try to use up the last code by wrong ones.
    const code = sent[4]?.body.code ?? ''
    for (const who of strangers) {
      // Seven tries by each stranger are more than the five a code allows one of them. They count
      // per member, or the owner below couldn't use the same code.
      for (let n = 0; n < 7; n++) expect(await check(who, 'phone', phone, wrong(code))).toBe(false)
    }
    // Guessing has an end, also with a right guess.
    expect(await check(strangers[0] as Member, 'phone', phone, code)).toBe(false)

    const owner = await backend.member('Cleo Tan')
    // No sixth text goes out; `isKnown` comes with the success instead, and the owner enters the
    // code that the number received last.
    expect(await request(owner, 'phone', phone)).toEqual({ success: true, isKnown: true })
    expect(sent).toHaveLength(5)
    expect(await check(owner, 'phone', phone, `${code.slice(0, 3)} ${code.slice(3)}`)).toBe(true)
    expect(await account(owner)).toMatchObject({ phone_number: phone, phone_verified: true })
    // It proved one member.
    expect(await check(await backend.member('Late'), 'phone', phone, code)).toBe(false)
  })

  test('a member asks for ten codes a day, to whatever numbers', async () => {
    const ana = await backend.member('Ana Silva')
    // Each request takes a fresh number, so the limit of five per number can't be what stops the
    // eleventh.
    for (let i = 0; i < 10; i++) await request(ana, 'phone', freshNumber())
    expect(await request(ana, 'phone', freshNumber())).toEqual({
      success: false,
      error: 'Too many codes were requested. Please try again later.',
    })
  })

  test('numbers are taken as people write them', async () => {
    // A leading 00 stands for the plus, and the zero in brackets after +44 is dropped, as it isn't
    // dialled from abroad. Each form gets its own member.
    for (const typed of ['+1 (555) 123-4567', '0049 151/234.567-89', '+44 (0)20 7946 0958']) {
      expect(await request(await backend.member('Ana Silva'), 'phone', typed)).toEqual({ success: true })
    }
    expect(sent.map(({ body }) => body.phoneNumber)).toEqual([
      '+15551234567',
      '+4915123456789',
      '+442079460958',
    ])
  })

  // A country code can't start with 0, and +12 is too short. The fax number is well formed, so
  // there it's the type that is refused.
  test.each([
    ['phone', '+0123456789'],
    ['phone', '+12'],
    ['fax', '+12125550147'],
  ])('no code goes by %s to %s', async (type, destination) => {
    const ana = await backend.member('Ana Silva')
    expect((await request(ana, type, destination)).success).toBe(false)
    expect(sent).toEqual([])
  })

  test('a delivery that failed is told, and mail has a second way', async () => {
    jest.spyOn(console, 'error').mockImplementation()
    const ana = await backend.member('Ana Silva')
    // The sender answers with status 200 here, so the body has to be read; its own message reaches
    // the member.
    answerOfSender = () => Response.json({ success: false, error: 'No credit left' })
    expect(await request(ana, 'phone', freshNumber())).toEqual({ success: false, error: 'No credit left' })

    sent = []
    // The call is already in `sent` when this runs: the first sees length 1 and fails, the second
    // sees 2 and succeeds. That's why `sent` is emptied before.
    answerOfSender = () => Response.json({ success: sent.length === 2 })
    expect(await request(ana, 'email', ana.email)).toEqual({ success: true })
    expect(sent.map(({ url }) => url.split('/').at(-1))).toEqual(['send-verification-code', 'send-email'])

    answerOfSender = () => new Response('Bad gateway', { status: 502 })
    expect((await request(ana, 'email', ana.email)).error).toBe('Failed to send verification email.')
  })

  test('clients neither read nor make codes', async () => {
    const ana = await backend.member('Ana Silva')
    await request(ana, 'phone', freshNumber())
    const args = { member: ana.id, verification_type: 'phone', destination: freshNumber() }
    const refused = await Promise.all([
      ana.client.from('verification_codes').select(),
      ana.client.rpc('make_verification_code', args),
      ana.client.rpc('get_verification_service', { service: 'sms' }),
    ])
    expect(refused.map(({ error }) => error?.code)).toEqual(['42501', '42501', '42501'])
    const { rows } = await backend.pool.query('select code from verification_codes where user_id = $1', [
      ana.id,
    ])
    expect(rows[0].code).not.toContain(sent[0]?.body.code)
  })
})

test('credentials of a service are written by super admins and never read back', async () => {
  const [root, admin] = [await backend.member('Root'), await backend.member('Ada')]
  await backend.pool.query(
    `update users set role = case id when $1 then 'super_admin' else 'admin' end where id in ($1, $2)`,
    [root.id, admin.id],
  )
  const save = (who: Member, config: object) =>
    who.client
      .from('verification_service_configs')
      .upsert(
        { service_type: 'sms', provider: 'twilio', enabled: true, config },
        { onConflict: 'service_type' },
      )
      .select('config, credential_stored')
  expect((await save(admin, {})).error?.code).toBe('42501')
  expect((await admin.client.from('verification_service_configs').select()).data).toEqual([])

  // The token is taken out of config and leaves only the flag; other settings stay readable.
  expect((await save(root, { account_sid: 'AC1', auth_token: 'secret', region: 'ie1' })).data).toEqual([
    { config: { account_sid: 'AC1', region: 'ie1' }, credential_stored: true },
  ])
  // What a later save leaves out or empty stays.
  expect((await save(root, { phone_number: '+1', auth_token: '' })).data?.[0]?.config).toEqual({
    account_sid: 'AC1',
    region: 'ie1',
    phone_number: '+1',
  })
  // The service key gets the whole config, and the token is still the first one although the
  // second save sent it empty.
  const { data } = await backend.service().rpc('get_verification_service', { service: 'sms' })
  expect(data.config).toMatchObject({ auth_token: 'secret', phone_number: '+1' })
})

describe('identity', () => {
  // Returns the query unsent; it runs when awaited, so callers can still add throwOnError.
  const submit = (who: Member, document_url = `id_${who.id}_1.jpg`) =>
    who.client
      .from('verification_documents')
      .insert({ user_id: who.id, document_type: 'government_id', document_url, status: 'pending' })
      .select()
      .single()

  test('goes through rejection and resubmission to approval, by admins only', async () => {
    const [ana, moderator, admin] = [
      await backend.member('Ana Silva'),
      await backend.member('Mo'),
      await backend.member('Ada'),
    ]
    await backend.pool.query(
      `update users set role = case id when $1 then 'moderator' else 'admin' end where id in ($1, $2)`,
      [moderator.id, admin.id],
    )
    const { data } = await submit(ana)
    const document = data?.id
    // 23505 is PostgreSQL's unique violation: a second row is refused, so a new image has to come
    // as an update of the first.
    expect((await submit(ana)).error?.code).toBe('23505')

    const change = (values: object) =>
      ana.client.from('verification_documents').update(values).eq('id', document).select()
    const resubmission = {
      document_url: `id_${ana.id}_2.jpg`,
      status: 'pending',
      rejection_reason: null,
      reviewed_at: null,
      reviewed_by: null,
    }
    // While the document is pending the update finds no row to change, which gives an empty list
    // and not an error.
    expect((await change(resubmission)).data).toEqual([])
    for (const who of [ana, moderator]) {
      expect((await who.client.rpc('approve_identity_document', { document })).error?.code).toBe('42501')
    }
    expect((await moderator.client.from('verification_documents').select()).data).toEqual([])

    await admin.client.rpc('reject_identity_document', { document, reason: ' Blurred ' })
    expect((await ana.client.from('verification_documents').select().single()).data).toMatchObject({
      status: 'rejected',
      rejection_reason: 'Blurred',
      reviewed_by: admin.id,
    })
    // After the rejection the row can be changed, but only back to pending and only with an image
    // under the own id.
    expect((await change({ ...resubmission, status: 'approved' })).error?.code).toBe('42501')
    expect((await change({ ...resubmission, document_url: 'https://example.com/id.jpg' })).error?.code).toBe(
      '42501',
    )
    expect((await change(resubmission)).data).toMatchObject([{ submitted_at: data?.submitted_at }])

    // Of somebody whose list still shows the first image.
    const stale = { document, seen: data?.document_url }
    // `seen` names the image that the admin judged. Ana has replaced _1 by _2 since, so approving
    // with the old name must fail.
    expect((await admin.client.rpc('approve_identity_document', stale)).error).toBeTruthy()
    const seen = resubmission.document_url
    expect((await admin.client.rpc('approve_identity_document', { document, seen })).error).toBeNull()
    expect((await admin.client.rpc('approve_identity_document', { document })).error).toBeTruthy()
    expect(await account(ana)).toMatchObject({ id_verified: true })
    const { data: notices } = await ana.client.from('notifications').select('title').order('created_at')
    expect(notices?.map(({ title }) => title)).toEqual([
      'ID Verification Rejected',
      'ID Verification Approved',
    ])

    // Being an admin isn't enough for the own document; somebody else has to decide.
    const own = (await submit(admin)).data?.id
    expect((await admin.client.rpc('approve_identity_document', { document: own })).error).toBeTruthy()
  })

  test('images are added under the own name and seen by their owner and admins', async () => {
    const [ana, ben, admin] = [
      await backend.member('Ana'),
      await backend.member('Ben'),
      await backend.member('Ada'),
    ]
    await backend.pool.query(`update users set role = 'admin' where id = $1`, [admin.id])
    const image = new Blob(['picture'], { type: 'image/jpeg' })
    const name = `id_${ana.id}_1.jpg`
    const files = (who: Member) => who.client.storage.from('id-documents')
    expect((await files(ben).upload(name, image)).error).toBeTruthy()
    expect((await files(ana).upload(name, image)).error).toBeNull()
    // An existing image can't be overwritten, so what an admin saw stays what was handed in.
    expect((await files(ana).upload(name, image, { upsert: true })).error).toBeTruthy()
    expect((await files(ben).createSignedUrl(name, 3600)).error).toBeTruthy()
    // Being an admin isn't enough either: the image opens to admins once a document row names it,
    // which the submit below does.
    expect((await files(admin).createSignedUrl(name, 3600)).error).toBeTruthy()
    await submit(ana, name).throwOnError()
    for (const who of [ana, admin]) {
      const { data } = await files(who).createSignedUrl(name, 3600)
      expect((await fetch(data?.signedUrl ?? '')).status).toBe(200)
    }
    expect((await submit(ana, `id_${ben.id}_1.jpg`)).error?.code).toBe('42501')
  })

  test('only the image that was handed in is kept, until a month after the decision', async () => {
    const [ana, admin] = [await backend.member('Ana'), await backend.staff('admin')]
    const names = [1, 2, 3].map(i => `id_${ana.id}_${i}.jpg`)
    const [replaced, forgotten, handedIn] = names as [string, string, string]
    const files = (who: Member) => who.client.storage.from('id-documents')
    for (const name of names) await files(ana).upload(name, new Blob(['picture'], { type: 'image/jpeg' }))
    const { data } = await submit(ana, handedIn)
    for (const name of [replaced, forgotten]) {
      expect((await files(admin).createSignedUrl(name, 9)).error).toBeTruthy()
    }
    // The storage answers with what it removed: the replaced image goes, the one handed in is left
    // without an error.
    expect((await files(ana).remove([replaced, handedIn])).data).toMatchObject([{ name: replaced }])

    // Runs both cleanups and lists Ana's names in discarded_files. Names stay in that table, so
    // later results include the earlier ones.
    const discarded = async () => {
      await backend.pool.query('select private.forget_identity_images(), private.discard_unused_proofs()')
      const { rows } = await backend.pool.query(
        'select name from private.discarded_files where name like $1',
        [`id_${ana.id}%`],
      )
      return rows.map(row => row.name)
    }
    expect(await discarded()).toEqual([])
    // A fresh upload without a row is left alone, as its owner may still hand it in; after two
    // days it's given up.
    await backend.pool.query(`update storage.objects set created_at = now() - interval '2 days'`)
    expect(await discarded()).toEqual([forgotten])

    await admin.client.rpc('approve_identity_document', { document: data?.id }).throwOnError()
    expect(await discarded()).toEqual([forgotten])
    // 31 days after the decision the image goes too; the row stays approved with its address
    // emptied.
    await backend.pool.query(`update verification_documents set reviewed_at = now() - interval '31 days'`)
    expect((await discarded()).sort()).toEqual([forgotten, handedIn])
    expect((await ana.client.from('verification_documents').select().single()).data).toMatchObject({
      status: 'approved',
      document_url: '',
    })
  })
})

test('of uploaded proofs and faces, those that a row names stay', async () => {
  // The first part is the bucket and the rest is the name in it, so some paths repeat a word. No
  // row below names the last two; they stay because the cleanup doesn't take files of their kind.
  const used = [
    'payment-proofs/used.jpg',
    'professional-credentials/professional-credentials/a/application.pdf',
    'professional-credentials/professional-credentials/a/profile.pdf',
    'avatars/partner-photos/used.jpg',
    'media/couple_selfie_1_2.jpg',
    'media/post.jpg',
    'avatars/profile-pictures/a-1.jpg',
  ]
  const unused = [
    'payment-proofs/unused.jpg',
    'professional-credentials/professional-credentials/a/unused.pdf',
    'avatars/partner-photos/unused.jpg',
    'media/couple_selfie_1_1.jpg',
  ]
  // One connection for everything: the transaction and its local setting belong to a connection,
  // and the pool might give each query another.
  const client = await backend.pool.connect()
  const sql = client.query.bind(client)
  await sql('begin')
  // Only the rows matter here, not who they belong to.
  await sql('set local session_replication_role = replica')
  await sql(
    `insert into storage.objects (bucket_id, name, created_at)
     select split_part(file, '/', 1), substring(file from '/(.*)$'), now() - interval '8 days' from unnest($1::text[]) file`,
    [[...used, ...unused]],
  )
  // SQL text, not a value: put into the statements, it makes a new id at each place.
  const id = 'gen_random_uuid()'
  const document = (name: string) => JSON.stringify([{ url: `professional-credentials/a/${name}.pdf` }])
  // Some columns hold a whole address and others a name within the bucket. Both forms have to be
  // matched with the stored files, whatever the host.
  const address = 'https://old.example/storage/v1/object/public'
  await sql(
    `insert into payment_submissions (user_id, amount, payment_proof_url) values (${id}, 1, 'used.jpg')`,
  )
  await sql(
    `insert into professional_applications (user_id, role_id, application_data)
     values (${id}, ${id}, jsonb_build_object('credentialDocuments', $1::jsonb)), (${id}, ${id}, '{}')`,
    [document('application')],
  )
  await sql(
    `insert into professional_profiles (user_id, role_id, full_name, credential_documents) values (${id}, ${id}, 'A', $1)`,
    [document('profile')],
  )
  await sql(
    `insert into relationships (user_id, type, partner_face_photo) values (${id}, 'married', '${address}/avatars/partner-photos/used.jpg')`,
  )
  await sql(
    `insert into couple_certificates (relationship_id, certificate_url, verification_selfie_url)
     values (${id}, '', '${address}/media/couple_selfie_1_2.jpg')`,
  )
  await sql('select private.discard_unused_proofs()')
  const { rows } = await sql(`select bucket_id || '/' || name as file from private.discarded_files`)
  await sql('rollback')
  client.release()
  const discarded = rows.map(({ file }) => file)
  // Other tests may have left files to discard, so the list may hold more than these. What matters
  // besides is that no used file is in it.
  expect(discarded).toEqual(expect.arrayContaining(unused))
  expect(discarded.filter(file => used.includes(file))).toEqual([])
})
