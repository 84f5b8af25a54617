/*
 * Checks the database procedures behind the relationship registry: registering, accepting,
 * declining, ending, reporting and what staff may do, including calls that race. Members act
 * through their own clients, so permissions apply to them, while the pool prepares data and reads
 * rows directly. The usual path is register, which leaves a pending row and a request, then
 * accept, which gives both partners a verified row, then a request to end, called a dispute, that
 * is answered, withdrawn or falls due. The tests share one backend but create their own people
 * with fresh phone numbers, so they do not depend on each other's rows.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * Holds the next number to give out. The first person gets +12125550100 and the counter moves to
 * 2125550101, so neither people nor absent partners share a number unless a test wants them to.
 */
let lastNumber = 2_125_550_100

/** A member with a proven phone number of their own. */
async function person(name: string, role = 'user') {
  const member = await backend.member(name)
  const phone = `+1${lastNumber++}`
  await backend.pool.query(
    'update users set phone_number = $2, phone_verified = true, role = $3 where id = $1',
    [member.id, phone, role],
  )
  return { ...member, phone }
}
type Person = Awaited<ReturnType<typeof person>>

/**
 * The partner needs only a name and a phone, so somebody without an account can be registered too.
 * The answer's data is the registrant's relationship row.
 */
const register = (who: Member, partner: { name: string; phone: string }, type = 'serious') =>
  who.client.rpc('register_relationship', {
    name: partner.name,
    phone: partner.phone,
    relationship_type: type,
  })

/**
 * Undefined when nothing is pending, which tests use as proof that no request is open.
 */
async function requestTo(member: Member) {
  const { data } = await member.client
    .from('relationship_requests')
    .select()
    .eq('to_user_id', member.id)
    .eq('status', 'pending')
  return data?.[0]
}

/**
 * Looks the request up first, so it needs one to be pending; without one, reading its id throws
 * before the procedure is called.
 */
const accept = async (member: Member) =>
  member.client.rpc('accept_relationship_request', { request: (await requestTo(member)).id })

/**
 * Starts most tests from a verified pair. The returned id is that of Ana's row; Ben's row, made
 * when he accepts, has another id. The notices so far are one 'relationship_request' for Ben and
 * one 'relationship_verified' for Ana.
 */
async function couple() {
  const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
  const { data } = await register(ana, ben)
  await accept(ben)
  return { ana, ben, relationship: data.id as string }
}

/**
 * Reads through the pool, so it also shows rows that the members themselves could not select. The
 * start date becomes a yes or no, because its value differs from run to run.
 */
async function rowsOf(...members: Member[]) {
  const { rows } = await backend.pool.query(
    `select user_id, partner_user_id, partner_name, type, status, partner_face_photo, start_date is not null as started
     from relationships where user_id = any ($1) order by created_at, status`,
    [members.map(member => member.id)],
  )
  return rows
}

/**
 * Types only, oldest first, so at(-1) and slice(-2) in the tests give the latest ones.
 */
async function noticesTo(member: Member) {
  const { data } = await member.client.from('notifications').select().order('created_at')
  return data?.map(notice => notice.type) ?? []
}

/**
 * Works with the row of either partner. The data is the dispute, whose id the answering procedures
 * take.
 */
const endRequest = (who: Member, relationship: string) =>
  who.client.rpc('request_relationship_end', { relationship })

describe('registering', () => {
  test('the partner is asked, accepts, and both own a verified row', async () => {
    const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
    const { data: registered } = await ana.client.rpc('register_relationship', {
      name: 'Ben',
      phone: ben.phone.slice(2),
      relationship_type: 'engaged',
      face_photo: 'https://example.com/storage/v1/object/public/media/ben.jpg',
    })
    expect(registered).toMatchObject({ status: 'pending', partner_phone: ben.phone, partner_user_id: ben.id })
    expect(await requestTo(ben)).toMatchObject({ from_user_name: 'Ana Silva', relationship_type: 'engaged' })
    const { data: notices } = await ben.client.from('notifications').select('message')
    expect(notices).toEqual([{ message: 'Ana Silva sent you an engaged relationship request' }])

    expect((await accept(ben)).error).toBeNull()
    const verified = { type: 'engaged', status: 'verified', started: true }
    // Ana typed 'Ben', but after he accepts her row carries the name of his account.
    expect(await rowsOf(ana, ben)).toEqual([
      {
        ...verified,
        user_id: ana.id,
        partner_user_id: ben.id,
        partner_name: 'Ben Okafor',
        partner_face_photo: 'https://example.com/storage/v1/object/public/media/ben.jpg',
      },
      // Ben's photo says nothing about Ana.
      {
        ...verified,
        user_id: ben.id,
        partner_user_id: ana.id,
        partner_name: 'Ana Silva',
        partner_face_photo: null,
      },
    ])
    expect(await noticesTo(ana)).toEqual(['relationship_verified'])
    expect(await noticesTo(ben)).toEqual(['relationship_request'])
  })

  test('a number or name that does not fit is refused, and accuses nobody', async () => {
    const { ana, ben } = await couple()
    const cleo = await person('Cleo Tan')
    const { error: invalid } = await register(ana, { name: 'X', phone: '555-0147' })
    expect(invalid?.message).toBe('Invalid phone number format. Please enter a valid phone number.')

    // Names the partner by account and gives a phone as well, so the two can contradict each
    // other.
    const choose = (phone: string) =>
      ana.client.rpc('register_relationship', {
        name: cleo.name,
        phone,
        relationship_type: 'dating',
        partner: cleo.id,
      })
    // The number is not Cleo's, so nothing is registered: the answer has no id, and it does not
    // reveal her number either.
    expect((await choose('+12125559999')).data).toMatchObject({ id: null, partner_phone: null })
    expect((await register(ana, ana)).error?.message).toContain('This is you')
    // Checked before the next call, which does register, so that it speaks for the refused ones
    // alone: Ben still has just the request that made the couple.
    expect(await noticesTo(ben)).toEqual(['relationship_request'])
    // Without a phone the account alone is enough. Her number stays out of the answer here too.
    expect((await choose('')).data).toMatchObject({ partner_user_id: cleo.id, partner_phone: null })
  })

  test('the present partners of both sides are alerted once it is stored', async () => {
    // Two couples, so that both people in the new registration have a partner to alert. Ben of the
    // first reads what Ana attempted, and Ana of the second reads that her partner was registered
    // by somebody else.
    const [one, other] = [await couple(), await couple()]
    await register(one.ana, other.ben)
    const { data: first } = await one.ben.client.from('cheating_alerts').select()
    expect(first).toMatchObject([
      {
        partner_user_id: one.ana.id,
        description:
          'Ana Silva attempted to register a new relationship while already in a verified relationship.',
      },
    ])
    const { data: second } = await other.ana.client.from('cheating_alerts').select()
    expect(second?.[0].description).toBe(
      'Ben Okafor was registered in a new relationship by Ana Silva while already in a verified relationship.',
    )
    await one.ben.client.from('cheating_alerts').update({ read: true }).eq('id', first?.[0].id)
    expect((await one.ben.client.from('cheating_alerts').select('read')).data).toEqual([{ read: true }])
  })

  test('an engaged couple that marries keeps its rows, once the partner agrees', async () => {
    const { ana, ben } = await couple()
    expect((await register(ana, ben)).error?.message).toContain('already in a verified relationship')
    // The same type again is refused, but another type for the same two people is a change to
    // their relationship. Both rows keep 'serious' until Ben accepts.
    await register(ana, ben, 'married')
    expect((await rowsOf(ana, ben)).map(row => row.type)).toEqual(['serious', 'serious'])
    await accept(ben)
    expect((await rowsOf(ana, ben)).map(row => row.type)).toEqual(['married', 'married'])
    // Ana registered while in a verified relationship, but with the same partner, so this must not
    // count as cheating.
    expect((await ben.client.from('cheating_alerts').select()).data).toEqual([])
  })

  test('declining takes the claim out of the registry, and it can be made again', async () => {
    const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
    await register(ana, ben)
    const request = (await requestTo(ben)).id
    // 42501 is PostgreSQL's code for insufficient privilege. Whoever sent a request can't decline
    // it; that is up to the one it was sent to.
    expect((await ana.client.rpc('reject_relationship_request', { request })).error?.code).toBe('42501')
    await ben.client.rpc('reject_relationship_request', { request })
    // One row, not two: before acceptance only Ana has one, and declining ends it instead of
    // deleting it.
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended'])
    // A declined request can't be accepted later. Ana has to register again, which opens a new
    // one.
    expect((await ben.client.rpc('accept_relationship_request', { request })).error).toBeTruthy()
    expect((await register(ana, ben)).data.status).toBe('pending')
    expect((await accept(ben)).error).toBeNull()
  })

  test('members write only details of their own row, and nothing behind the procedures', async () => {
    const { ana, ben, relationship } = await couple()
    const stranger = await person('Cleo Tan')
    // Refusals of two kinds: direct writes by a signed-in member that would go around the
    // procedures, and a read and a call by a visitor who is not signed in. All six must fail for
    // lack of permission and not for some other reason.
    const refusals = await Promise.all([
      ana.client.from('relationships').insert({ user_id: ana.id, type: 'dating' }),
      ana.client.from('relationships').update({ status: 'ended' }).eq('id', relationship),
      ana.client.from('relationships').update({ partner_name: 'Somebody famous' }).eq('id', relationship),
      ana.client.from('relationship_requests').insert({ from_user_id: ana.id, to_user_id: stranger.id }),
      backend.visitor().from('relationships').select(),
      backend.visitor().rpc('link_relationships_by_phone'),
    ])
    expect(refusals.map(({ error }) => error?.code)).toEqual(refusals.map(() => '42501'))

    // The select returns the rows that were changed. The id is that of Ana's row, so she changes
    // one, while Ben changes none and gets no error, as the row is simply not among those he may
    // update.
    const city = (who: Member) =>
      who.client.from('relationships').update({ partner_city: 'Porto' }).eq('id', relationship).select()
    expect((await city(ana)).data).toHaveLength(1)
    expect((await city(ben)).data).toEqual([])
    expect((await stranger.client.from('relationships').select()).data).toEqual([])
  })
})

describe('at the same moment', () => {
  // Starts all calls before waiting for any, so that they overlap in the database.
  const times = <Result>(count: number, action: () => PromiseLike<Result>) =>
    Promise.all(Array.from({ length: count }, action))

  test('two people register each other and accept: one couple, nothing left open', async () => {
    const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
    const registered = await Promise.all([
      ...(await times(5, () => register(ana, ben))),
      ...(await times(5, () => register(ben, ana))),
    ])
    // Repeating a registration, or answering it with one's own, is no error. Ten calls succeed,
    // and one couple comes of them.
    expect(registered.filter(({ error }) => error)).toEqual([])
    // Both sides accept twice. Whichever call comes first settles it, and the others must succeed
    // without making more rows: there are two in the end, and no request is pending on either
    // side.
    const accepted = await Promise.all([accept(ana), accept(ben), accept(ana), accept(ben)])
    expect(accepted.filter(({ error }) => error)).toEqual([])
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['verified', 'verified'])
    expect([await requestTo(ana), await requestTo(ben)]).toEqual([undefined, undefined])
  })

  test('a repeated call with the same id is one registration and one end request', async () => {
    const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
    // An id chosen by the caller makes it possible to repeat a call whose answer was lost: the
    // same id leads to the same registration.
    const new_id = randomUUID()
    const call = () =>
      ana.client.rpc('register_relationship', {
        name: ben.name,
        phone: ben.phone,
        relationship_type: 'serious',
        new_id,
      })
    await times(4, call)
    await accept(ben)
    // A fifth call after the acceptance returns the row as it is now, instead of complaining that
    // the two are already in a relationship.
    expect((await call()).data).toMatchObject({ id: new_id, status: 'verified' })
    expect(await noticesTo(ben)).toEqual(['relationship_request'])

    const requests = await times(4, () => endRequest(ana, new_id))
    // Four requests at once share one dispute, and the notices below show that Ben was asked once.
    expect(new Set(requests.map(({ data }) => data.id)).size).toBe(1)
    expect(await noticesTo(ben)).toEqual(['relationship_request', 'relationship_end_request'])
  })

  test('accepting against declining, confirming against withdrawing: one of them wins whole', async () => {
    // Either call may win, so the race runs eight times with new people, and the checks follow
    // whichever outcome came up.
    for (let round = 0; round < 8; round++) {
      const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
      const { data } = await register(ana, ben)
      const request = (await requestTo(ben)).id
      const answers = await Promise.all([
        ben.client.rpc('accept_relationship_request', { request }),
        ben.client.rpc('reject_relationship_request', { request }),
      ])
      // Exactly one call must fail. Two successes would mean that both answers were applied.
      expect(answers.filter(({ error }) => error)).toHaveLength(1)
      const statuses = (await rowsOf(ana, ben)).map(row => row.status)
      // The first answer is the acceptance. If it lost, Ana's single row is ended; if it won, both
      // rows are verified. A mixture such as one verified and one ended row would be a
      // half-applied answer.
      expect(statuses).toEqual(answers[0].error ? ['ended'] : ['verified', 'verified'])
      // Only a verified couple has something to end, so the second race needs the acceptance to
      // have won.
      if (answers[0].error) continue

      const dispute = (await endRequest(ana, data.id)).data.id
      const outcomes = await Promise.all([
        ben.client.rpc('confirm_relationship_end', { dispute }),
        ana.client.rpc('withdraw_relationship_end', { dispute }),
      ])
      expect(outcomes.filter(({ error }) => error)).toHaveLength(1)
      const after = (await rowsOf(ana, ben)).map(row => row.status)
      // Here the first outcome is the confirmation: if it failed, the withdrawal won and both rows
      // stay verified.
      expect(after).toEqual(outcomes[0].error ? ['verified', 'verified'] : ['ended', 'ended'])
    }
  })
})

test('a registration is taken back by who made it, until the partner accepts', async () => {
  const takeBack = (who: Member, relationship: string) =>
    who.client.rpc('withdraw_registration', { relationship })
  for (let round = 0; round < 8; round++) {
    const [ana, ben] = [await person('Ana Silva'), await person('Ben Okafor')]
    const { id } = (await register(ana, ben)).data
    const request = (await requestTo(ben)).id
    // Ben can decline the request but not take the registration back, as he did not make it.
    expect((await takeBack(ben, id)).error?.code).toBe('42501')
    const [accepted, takenBack] = await Promise.all([
      ben.client.rpc('accept_relationship_request', { request }),
      takeBack(ana, id),
    ])
    const statuses = (await rowsOf(ana, ben)).map(row => row.status)
    if (accepted.error) {
      expect(accepted.error.message).toBe('This request is no longer open.')
      expect([takenBack.error, statuses]).toEqual([null, ['ended']])
      // Taking back what is already taken back succeeds, so the call can be repeated.
      expect((await takeBack(ana, id)).error).toBeNull()
    } else {
      expect(takenBack.error?.message).toMatch('Your partner has accepted in the meantime.')
      expect(statuses).toEqual(['verified', 'verified'])
      // Losing the race must not turn the withdrawal into a request to end the relationship that
      // has just been accepted.
      expect((await ana.client.from('disputes').select()).data).toEqual([])
    }
  }
})

test('nobody registers people over and over to bother them', async () => {
  const [pest, ben] = [await person('Pest'), await person('Ben Okafor')]
  // Asking to end a registration that nobody has accepted withdraws it at once, which clears the
  // way for the next. A refused registration has no data, so there is nothing to end.
  const round = async () => {
    const { data, error } = await register(pest, ben)
    if (data) await endRequest(pest, data.id)
    return error?.message
  }
  // Ten registrations go through and the eleventh is refused. Withdrawing them does not win back
  // attempts, and Ben is left with ten notices.
  for (let i = 0; i < 10; i++) expect(await round()).toBeUndefined()
  expect(await round()).toMatch('Please try again tomorrow.')
  expect(await noticesTo(ben)).toHaveLength(10)
})

test('two registrations of one person, by turns, ask that person no more often than one', async () => {
  const [pest, victim] = [await person('Pest'), await person('Victim')]
  // The victim can't be searched for by phone, so registering by number and by account are two
  // different ways to the same person.
  const hide = { user_id: victim.id, privacy_settings: { allowSearchByPhone: false } }
  await victim.client.from('user_settings').upsert(hide).throwOnError()
  const chosen = { name: '', phone: '', relationship_type: 'dating', partner: victim.id }
  // Seven turns with two calls make fourteen attempts, of which no more than ten may reach the
  // victim. A limit kept for each way separately would let all fourteen through, seven by number
  // and seven by account.
  for (let turn = 0; turn < 7; turn++) {
    await pest.client.rpc('register_relationship', chosen)
    await register(pest, victim)
  }
  expect(await noticesTo(victim)).toHaveLength(10)
})

test('whoever asks to end a relationship and takes it back over and over still can, and alarms nobody more', async () => {
  const { ana, ben, relationship } = await couple()
  // Ben has blocked Ana, and she must still be able to ask for an end.
  await backend.pool.query('insert into blocked_users (blocker_id, blocked_id) values ($1, $2)', [
    ben.id,
    ana.id,
  ])
  for (let i = 0; i < 3; i++) {
    const { data } = await endRequest(ana, relationship)
    await ana.client.rpc('withdraw_relationship_end', { dispute: data.id }).throwOnError()
  }
  expect((await endRequest(ana, relationship)).data.status).toBe('pending')
  // Ana has now asked four times: three requests were withdrawn and the fourth is pending. Ben was
  // told of three, so the notices stop while the requests still work.
  expect((await noticesTo(ben)).filter(type => type === 'relationship_end_request')).toHaveLength(3)
  // Ana's open request does not keep Ben from making his own.
  expect((await endRequest(ben, relationship)).error).toBeNull()
})

describe('a partner who signs up later', () => {
  test('is asked once the number is proven, also where staff had confirmed the relationship', async () => {
    const [ana, cleo, admin] = [
      await person('Ana Silva'),
      await person('Cleo Tan'),
      await person('Ada', 'admin'),
    ]
    // Nobody has this number yet. Ana and Cleo both register it, and staff confirm Cleo's claim,
    // so the later account finds one pending and one verified relationship.
    const absent = { name: 'Ben', phone: `+1${lastNumber++}` }
    await register(ana, absent)
    const verified = (await register(cleo, absent)).data.id
    expect((await admin.client.rpc('staff_verify_relationship', { relationship: verified })).error).toBeNull()

    const ben = await person('Ben Okafor')
    const claim = 'update users set phone_number = $2, phone_verified = false where id = $1'
    // Gives Ben the number that was registered, but unproven. Anybody can claim a number, so
    // linking must do nothing until it is verified.
    await backend.pool.query(claim, [ben.id, absent.phone])
    await ben.client.rpc('link_relationships_by_phone')
    expect(await requestTo(ben)).toBeUndefined()

    await backend.pool.query('update users set phone_verified = true where id = $1', [ben.id])
    // Three calls at once must link once: Ana gets a single 'partner_registered'. Ben has requests
    // but no rows of his own until he accepts.
    await Promise.all([1, 2, 3].map(() => ben.client.rpc('link_relationships_by_phone')))
    expect(await rowsOf(ben)).toEqual([])
    expect(await noticesTo(ana)).toEqual(['partner_registered'])
    const { data: requests } = await ben.client.from('relationship_requests').select('id, from_user_id')
    const requestOf = (who: Member) => requests?.find(({ from_user_id }) => from_user_id === who.id)?.id

    // Cleo's relationship was already verified by staff, and still it ends when Ben declines.
    await ben.client.rpc('reject_relationship_request', { request: requestOf(cleo) }).throwOnError()
    await ben.client.rpc('accept_relationship_request', { request: requestOf(ana) }).throwOnError()
    expect(await rowsOf(cleo)).toMatchObject([{ status: 'ended' }])
    expect(await rowsOf(ana)).toMatchObject([{ status: 'verified', partner_name: 'Ben Okafor' }])
  })
})

describe('ending', () => {
  test('the other side answers; the one who asked may withdraw; staff requests either answers', async () => {
    const { ana, ben, relationship } = await couple()
    const [stranger, admin] = [await person('Cleo Tan'), await person('Ada', 'admin')]
    expect((await endRequest(stranger, relationship)).error?.code).toBe('42501')

    // Reused for three requests in turn: Ana's, which Ben declines, Ben's, which he withdraws, and
    // one by staff.
    let dispute = (await endRequest(ana, relationship)).data.id
    // Neither the one who asked nor an outsider may answer, whether to confirm or to decline. That
    // makes four refusals.
    for (const who of [ana, stranger]) {
      for (const answer of ['confirm_relationship_end', 'reject_relationship_end']) {
        expect((await who.client.rpc(answer, { dispute })).error?.code).toBe('42501')
      }
    }
    expect((await ben.client.rpc('withdraw_relationship_end', { dispute })).error?.code).toBe('42501')
    expect((await ben.client.rpc('reject_relationship_end', { dispute })).error).toBeNull()
    expect((await ben.client.rpc('confirm_relationship_end', { dispute })).error?.message).toBe(
      'This request is no longer open.',
    )

    dispute = (await endRequest(ben, relationship)).data.id
    expect((await ben.client.rpc('withdraw_relationship_end', { dispute })).error).toBeNull()

    const asStaff = (who: Person) => who.client.rpc('staff_request_relationship_end', { relationship })
    expect((await asStaff(ana)).error?.code).toBe('42501')
    dispute = (await asStaff(admin)).data.id
    // Asking again while the request is open returns the same dispute.
    expect((await asStaff(admin)).data.id).toBe(dispute)
    // Ana could not confirm her own request above, but this one comes from staff, so either
    // partner may answer it.
    expect((await ana.client.rpc('confirm_relationship_end', { dispute })).error).toBeNull()
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended', 'ended'])
    // The last two only, since the earlier requests left notices as well.
    expect((await noticesTo(ben)).slice(-2)).toEqual(['relationship_end_request', 'relationship_ended'])
  })

  test('a partner declines once; the next request of the same member ends on its date', async () => {
    const { ana, ben, relationship } = await couple()
    const answer = (who: Member, name: string, dispute: string) => who.client.rpc(name, { dispute })
    const first = (await endRequest(ana, relationship)).data
    expect(first.can_be_declined).toBe(true)
    await answer(ben, 'reject_relationship_end', first.id).throwOnError()
    // Moves the declined request five years back: however long ago it was, it still counts as the
    // one time Ben could decline.
    await backend.pool.query(`update disputes set created_at = now() - interval '5 years' where id = $1`, [
      first.id,
    ])

    // Also of the partner's row, and after taking one back.
    const { rows } = await backend.pool.query('select id from relationships where user_id = $1', [ben.id])
    // Asks through Ben's row this time, so the count has to belong to the couple and the asking
    // member, not to a row id. Withdrawing this request does not give Ben a new chance to decline
    // the third either.
    const second = (await endRequest(ana, rows[0].id)).data
    await answer(ana, 'withdraw_relationship_end', second.id).throwOnError()
    const third = (await endRequest(ana, relationship)).data
    expect([second, third].map(({ can_be_declined }) => can_be_declined)).toEqual([false, false])
    expect((await answer(ben, 'reject_relationship_end', third.id)).error?.message).toMatch(
      /^This request can't be declined. The relationship ends by itself on/,
    )
    // Ana may still decline when Ben asks for the first time.
    const his = (await endRequest(ben, relationship)).data
    await answer(ana, 'reject_relationship_end', his.id).throwOnError()

    // Ana's third request is still open, though Ben's has been declined. Making it due and running
    // the procedure by hand stands for the waiting time.
    await backend.pool.query('update disputes set auto_resolve_at = now() where id = $1', [third.id])
    await backend.pool.query('select private.resolve_due_requests()')
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended', 'ended'])
  })

  test('without a partner account its opener confirms alone; an unconfirmed one just goes', async () => {
    const [ana, admin] = [await person('Ana Silva'), await person('Ada', 'admin')]
    // A function, so that both registrations get a number of their own.
    const absent = () => ({ name: 'Somebody', phone: `+1${lastNumber++}` })
    const relationship = (await register(ana, absent())).data.id
    await admin.client.rpc('staff_verify_relationship', { relationship })
    const dispute = (await endRequest(ana, relationship)).data.id
    // Normally the one who asked may not confirm. Here the partner has no account, so there is
    // nobody else to do it.
    expect((await ana.client.rpc('confirm_relationship_end', { dispute })).error).toBeNull()

    const mistaken = (await register(ana, absent())).data.id
    // Staff have not verified this one, so there is nothing to agree on: the request is resolved
    // as 'withdrawn' at once and the row ended.
    expect((await endRequest(ana, mistaken)).data).toMatchObject({
      status: 'resolved',
      resolution: 'withdrawn',
    })
    expect((await rowsOf(ana)).map(row => row.status)).toEqual(['ended', 'ended'])
  })

  test('across a block it can’t be declined, which the partner sees, and the notice about it names nobody', async () => {
    const { ana, ben, relationship } = await couple()
    // Opened before the block, to show that blocking also changes a request that is already
    // waiting.
    const before = (await endRequest(ana, relationship)).data.id
    await ana.client.from('blocked_users').insert({ blocker_id: ana.id, blocked_id: ben.id }).throwOnError()
    const { data: seen } = await ben.client.from('disputes').select('can_be_declined').eq('id', before)
    expect(seen).toEqual([{ can_be_declined: false }])
    await ana.client.rpc('withdraw_relationship_end', { dispute: before }).throwOnError()
    const { id: dispute, can_be_declined } = (await endRequest(ana, relationship)).data
    expect(can_be_declined).toBe(false)
    const decline = await ben.client.rpc('reject_relationship_end', { dispute })
    // The message has to give a date, a word followed by a digit, as for the month and the day.
    expect(decline.error?.message).toMatch(
      /^This request can't be declined. The relationship ends by itself on \w+ \d/,
    )

    const threat = 'I know where you live'
    // Ben tries both texts he controls, his name and the reason of his request, to get words to
    // Ana, who has blocked him.
    await ben.client.from('users').update({ full_name: threat }).eq('id', ben.id).throwOnError()
    const { data: mirror } = await ben.client
      .from('relationships')
      .select('id')
      .eq('user_id', ben.id)
      .single()
    const asked = { relationship: mirror?.id, reason: threat }
    // His reason is replaced by a neutral description.
    expect((await ben.client.rpc('request_relationship_end', asked)).data).toMatchObject({
      description: 'Request to end relationship',
    })
    const { data: told } = await ana.client.from('notifications').select('message').throwOnError()
    expect(told?.at(-1)?.message).toMatch('Your partner has requested to end your relationship.')
    // Searches all of Ana's notices, not just the latest, for the text.
    expect(JSON.stringify(told)).not.toContain(threat)
  })

  test('a request that nobody answered ends the relationship after a week', async () => {
    const [due, waiting] = [await couple(), await couple()]
    await endRequest(due.ana, due.relationship)
    const { data: mirror } = await due.ben.client.from('relationships').select('id').eq('user_id', due.ben.id)
    // Both partners ask, Ben through his own row, so that two requests for the same relationship
    // fall due together.
    await endRequest(due.ben, mirror?.[0]?.id ?? '')
    await endRequest(waiting.ana, waiting.relationship)
    // Limited to the first couple's requests. The second couple's keeps its later date and must
    // survive the same run, which the last check shows.
    await backend.pool.query(`update disputes set auto_resolve_at = now() where initiated_by in ($1, $2)`, [
      due.ana.id,
      due.ben.id,
    ])
    await backend.pool.query('select private.resolve_due_requests()')
    expect((await rowsOf(due.ana, due.ben)).map(row => row.status)).toEqual(['ended', 'ended'])
    const { data } = await due.ana.client.from('disputes').select('status')
    expect(data).toEqual([{ status: 'auto_resolved' }, { status: 'auto_resolved' }])
    // Two requests lapse, but the relationship ends once, so Ana is told once.
    expect((await noticesTo(due.ana)).filter(type => type === 'relationship_ended')).toHaveLength(1)
    expect((await rowsOf(waiting.ana)).map(row => row.status)).toEqual(['verified'])
  })
})

describe('staff', () => {
  const decide = (who: Member, dispute: string, approved: boolean) =>
    who.client.rpc('decide_relationship_end', { dispute, approved })

  test('approving a request to end a relationship ends it, rejecting keeps it, and both are told', async () => {
    const { ana, ben, relationship } = await couple()
    const moderator = await person('Mo', 'moderator')
    let dispute = (await endRequest(ana, relationship)).data.id
    // Ben is a partner here, but deciding is for staff; his own answers are the confirming and
    // declining procedures.
    expect((await decide(ben, dispute, false)).error?.code).toBe('42501')
    await decide(moderator, dispute, false).throwOnError()
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['verified', 'verified'])
    for (const who of [ana, ben]) expect((await noticesTo(who)).at(-1)).toBe('relationship_end_rejected')
    expect((await decide(moderator, dispute, true)).error?.message).toBe(
      'This request has already been answered.',
    )

    // Staff hold nobody fast either.
    dispute = (await endRequest(ana, relationship)).data.id
    // A rejection by staff counts like one by the partner: Ana's second request can only be
    // approved, not turned down again.
    expect((await decide(moderator, dispute, false)).error?.message).toMatch("can't be declined")
    await decide(moderator, dispute, true).throwOnError()
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended', 'ended'])
    for (const who of [ana, ben]) expect((await noticesTo(who)).at(-1)).toBe('relationship_ended')
  })

  test('a report is filed once, decided by staff, and may end both rows', async () => {
    const { ana, ben, relationship } = await couple()
    const [reporter, moderator] = [await person('Cleo Tan'), await person('Mo', 'moderator')]
    const file = () => reporter.client.rpc('report_false_relationship', { relationship })
    const report = (await file()).data.id
    expect((await file()).error?.message).toBe('You have already reported this relationship')
    expect(await noticesTo(moderator)).toContain('false_relationship_report')

    // Upholds the report and asks for the relationship to end with it.
    const uphold = (who: Member, note: string) =>
      who.client.rpc('resolve_false_relationship_report', {
        report,
        verdict: 'resolved',
        note,
        end_relationship: true,
      })
    expect((await uphold(reporter, 'Yes')).error?.code).toBe('42501')
    // A note of nothing but spaces counts as missing.
    expect((await uphold(moderator, '  ')).error?.message).toBe('Please provide a resolution note')
    // Neither refused attempt may have ended the relationship on its way to the error.
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['verified', 'verified'])
    expect((await uphold(moderator, 'Upheld')).error).toBeNull()
    // A decided report can't be decided again.
    expect((await uphold(moderator, 'Upheld')).error).toBeTruthy()
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended', 'ended'])
    expect((await noticesTo(ana)).at(-1)).toBe('false_relationship_resolved')
    expect(await noticesTo(reporter)).toEqual(['false_relationship_resolved'])
  })

  test('what they verify before the partner accepted still waits for the partner', async () => {
    const [ana, ben, admin] = [await person('Ana'), await person('Ben'), await person('Ada', 'admin')]
    // Staff verify while Ben has an account but has not answered. It is called three times, as the
    // earlier registrations are ended in between.
    const claim = async () => {
      const relationship = (await register(ana, ben)).data.id
      await admin.client.rpc('staff_verify_relationship', { relationship }).throwOnError()
      return relationship as string
    }
    const relationship = await claim()
    // Reads what members are shown, leaving out ended rows. Both see the one row as pending and
    // without a date, although staff have verified it.
    const seen = async (who: Member) =>
      (await who.client.from('own_relationships').select('status, verified_date').neq('status', 'ended')).data
    const waiting = [{ status: 'pending', verified_date: null }]
    expect([await seen(ana), await seen(ben)]).toEqual([waiting, waiting])
    const certificate = { relationship_id: relationship, certificate_url: '/certificates/x' }
    // The same holds for what a verified couple may do: no certificate before Ben has accepted.
    expect((await ana.client.from('couple_certificates').insert(certificate)).error?.code).toBe('42501')

    // Nobody asks Ben whether to end what he never agreed to.
    expect((await endRequest(ben, relationship)).error?.message).toMatch('Decline the request instead.')
    // Ana may drop her own claim at once, without an answer from Ben.
    expect((await endRequest(ana, relationship)).data).toMatchObject({ resolution: 'withdrawn' })
    await admin.client.rpc('staff_request_relationship_end', { relationship: await claim() }).throwOnError()
    expect((await rowsOf(ana)).map(row => row.status)).toEqual(['ended', 'ended'])
    // Two claims, two requests to accept, and no word to Ben about ending either.
    expect(await noticesTo(ben)).toEqual(['relationship_request', 'relationship_request'])

    await claim()
    expect((await accept(ben)).error).toBeNull()
    // After the acceptance the verification shows. There are two rows now, Ana's and Ben's, and
    // both have a date.
    expect(await seen(ben)).toEqual(Array(2).fill({ status: 'verified', verified_date: expect.any(String) }))
  })

  test('an admin verifies what they saw, not whom the registrant names since', async () => {
    const [ana, admin] = [await person('Ana'), await person('Ada', 'admin')]
    // Keeps updated_at as the admin would have read it in the list, before Ana changes the row.
    const { id, updated_at } = (await register(ana, { name: 'Ben', phone: `+1${lastNumber++}` })).data
    // The name can still be changed on this unaccepted row, whereas the first couple test for
    // direct writes has it refused on a verified one. The change also moves updated_at on, so the
    // value kept above no longer matches.
    await ana.client.from('relationships').update({ partner_name: 'Cleo' }).eq('id', id).throwOnError()
    const verify = admin.client.rpc('staff_verify_relationship', { relationship: id, seen: updated_at })
    expect((await verify).error?.message).toMatch('has changed since you opened the list')
  })

  test('admins end and delete both rows, moderators and members neither, nobody their own', async () => {
    const { ana, ben, relationship } = await couple()
    const [moderator, admin] = [await person('Mo', 'moderator'), await person('Ada', 'admin')]
    await endRequest(ana, relationship)
    const staffActions = ['staff_verify_relationship', 'staff_end_relationship', 'staff_delete_relationship']
    // Three actions by two people: six refusals. The moderator is staff but not an admin, and Ana
    // is a partner in the relationship.
    for (const action of staffActions) {
      for (const who of [moderator, ana]) {
        expect((await who.client.rpc(action, { relationship })).error?.code).toBe('42501')
      }
    }
    expect((await admin.client.rpc('staff_end_relationship', { relationship })).error).toBeNull()
    expect((await rowsOf(ana, ben)).map(row => row.status)).toEqual(['ended', 'ended'])
    // Ana's open request is settled along with the relationship, so nobody is left to answer it.
    expect((await ana.client.from('disputes').select('status')).data).toEqual([{ status: 'resolved' }])

    // The ended pair stays, so with the new one there are four rows. Deleting the new pair leaves
    // two, and deleting the old one leaves none.
    const again = (await register(ana, ben)).data.id
    await accept(ben)
    await admin.client.rpc('staff_delete_relationship', { relationship: again })
    expect(await rowsOf(ana, ben)).toHaveLength(2)
    await admin.client.rpc('staff_delete_relationship', { relationship })
    expect(await rowsOf(ana, ben)).toEqual([])
    const gone = await admin.client.rpc('staff_delete_relationship', { relationship: again })
    expect(gone.error?.message).toBe('Relationship not found')

    // Being an admin does not help with one's own relationship: another has to verify it.
    const own = (await register(admin, ana)).data.id
    expect((await admin.client.rpc('staff_verify_relationship', { relationship: own })).error?.code).toBe(
      '42501',
    )
  })
})

test('a partner who was blocked shows the other nothing of their choice', async () => {
  const { ana, ben } = await couple()
  // Shows Ana both rows, hers and Ben's, and idOf picks one by its owner.
  const { data: rows } = await ana.client.from('own_relationships').select('id, user_id').throwOnError()
  const idOf = (who: Person) => rows?.find(({ user_id }) => user_id === who.id)?.id
  const certify = (who: Person, whose: Person) =>
    who.client
      .from('couple_certificates')
      .insert({ relationship_id: idOf(whose), certificate_url: 'I see you' })
  // Succeeds before the block, so the refusal of the same call after it must come from the block.
  await certify(ben, ana).throwOnError()
  await ana.client.from('blocked_users').insert({ blocker_id: ana.id, blocked_id: ben.id }).throwOnError()
  expect((await certify(ben, ana)).error?.code).toBe('42501')
  // Hides Jest's describe within this test. The request is sent when it is awaited below. It
  // changes Ben's own row, which is refused as well while Ana blocks him.
  const describe = ben.client
    .from('relationships')
    .update({ partner_city: 'I see you' })
    .eq('user_id', ben.id)
  expect((await describe).error?.code).toBe('42501')
})

test('nobody makes the answer slow while a call holds locks, nor locks a couple of others', async () => {
  const { ana, ben, relationship } = await couple()
  const stranger = await person('Stranger')
  // Runs a query as the given member and returns how many advisory locks it left on the
  // connection. The claims are set for the transaction only, and the locks are counted before the
  // rollback, which would release those held by the transaction.
  const as = async ({ id }: Person, query: string, values: unknown[]) => {
    const connection = await backend.pool.connect()
    try {
      // Two statements in one string work only without parameters, which is why the id is written
      // into the text.
      await connection.query(`begin; set local "request.jwt.claims" = '{"sub": "${id}"}'`)
      await connection.query(query, values)
      const { rows } = await connection.query(
        `select count(*)::int from pg_locks where locktype = 'advisory' and pid = pg_backend_pid()`,
      )
      return rows[0].count
    } finally {
      // Also needed when the query throws, as the slow ones do: otherwise the connection would go
      // back to the pool inside a failed transaction, with the member's claims still set.
      await connection.query('rollback')
      connection.release()
    }
  }
  const locked = 'select from private.locked_relationship($1) r'
  expect(await as(ana, locked, [relationship])).toBe(3)
  // An outsider may make the call but must not hold a single lock, or anyone could block a couple
  // by naming its id.
  expect(await as(stranger, locked, [relationship])).toBe(0)
  // As the hosted service writes a filter and embedded rows.
  for (const slow of [
    `${locked} where r.partner_name ~ 'a'`,
    `${locked} LEFT JOIN LATERAL ( select 1 ) AS a ON TRUE`,
  ]) {
    // A filter or join would run while the locks are held, so a costly one could prolong them. The
    // call is refused instead, even to a partner in the relationship.
    await expect(as(ben, slow, [relationship])).rejects.toThrow('takes no filters')
  }
})

test('whoever makes many slow calls about somebody holds up themselves', async () => {
  const { ana, ben } = await couple()
  const order: string[] = []
  // Opens a transaction as the given member, asks for the locks on Ana and Ben, and returns a
  // function that ends it. The name goes into order once the locks are granted, so the list shows
  // who got them when.
  const lock = async (name: string, who: Person) => {
    const connection = await backend.pool.connect()
    await connection.query(`begin; set local "request.jwt.claims" = '{"sub": "${who.id}"}'`)
    const locked = connection
      .query('select private.lock_members($1, $2)', [ana.id, ben.id])
      .then(() => order.push(name))
    // Until it has the lock, or waits for it.
    await Promise.race([locked, new Promise(resolve => setTimeout(resolve, 200))])
    return async () => {
      await locked
      await connection.query('rollback')
      connection.release()
    }
  }
  // One after the other, so the order of arrival is fixed: Ben holds the locks, then Ben waits,
  // then Ana.
  const calls = [await lock('slow', ben), await lock('slow too', ben), await lock('Ana', ana)]
  // All ends have to run together. One at a time, the second would wait for locks that Ana gets
  // first, and her transaction would not be ended until after it.
  await Promise.all(calls.map(end => end()))
  // Ana came last but is served second: Ben's second call queues behind his own first one and does
  // not stand in her way.
  expect(order).toEqual(['slow', 'Ana', 'slow too'])
})
