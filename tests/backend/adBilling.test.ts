/*
 * Takes ads through payment against a started backend: a member uploads a proof, submits it
 * through submit_ad_payment, and an admin settles it through verify_ad_payment. Calls go through
 * the clients of the people concerned, while outcomes are mostly read back by plain SQL over the
 * pool, from the ad, its receipts and the notifications. The people and the payment method are
 * made once and shared, so tests create ads of their own and look rows up by ad id. Refusals are
 * recognised by their message or by a Postgres error code.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let olu: Member
let eve: Member
let admin: Member
let method: string
beforeAll(async () => {
  backend = await startTestBackend()
  ;[olu, eve, admin] = await Promise.all([
    backend.member('Olu'),
    backend.member('Eve'),
    backend.staff('admin'),
  ])
  // Inserted by the admin and kept for the whole run: submit pays into this method unless a test
  // passes another one.
  const { data } = await admin.client
    .from('payment_methods')
    .insert({ name: 'Bank', account_details: { zebra: '1', account: '2' } })
    .select()
    .single()
    .throwOnError()
  method = data.id
})
afterAll(() => backend.stop())

/**
 * Runs on the pool and not as one of the members, so what it reads doesn't depend on who is signed
 * in. Numeric columns come back from pg as strings, which is why amounts are compared as '20' or
 * passed through Number.
 */
const sql = async (query: string, ...values: unknown[]) => (await backend.pool.query(query, values)).rows

/**
 * The name is new on each call, and so are the bytes unless a picture is passed. Two calls with
 * the same picture give two files of identical content, which is how a test hands in one receipt
 * twice.
 */
async function proofOf(who: Member, picture: string = randomUUID()) {
  const name = `payment_proof_${who.id}_${randomUUID()}.jpg`
  const { error } = await who.client.storage
    .from('payment-proofs')
    .upload(name, new Blob([picture], { type: 'image/jpeg' }))
  expect(error).toBeNull()
  return name
}

/**
 * Fields in more win over the defaults because they are spread last. The budget of 20 is what the
 * amounts in the later tests are counted from.
 */
async function adOf(who: Member, more: object = {}): Promise<string> {
  const ad = {
    title: 'Flowers',
    total_budget: 20,
    user_id: who.id,
    created_by: who.id,
    active: true,
    ...more,
  }
  return (await who.client.from('advertisements').insert(ad).select('id').single().throwOnError()).data.id
}
/**
 * Returns the result with its error instead of throwing, so a caller can inspect a refusal or
 * chain throwOnError where success is a precondition. Since more is spread last, it can add new_id
 * or reference and also replace the method.
 */
const submit = (who: Member, ad: string, proof: string, more = {}) =>
  who.client.rpc('submit_ad_payment', { ad, method, proof, ...more })
/**
 * Without a reason the key is undefined and drops out of the JSON that is sent.
 */
const decide = (who: Member, submission: string, verdict: string, reason?: string) =>
  who.client.rpc('verify_ad_payment', { submission, verdict, reason })
const stored = async (ad: string) => (await sql('select * from advertisements where id = $1', ad))[0]
const receiptsOf = (ad: string) => sql('select * from ad_payment_receipts where advertisement_id = $1', ad)

test('a payment is approved once, with one receipt, however many admins decide and however often it is sent', async () => {
  const [ad, proof, other] = [await adOf(olu), await proofOf(olu), await backend.staff('admin', 'Other')]
  const new_id = randomUUID()
  // The same new_id goes out twice, as after a lost answer, and the second call has to succeed
  // too.
  for (const _time of ['first', 'again']) await submit(olu, ad, proof, { new_id }).throwOnError()
  // Both decisions start together and either may win, so the test asks only that exactly one is
  // refused. Whichever verdict stood, the row is then put back to pending and approved.
  const verdicts = await Promise.all([
    decide(admin, new_id, 'approved'),
    decide(other, new_id, 'rejected', 'Late'),
  ])
  const refused = verdicts.filter(({ error }) => error)
  expect(refused.map(({ error }) => error?.message)).toEqual(['This payment has already been decided.'])

  // An edit submits the same proof again.
  await sql(`update payment_submissions set status = 'pending' where id = $1`, new_id)
  await decide(admin, new_id, 'approved').throwOnError()
  // Sent without new_id, so the payment is found again through the id in the answer. Approving it
  // must not add a second receipt: more has to stay empty.
  const { data: second } = await submit(olu, ad, proof).throwOnError()
  await decide(admin, second.id, 'approved').throwOnError()
  const [receipt, ...more] = await receiptsOf(ad)
  expect([receipt, more]).toMatchObject([{ amount: '20', currency: 'USD', user_id: olu.id }, []])
  expect(receipt.receipt_number).toMatch(/^AD-\d{8}-[0-9A-Z]{6}$/)
  expect(await stored(ad)).toMatchObject({ status: 'approved', billing_status: 'paid', active: true })
  const notices = await sql(
    `select data from notifications where user_id = $1 and type = 'payment_approved'`,
    olu.id,
  )
  expect(notices.at(-1)?.data).toEqual({ advertisementId: ad, receiptNumber: receipt.receipt_number })
})

test('a proof pays once, also uploaded anew, by somebody else, or for a higher budget', async () => {
  // Every upload of 'receipt' below gets a new file name, so nothing but the identical bytes
  // connects these submissions.
  const small = await adOf(olu, { total_budget: 1 })
  const first = (await submit(olu, small, await proofOf(olu, 'receipt')).throwOnError()).data.id
  const large = await adOf(olu, { total_budget: 5000 })
  const again = async (who: Member, ad: string) =>
    (await submit(who, ad, await proofOf(who, 'receipt'))).error?.message
  expect(await again(olu, large)).toMatch(/handed in for another ad/)
  // What was asked for while the first payment waited.
  await olu.client.from('advertisements').update({ total_budget: 5000 }).eq('id', small).throwOnError()
  // The same proof is accepted a second time because it is for the same ad, now with a budget of
  // 5000. Approving the first submission settles the 1 that was asked for then, so the second
  // can't be approved and the ad stays unpaid with 1 of 5000 paid.
  const higher = (await submit(olu, small, await proofOf(olu, 'receipt')).throwOnError()).data.id
  await decide(admin, first, 'approved').throwOnError()
  expect((await decide(admin, higher, 'approved')).error?.message).toMatch(/already paid/)
  expect(await stored(small)).toMatchObject({ billing_status: 'unpaid', paid_budget: '1' })

  // Once approved, the proof is refused as paid and no longer as handed in. This holds for another
  // member as well, and still holds after the ad it paid for has been deleted.
  expect(await again(olu, large)).toMatch(/already paid/)
  expect(await again(eve, await adOf(eve))).toMatch(/already paid/)
  await olu.client.from('advertisements').delete().eq('id', small).throwOnError()
  expect(await again(olu, large)).toMatch(/already paid/)

  // A new picture shows that the large ad itself was never blocked, just the used proof.
  const { data } = await submit(olu, large, await proofOf(olu)).throwOnError()
  await decide(admin, data.id, 'approved').throwOnError()
  expect(await receiptsOf(large)).toMatchObject([{ amount: '5000', payment_submission_id: data.id }])
})

test('nobody pays for another’s ad, with another’s proof, nothing, or into a closed account', async () => {
  const [ad, proof] = [await adOf(olu), await proofOf(olu)]
  // One thing is wrong at a time: first the ad belongs to somebody else, then the proof does, then
  // the budget is negative. 42501 is Postgres's code for missing privilege and 22023 the one for
  // an invalid parameter.
  expect((await submit(eve, ad, await proofOf(eve))).error?.code).toBe('42501')
  expect((await submit(eve, await adOf(eve), proof)).error?.code).toBe('42501')
  expect((await submit(olu, await adOf(olu, { total_budget: -5 }), proof)).error?.code).toBe('22023')
  const { data: closed } = await admin.client
    .from('payment_methods')
    .insert({ name: 'Closed', is_active: false })
    .select()
    .single()
  expect((await submit(olu, ad, proof, { method: closed.id })).error?.message).toMatch(/no longer offered/)
  // Two methods exist by now, but a member is shown the active one alone.
  expect((await olu.client.from('payment_methods').select('name')).data).toEqual([{ name: 'Bank' }])

  // Asking for a signed URL succeeds just for those who may read the file, so the lack of an error
  // serves as the answer. The expected list follows the order of the people: owner, other member,
  // moderator, admin.
  const opens = async (who: Member) =>
    !(await who.client.storage.from('payment-proofs').createSignedUrl(proof, 60)).error
  expect(await Promise.all([olu, eve, await backend.staff('moderator'), admin].map(opens))).toEqual([
    true,
    false,
    false,
    true,
  ])
  // The proof was part of refused calls above and still works here, so a refusal doesn't use it
  // up.
  const { data } = await submit(olu, ad, proof).throwOnError()
  expect((await decide(olu, data.id, 'approved')).error?.code).toBe('42501')
})

test('a payment that is sent again with something mended is the same one, and admins decide what they saw', async () => {
  const [ad, proof, new_id] = [await adOf(olu), await proofOf(olu), randomUUID()]
  const seen = () => stored(ad).then(({ updated_at }) => updated_at)
  await submit(olu, ad, proof, { new_id, reference: 'A1' }).throwOnError()
  const first = await seen()
  // Same new_id with another reference: the stored row is rewritten, so one payment with 'A2'
  // remains instead of two.
  await submit(olu, ad, proof, { new_id, reference: 'A2' }).throwOnError()
  const payments = await sql(
    'select transaction_reference from payment_submissions where advertisement_id = $1',
    ad,
  )
  expect(payments).toEqual([{ transaction_reference: 'A2' }])

  const approve = (version: Date) =>
    admin.client.rpc('verify_ad_payment', { submission: new_id, verdict: 'approved', seen: version })
  expect((await approve(first)).error?.message).toMatch(/has changed since/)
  // Read through the client, which returns the timestamp as text in full. The Date that pg makes
  // holds milliseconds, while Postgres can store microseconds, so a Date might not equal the
  // stored version.
  const { data } = await admin.client
    .from('advertisements')
    .select('updated_at')
    .eq('id', ad)
    .single()
    .throwOnError()
  await approve(data.updated_at).throwOnError()
  // After the decision the same new_id still gets an answer, and that answer carries the approved
  // status instead of opening the payment again.
  expect((await submit(olu, ad, proof, { new_id, reference: 'A3' })).data).toMatchObject({
    status: 'approved',
  })
})

test('staff hear of an ad’s payments once until they have decided', async () => {
  const [ad, proof] = [await adOf(olu), await proofOf(olu)]
  // The select names no columns because the rows are just counted. The filter on the ad keeps
  // notices from the other tests out of the number.
  const told = async () =>
    (
      await sql(
        `select from notifications where user_id = $1 and type = 'payment_submission' and data ->> 'advertisementId' = $2`,
        admin.id,
        ad,
      )
    ).length
  const { data: first } = await submit(olu, ad, proof).throwOnError()
  const { data: second } = await submit(olu, ad, proof).throwOnError()
  expect(await told()).toBe(1)
  // Both waiting payments have to be decided before a new submission may notify again, which
  // brings the count from 1 to 2.
  for (const { id } of [first, second]) await decide(admin, id, 'rejected', 'Unreadable').throwOnError()
  await submit(olu, ad, proof).throwOnError()
  expect(await told()).toBe(2)
})

test('the reason of a rejection stands on the ad, and approving clears it', async () => {
  const [ad, proof] = [await adOf(olu), await proofOf(olu)]
  const pay = async () => (await submit(olu, ad, proof).throwOnError()).data.id
  await decide(admin, await pay(), 'rejected', 'Unreadable').throwOnError()
  expect(await stored(ad)).toMatchObject({
    status: 'rejected',
    billing_status: 'failed',
    active: false,
    rejection_reason: 'Unreadable',
  })
  // Paying again with the same proof is allowed after a rejection and moves the ad from failed
  // back to pending.
  const again = await pay()
  expect(await stored(ad)).toMatchObject({ status: 'pending', billing_status: 'pending' })
  await decide(admin, again, 'approved').throwOnError()
  expect(await stored(ad)).toMatchObject({ status: 'approved', active: true, rejection_reason: null })
})

test('a refused payment takes nothing from what was paid: not by another one, nor before an edit', async () => {
  const [ad, proof] = [await adOf(olu), await proofOf(olu)]
  const pay = async () => (await submit(olu, ad, proof).throwOnError()).data.id
  // Awaits inside an array literal run from left to right, so first is submitted before second and
  // both are waiting when the decisions begin.
  const [first, second] = [await pay(), await pay()]
  await decide(admin, second, 'approved').throwOnError()
  await decide(admin, first, 'rejected', 'Twice').throwOnError()
  expect(await stored(ad)).toMatchObject({ status: 'approved', billing_status: 'paid', active: true })
  // This rejection concerns an ad that is already paid. It stops the ad, but billing stays paid
  // and the one receipt remains.
  await decide(admin, await pay(), 'rejected', 'Misleading').throwOnError()
  expect(await stored(ad)).toMatchObject({ status: 'rejected', billing_status: 'paid', active: false })
  expect(await receiptsOf(ad)).toHaveLength(1)

  // The contrast: with nothing paid before, the same verdict turns billing to failed.
  const unpaid = await adOf(olu)
  const { data } = await submit(olu, unpaid, await proofOf(olu)).throwOnError()
  await decide(admin, data.id, 'rejected', 'Paid for another ad').throwOnError()
  expect(await stored(unpaid)).toMatchObject({ status: 'rejected', billing_status: 'failed' })
})

test('a running ad rests when its owner changes it, and keeps the bids of the admins', async () => {
  // The member's own bid is dropped when the ad is stored, while the rest of the targeting is
  // kept.
  const ad = await adOf(olu, { targeting: { locations: 'Rome', bidding: { cpm: 0.01 } } })
  expect((await stored(ad)).targeting).toEqual({ locations: 'Rome' })
  const approve = () =>
    admin.client
      .from('advertisements')
      .update({
        status: 'approved',
        billing_status: 'paid',
        targeting: { locations: 'Rome', bidding: { cpm: 3 } },
      })
      .eq('id', ad)
      .throwOnError()
  const change = (changes: object) => olu.client.from('advertisements').update(changes).eq('id', ad)
  await approve()
  // The title and location are the same as before, so this isn't a change that needs a new look.
  // The bid of 0 is ignored in favour of the admin's 3, and paymentMethod is stored without
  // stopping the ad.
  await change({
    title: 'Flowers',
    targeting: { locations: 'Rome', bidding: { cpm: 0 }, paymentMethod: 'x' },
  }).throwOnError()
  expect(await stored(ad)).toMatchObject({
    status: 'approved',
    targeting: { bidding: { cpm: 3 }, paymentMethod: 'x' },
  })
  for (const changes of [
    { link_url: 'https://example.com' },
    { total_budget: 500 },
    { end_date: '2030-01-01' },
    { targeting: { locations: 'Oslo' } },
  ]) {
    // Approved anew in each round, because the change before it has put the ad back to pending.
    await approve()
    await change(changes).throwOnError()
    // The change is compared along with the status so that a failure tells which one it was.
    expect([changes, (await stored(ad)).status]).toEqual([changes, 'pending'])
  }
  expect((await change({ spend: 5 })).error?.code).toBe('42501')
})

test('a higher budget asks for the difference, whatever its owner tries', async () => {
  const [ad, first] = [await adOf(olu), await proofOf(olu)]
  const { data } = await submit(olu, ad, first).throwOnError()
  await decide(admin, data.id, 'approved').throwOnError()
  const change = (changes: object) => olu.client.from('advertisements').update(changes).eq('id', ad)
  expect((await change({ paid_budget: 500 })).error?.code).toBe('42501')

  // With 20 paid, a budget of 50 isn't covered. Null and 0 must count as uncovered too and not as
  // less than 20, or an owner could run an ad without limit for what was paid. Going back to 20
  // makes it paid again.
  for (const total_budget of [50, null, 0]) {
    await change({ status: 'paused' }).throwOnError()
    await change({ total_budget }).throwOnError()
    await change({ status: 'pending' }).throwOnError()
    expect(await stored(ad)).toMatchObject({ status: 'pending', billing_status: 'unpaid' })
    await change({ total_budget: 20 }).throwOnError()
    expect(await stored(ad)).toMatchObject({ billing_status: 'paid' })
  }

  await change({ total_budget: 50 }).throwOnError()
  expect((await submit(olu, ad, first)).error?.message).toMatch(/pay the difference/)
  const { data: more } = await submit(olu, ad, await proofOf(olu)).throwOnError()
  // 50 asked for, 20 already paid, so 30 is due.
  expect(more).toMatchObject({ amount: 30 })
  // Raised once more before anybody looked: what was paid doesn't cover it.
  await change({ total_budget: 80 }).throwOnError()
  await decide(admin, more.id, 'approved').throwOnError()
  expect(await stored(ad)).toMatchObject({ status: 'approved', billing_status: 'unpaid' })
  // The two payments add up to 20 + 30 = 50. That is too little for 80 and exactly enough for 50,
  // and the changed budget sends the ad back to pending.
  await change({ total_budget: 50 }).throwOnError()
  expect(await stored(ad)).toMatchObject({ status: 'pending', billing_status: 'paid' })
  expect((await receiptsOf(ad)).map(({ amount }) => Number(amount)).sort()).toEqual([20, 30])
})

test('staff hear once that a paid ad goes on and waits for them', async () => {
  const ad = await adOf(olu)
  const change = (changes: object) => olu.client.from('advertisements').update(changes).eq('id', ad)
  // Not narrowed to one ad: an ad_review notice left for this admin by an earlier test would show
  // up here as well.
  const told = () =>
    sql(`select title from notifications where user_id = $1 and type = 'ad_review'`, admin.id)
  const pauseAndResume = async () => {
    for (const status of ['paused', 'pending']) await change({ status }).throwOnError()
  }
  // Its payment tells of it.
  await pauseAndResume()
  expect(await told()).toEqual([])
  // Set by SQL, so the ad is paid without a submission whose own notice could be mistaken for this
  // one.
  await sql(`update advertisements set status = 'approved', billing_status = 'paid' where id = $1`, ad)
  await pauseAndResume()
  await pauseAndResume()
  expect(await told()).toEqual([{ title: 'Ad Waiting for Review' }])
})

test('what ads cost follows their events, their prices and their rivals', async () => {
  // Rivals are counted among the stored ads, so those left by earlier tests would change the
  // numbers below.
  await sql('delete from advertisements')
  const running = { status: 'approved', billing_status: 'paid', active: true }
  // Created by the member and then set running by the admin, because an owner can't approve or
  // mark as paid.
  const make = async (more: object = {}) => {
    const ad = await adOf(olu)
    await admin.client
      .from('advertisements')
      .update({ ...running, ...more })
      .eq('id', ad)
      .throwOnError()
    return ad
  }
  // Three ads run in the same placement, so the first has two rivals. The one in reels has its
  // placement to itself and gets 0.
  const [ad] = [await make(), await make(), await make()]
  const [capped, waiting] = [await make({ placement: 'reels', total_budget: 1 }), await adOf(olu)]
  await sql(
    'update advertisements set impressions = 2000, clicks = 30, likes = 4, comments = 1 where id = any ($1)',
    [ad, capped],
  )
  const compute = (who: Member) => who.client.rpc('compute_ad_spend')
  expect((await compute(await backend.staff('moderator', 'Mo'))).error?.code).toBe('42501')
  const { data } = await compute(admin).throwOnError()
  const of = (id: string) => data.find((row: { advertisement_id: string }) => row.advertisement_id === id)
  expect(of(ad)).toMatchObject({ competitors: 2, bid_multiplier: 1.2, spend: 3.6 })
  expect(of(waiting)).toMatchObject({ competitors: 2 })
  // It has the same events as the first ad, but its spend ends at 1, its whole budget.
  expect(of(capped)).toMatchObject({ competitors: 0, spend: 1 })
  // The amounts are not just returned: the call also writes them to the ads.
  expect(Number((await stored(ad)).spend)).toBe(3.6)
})

test('the lines of an account keep their order', async () => {
  // Turned to text in the database, so the match sees the order of the keys as stored and not an
  // object that the driver has parsed.
  const [row] = await sql('select account_details::text as text from payment_methods where id = $1', method)
  expect(row.text).toMatch(/zebra.*account/)
})
