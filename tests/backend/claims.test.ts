/*
 * Registers partners in the relationship registry, by phone number or by account id, and checks
 * who is asked, who may answer and what each side learns. Most steps go through a member's own
 * client, so the backend's rules apply to them; proven numbers and bans are set in SQL through
 * backend.pool. A registration leads to a pending request, which the other member reads and then
 * accepts or rejects by its id. All tests share one backend and its rows stay, so each creates its
 * own people, with numbers drawn from one counter.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

/** What somebody who means harm tries with the registry, directly at the backend. */

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * Read and then raised at each use, so the first number is +12125550100 and the next +12125550101.
 * Tests also draw from it for numbers without an account; a number used twice would tie people of
 * different tests together.
 */
let lastNumber = 2_125_550_100

/**
 * With isProven false the member has a number on record without having proven it, which is the
 * state of somebody who merely typed it.
 */
async function person(name: string, isProven = true) {
  const member = await backend.member(name)
  const phone = `+1${lastNumber++}`
  const row = [member.id, phone, isProven]
  await backend.pool.query('update users set phone_number = $2, phone_verified = $3 where id = $1', row)
  return { ...member, phone }
}

/**
 * The entries come last and so override the defaults. Errors are returned rather than thrown,
 * because many tests look at the code of a refusal.
 */
const register = (who: Member, entries: object) =>
  who.client.rpc('register_relationship', {
    name: 'Anybody',
    phone: '',
    relationship_type: 'dating',
    ...entries,
  })

/**
 * Reads as the member, so it shows what that person is allowed to see and not simply what is
 * stored.
 */
const requestsTo = async (who: Member) =>
  (
    await who.client
      .from('relationship_requests')
      .select('id, relationship_type, from_user_id')
      .match({ to_user_id: who.id, status: 'pending' })
      .throwOnError()
  ).data as { id: string; relationship_type: string; from_user_id: string }[]

/**
 * Takes the first pending request. If there is none the id is undefined, which JSON leaves out, so
 * the call carries no request.
 */
const accept = async (who: Member) =>
  who.client.rpc('accept_relationship_request', { request: (await requestsTo(who))[0]?.id })

const ban = (who: Member) => backend.pool.query('update users set banned_at = now() where id = $1', [who.id])
const block = (who: Member, whom: Member) =>
  who.client.from('blocked_users').insert({ blocker_id: who.id, blocked_id: whom.id }).throwOnError()

test('a stranger who knows a number takes nobody’s place', async () => {
  const [ana, ben, thief] = [await person('Ana'), await person('Ben'), await person('Thief', false)]
  const absent = `+1${lastNumber++}`
  // Registered before the thief enters this number and again inside the loop, so both a waiting
  // registration and a new one are tried.
  await register(ana, { phone: absent })
  for (const phone of [absent, ben.phone]) {
    await thief.client.from('users').update({ phone_number: phone }).eq('id', thief.id).throwOnError()
    // This call hands waiting registrations to whoever has proven the number. It has to succeed
    // here and still bring the thief nothing.
    await thief.client.rpc('link_relationships_by_phone').throwOnError()
    await register(ana, { phone })
    expect(await requestsTo(thief)).toEqual([])
  }
  // Ben, who has proven his number, is asked once although the thief carries the same number.
  expect(await requestsTo(ben)).toHaveLength(1)
})

test('of two who prove a number in the same moment, one owns it', async () => {
  const both = [await person('Ana', false), await person('Ben', false)]
  const phone = `+1${lastNumber++}`
  const prove = 'update users set phone_number = $2, phone_verified = true where id = $1'
  // Two queries on the pool can run on separate connections and overlap. Promise.all rejects if
  // either one fails, so the loser must end without an error and simply not hold the number as
  // proven.
  await Promise.all(both.map(({ id }) => backend.pool.query(prove, [id, phone])))
  const owners = await backend.pool.query('select from users where phone_number = $1 and phone_verified', [
    phone,
  ])
  expect(owners.rowCount).toBe(1)
})

test('a number that staff marked as proven is a badge: it takes nobody’s place either', async () => {
  const [ana, ben] = [await person('Ana'), await person('Ben')]
  await register(ana, { phone: ben.phone })
  const thief = await backend.staff('admin', 'Thief')
  const own = thief.client.from('users')
  // Done through the thief's own client, as staff may edit these columns. The stored values then
  // look like proof, and the steps below show that neither linking, search nor a new registration
  // goes by them.
  await own.update({ phone_number: ben.phone }).eq('id', thief.id).throwOnError()
  await own.update({ phone_verified: true }).eq('id', thief.id).throwOnError()
  await thief.client.rpc('link_relationships_by_phone').throwOnError()
  expect(await requestsTo(thief)).toEqual([])
  expect(await requestsTo(ben)).toHaveLength(1)
  const { data: found } = await ana.client.rpc('search_users', { search_query: ben.phone }).throwOnError()
  // toMatchObject also compares the length of a list, so the search must return Ben alone and not
  // the thief beside him.
  expect(found).toMatchObject([{ id: ben.id, phone_verified: true }])
  expect((await register(ana, { phone: ben.phone })).data).toMatchObject({ partner_user_id: ben.id })

  // The code does for them what it does for everybody.
  await backend.pool.query('update users set phone_verified = true where id = $1', [thief.id])
  // The flag was now set outside the thief's session, and the same call has the opposite result:
  // Ana's request leaves Ben and goes to the thief.
  await thief.client.rpc('link_relationships_by_phone').throwOnError()
  expect([await requestsTo(thief), await requestsTo(ben)]).toMatchObject([[{ from_user_id: ana.id }], []])
})

test('a request that was not answered goes to whoever proves the number next', async () => {
  const [ana, former, owner] = [await person('Ana'), await person('Former'), await person('Owner')]
  const { data } = await register(ana, { phone: former.phone })
  // The id is kept from before the number changes hands, to try it again as the former holder once
  // the request has moved on.
  const [old] = await requestsTo(former)
  // Owner was created as proven, so giving them the number is enough for the call below to link
  // the request to them.
  await backend.pool.query('update users set phone_number = $2 where id = $1', [owner.id, former.phone])
  await owner.client.rpc('link_relationships_by_phone').throwOnError()
  expect((await former.client.rpc('accept_relationship_request', { request: old?.id })).error).toBeTruthy()
  expect((await accept(owner)).error).toBeNull()
  // Looks up the id from the first registration: the same row now points to owner, so it was
  // redirected and not registered anew.
  const { data: row } = await ana.client
    .from('relationships')
    .select('partner_user_id')
    .eq('id', data.id)
    .single()
  expect(row).toEqual({ partner_user_id: owner.id })
})

test('a request can’t turn into another one after it was read', async () => {
  const [ana, ben] = [await person('Ana'), await person('Ben')]
  await register(ana, { phone: ben.phone })
  // Holds the request as Ben read it. Registering with another type closes it and opens a new one,
  // so accepting the old id cannot agree to a marriage he never saw.
  const [read] = await requestsTo(ben)
  await register(ana, { phone: ben.phone, relationship_type: 'married' })
  expect((await ben.client.rpc('accept_relationship_request', { request: read?.id })).error?.message).toBe(
    'This request is no longer open.',
  )
  expect(await requestsTo(ben)).toMatchObject([{ relationship_type: 'married' }])

  const types = ['dating', 'married']
  const results = []
  // The type alternates so that each round changes the registration. Together with the two above,
  // ten registrations go through and the eleventh, at i = 8, is refused.
  for (let i = 0; i < 9; i++) {
    results.push(await register(ana, { phone: ben.phone, relationship_type: types[i % 2] }))
  }
  expect(results.map(({ error }) => Boolean(error))).toEqual([...Array(8).fill(false), true])
})

test('nobody registers or accepts while banned or blocked, but everybody can decline', async () => {
  const [ana, ben, cleo] = [await person('Ana'), await person('Ben'), await person('Cleo')]
  await register(ana, { partner: ben.id })
  await register(cleo, { partner: ben.id })
  // Both ids are read before the block and the ban, because they are used after them.
  const [first, second] = await requestsTo(ben)
  await block(ben, ana)
  // The calls in this list are awaited one by one and finish before Ben is banned, so these
  // refusals come from the block: registering in either direction, and accepting.
  const refused = [
    await register(ana, { partner: ben.id, relationship_type: 'married' }),
    await register(ben, { partner: ana.id }),
    await accept(ben),
  ]
  // By number it looks like any other registration that nobody answers.
  expect((await register(ana, { phone: ben.phone })).data).toMatchObject({ partner_user_id: null })
  await ban(ben)
  // Cleo has no block with Ben, so here the ban alone is the reason.
  refused.push(
    await register(ben, { partner: cleo.id }),
    await ben.client.rpc('accept_relationship_request', { request: second?.id }),
  )
  // Compares with a list of equal length, so each of the five calls must fail with 42501,
  // insufficient_privilege.
  expect(refused.map(({ error }) => error?.code)).toEqual(refused.map(() => '42501'))
  // Rejecting stays open to Ben although he is banned and has blocked Ana.
  for (const request of [first?.id, second?.id]) {
    expect((await ben.client.rpc('reject_relationship_request', { request })).error).toBeNull()
  }
  // Registers first and is banned afterwards, since a banned member could not register. The
  // waiting request then counts as closed for Ana.
  const banned = await person('Banned')
  await register(banned, { partner: ana.id })
  await ban(banned)
  expect((await accept(ana)).error?.message).toBe('This request is no longer open.')
  const nobody = await backend.member('Nobody', { confirmed: false })
  expect((await register(nobody, { partner: cleo.id })).error?.code).toBe('42501')
})

test('a typed name reaches neither the partner nor anybody who is told', async () => {
  const [ana, ben, love] = [await person('Ana'), await person('Ben'), await person('Love')]
  // Ben and Love have to be a couple first, so that Ana's later registration of Ben has a partner
  // to alert.
  await register(ben, { phone: love.phone })
  await accept(love)
  const name = 'You won! Call 555'
  await register(ana, { phone: ben.phone, name })
  const { data: seen } = await ben.client.rpc('get_member_relationship', { member: ana.id }).throwOnError()
  expect(seen).toMatchObject([{ status: 'pending', partner_name: 'Ben' }])
  const claim = { partner_city: name, partner_name: name }
  // Writes the text straight into Ana's own row, past the registration procedure. Ben still reads
  // his real name there, and null for the city.
  await ana.client.from('relationships').update(claim).eq('user_id', ana.id).throwOnError()
  const own = () => ben.client.from('own_relationships').select().eq('user_id', ana.id).throwOnError()
  expect((await own()).data).toMatchObject([{ partner_name: 'Ben', partner_city: null }])
  await register(ana, { partner: ben.id, name, relationship_type: 'engaged' })
  await accept(ben)
  // Nobody with an account stands behind this number, so there is no profile name to use. The
  // moderator is therefore told 'Unknown' and not what Ana typed.
  const absent = await register(ana, { phone: `+1${lastNumber++}`, name })
  const moderator = await backend.staff('moderator')
  await love.client.rpc('report_false_relationship', { relationship: absent.data.id }).throwOnError()
  const told = [(await moderator.client.from('notifications').select().throwOnError()).data]
  expect(told[0]).toMatchObject([{ message: 'Love reported relationship with Unknown as false' }])
  await ana.client.rpc('request_relationship_end', { relationship: absent.data.id }).throwOnError()
  for (const who of [ana, ben, love]) {
    for (const table of ['notifications', 'cheating_alerts', 'relationships']) {
      told.push((await who.client.from(table).select().throwOnError()).data)
    }
  }
  // Shows that the alert was really collected; without it the check for the typed text could pass
  // on empty lists.
  expect(JSON.stringify(told)).toContain('Ben was registered in a new relationship by Ana')
  // Only registrations that are over still have what their author typed.
  const current = told.flat().filter(row => row?.status !== 'ended')
  expect(JSON.stringify(current)).not.toContain('You won')
})

test('a partner without an account isn’t listed as the service', async () => {
  const ana = await person('Ana')
  const phone = `+1${lastNumber++}`
  // 22023 is Postgres's invalid_parameter_value. The same number is accepted with an ordinary name
  // right after, so the name is what was refused.
  expect((await register(ana, { phone, name: 'Tethervow Support' })).error?.code).toBe('22023')
  await register(ana, { phone, name: 'Ben' })
  // Changes the row directly, so the rule on names has to hold for updates too and not just inside
  // the registration procedure. The request is sent when it is awaited below.
  const rename = ana.client
    .from('relationships')
    .update({ partner_name: 'www.win.click' })
    .eq('user_id', ana.id)
  expect((await rename).error?.code).toBe('22023')
})

test('whoever registers somebody again and again alarms their partner once', async () => {
  const [ana, ben, love] = [await person('Ana'), await person('Ben'), await person('Love')]
  await register(ben, { phone: love.phone })
  await accept(love)
  // Each round withdraws the registration again, so the second is a new one and not a repeat of
  // one still open. Love must nevertheless find a single alert.
  for (let i = 0; i < 2; i++) {
    const { data } = await register(ana, { partner: ben.id })
    await ana.client.rpc('request_relationship_end', { relationship: data.id }).throwOnError()
  }
  const { data: alerts } = await love.client.from('cheating_alerts').select('description').throwOnError()
  expect(alerts).toHaveLength(1)
})

test('a chosen member’s number can’t be learned from their registration or an error', async () => {
  const [ana, shy] = [await person('Ana'), await person('Shy')]
  const wrong = await register(ana, { partner: shy.id, phone: '+12125559999' })
  expect(wrong.data.id).toBeNull()
  // The whole answer is searched, data and error alike, so the real number may not appear in a
  // message either.
  expect(JSON.stringify(wrong)).not.toContain(shy.phone)
  await backend.pool.query(
    `update user_settings set privacy_settings = '{"allowSearchByPhone": false}' where user_id = $1`,
    [shy.id],
  )
  // First a wrong number, then the right one, for a member who can't be searched by phone. Both
  // answers give null for the number, so that field doesn't tell which guess was correct.
  const tried = [await register(ana, { partner: shy.id, phone: '+12125559999' })]
  tried.push(await register(ana, { partner: shy.id, phone: shy.phone }))
  expect(tried.map(({ data }) => data.partner_phone)).toEqual([null, null])
})

test('a typed number doesn’t tell whose it is, if they can’t be found by it', async () => {
  const [ana, shy] = [await person('Ana'), await person('Shy')]
  const settings = `update user_settings set privacy_settings = '{"searchVisibility": false}' where user_id = any ($1)`
  // The outer array is the list of parameters, the inner one the single array that any ($1)
  // expects.
  await backend.pool.query(settings, [[ana.id, shy.id]])
  // Ana names the same person by number and by account, and Shy registers her by number. Ana's two
  // rows have to stay apart, because joining them would tell her whose number it is.
  await register(ana, { phone: shy.phone })
  await register(ana, { partner: shy.id })
  await register(shy, { phone: ana.phone })
  const known = []
  for (const table of ['relationships', 'relationship_requests', 'notifications']) {
    known.push((await ana.client.from(table).select().throwOnError()).data)
  }
  const rows = known[0]?.map(({ partner_user_id, partner_phone }) => [partner_user_id, partner_phone])
  // The rows come back in no fixed order, so both sides are sorted before they are compared.
  expect(rows?.sort()).toEqual(
    [
      [null, shy.phone],
      [shy.id, null],
    ].sort(),
  )
  // The first list is left out because Ana's own registration rightly holds the number she typed.
  expect(JSON.stringify(known.slice(1))).not.toContain(shy.phone)

  // Each is asked, and once one accepts they are one couple with nothing left open.
  await shy.client.rpc('link_relationships_by_phone').throwOnError()
  // Ana registered Shy twice, but Shy is asked once.
  expect(await requestsTo(shy)).toHaveLength(1)
  expect((await accept(shy)).error).toBeNull()
  const current = await backend.pool.query(
    `select user_id, partner_user_id, status from relationships where user_id = any ($1) and status <> 'ended'`,
    [[ana.id, shy.id]],
  )
  // arrayContaining allows further rows, so the length is checked as well: one verified row for
  // each of the two and nothing else that is still current.
  expect(current.rows).toHaveLength(2)
  expect(current.rows).toEqual(
    expect.arrayContaining([
      { user_id: ana.id, partner_user_id: shy.id, status: 'verified' },
      { user_id: shy.id, partner_user_id: ana.id, status: 'verified' },
    ]),
  )
  expect([await requestsTo(ana), await requestsTo(shy)]).toEqual([[], []])
})

describe('the photo of a partner', () => {
  const upload = async (who: Member, name: string) => {
    // The name serves as the content, as these tests need a file that exists and not a real
    // picture.
    const photo = new Blob([name], { type: 'image/jpeg' })
    const { error } = await who.client.storage.from('avatars').upload(name, photo)
    if (error) throw error
    return who.client.storage.from('avatars').getPublicUrl(name).data.publicUrl
  }
  // Looks at the backend's record of discarded files, not at the storage itself.
  const discarded = async (name: string) =>
    (await backend.pool.query('select from private.discarded_files where name = $1', [name])).rowCount === 1

  // Each case pairs a word for the title with the action that ends the registration. All actions
  // get Ana, Ben and the relationship's id, and ignore what they don't need.
  test.each([
    [
      'declined',
      async (_: Member, ben: Member) =>
        ben.client.rpc('reject_relationship_request', { request: (await requestsTo(ben))[0]?.id }),
    ],
    [
      'withdrawn',
      (ana: Member, _: Member, relationship: string) =>
        ana.client.rpc('request_relationship_end', { relationship }),
    ],
    [
      'ended',
      async (ana: Member, ben: Member, relationship: string) => {
        await accept(ben)
        // On a pending registration this call is a withdrawal, as in the case above. After Ben has
        // accepted it returns a dispute instead, which he has to confirm.
        const { data } = await ana.client.rpc('request_relationship_end', { relationship })
        return ben.client.rpc('confirm_relationship_end', { dispute: data.id })
      },
    ],
    [
      'deleted',
      async (_: Member, __: Member, relationship: string) =>
        (await backend.staff('admin')).client.rpc('staff_delete_relationship', { relationship }),
    ],
  ])('goes when the registration is %s, with what was computed from it', async (how, end) => {
    const [ana, ben] = [await person('Ana'), await person('Ben')]
    // The case gives the file its name, so a photo discarded in one case can't satisfy the check
    // of another.
    const file = `partner-photos/${how}.jpg`
    const { data } = await register(ana, { partner: ben.id, face_photo: await upload(ana, file) })
    await backend.pool.query(
      `insert into face_embeddings (relationship_id, face_service_id, face_service_type) values ($1, 'x', 'local')`,
      [data.id],
    )
    expect((await end(ana, ben, data.id)).error).toBeNull()
    expect(await discarded(file)).toBe(true)
    // Counts leftovers of both kinds. The second half fits every case, whether the registration
    // was deleted or is still there with its photo cleared.
    const left = `select from face_embeddings where relationship_id = $1 union all
      select from relationships where id = $1 and partner_face_photo is not null`
    expect((await backend.pool.query(left, [data.id])).rowCount).toBe(0)
  })

  test('stays when it is registered again, and nobody removes a file of somebody else', async () => {
    const [ana, ben] = [await person('Ana'), await person('Ben')]
    const own = await upload(ana, 'partner-photos/own.jpg')
    await register(ana, { partner: ben.id, face_photo: own })
    // The new registration replaces the first but uses the same file, so ending the old one must
    // not discard it.
    await register(ana, { partner: ben.id, face_photo: own, relationship_type: 'married' })
    expect(await discarded('partner-photos/own.jpg')).toBe(false)

    const bens = await upload(ben, 'partner-photos/bens.jpg')
    // Ana points to a file that Ben uploaded. Her own photo is no longer used from here on, which
    // is why it is discarded in the end, while Ben's has to survive her withdrawal.
    await register(ana, { partner: ben.id, face_photo: bens, relationship_type: 'married' })
    // single() fails unless exactly one row matches, so this also requires that the replaced
    // registrations are no longer pending.
    const { data } = await ana.client.from('relationships').select('id').eq('status', 'pending').single()
    await ana.client.rpc('request_relationship_end', { relationship: data?.id }).throwOnError()
    expect(await discarded('partner-photos/bens.jpg')).toBe(false)
    expect(await discarded('partner-photos/own.jpg')).toBe(true)
  })
})
