/*
 * Checks who may create, change, see and count advertisements, first with the bare clients of an
 * owner, another member, a moderator and an admin, then through the app's own state as openApp
 * provides it. Tests make their ads with createAd or createRunningAd, so they don't depend on each
 * other's rows. The four people are shared, however: a test that bans the owner has to lift the
 * ban again, and the viewer is deleted halfway, so later tests use guests of their own.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
let owner: Member
let viewer: Member
let moderator: Member
let admin: Member

beforeAll(async () => {
  backend = await startTestBackend()
  ;[owner, viewer, moderator, admin] = await Promise.all([
    backend.member('Olu'),
    backend.member('Vera'),
    backend.staff('moderator'),
    backend.staff('admin'),
  ])
})
afterAll(() => backend.stop())

const ads = (who: Member) => who.client.from('advertisements')
/**
 * The least that a member may insert for themselves. The refused cases below add or change one
 * field, so that field must be what the refusal is about.
 */
const draft = (who: Member) => ({ title: 'Flowers', user_id: who.id, created_by: who.id, active: true })

async function createAd(who = owner) {
  const { data, error } = await ads(who).insert(draft(who)).select('id').single()
  expect(error).toBeNull()
  return data?.id as string
}

const approval = { status: 'approved', billing_status: 'paid', active: true }

/**
 * Takes two people: the owner's insert can't carry these values, so the admin sets them
 * afterwards.
 */
async function createRunningAd() {
  const id = await createAd()
  await ads(admin).update(approval).eq('id', id)
  return id
}

// The rows are functions because Jest reads the table while it collects the tests, before
// beforeAll has set owner and viewer.
test.each([
  ['for another', () => ({ ...draft(viewer), created_by: owner.id })],
  ['already approved', () => ({ ...draft(owner), status: 'approved' })],
  ['already paid', () => ({ ...draft(owner), billing_status: 'paid' })],
  ['with a verified sponsor', () => ({ ...draft(owner), sponsor_verified: true })],
  ['in the name of a brand', () => ({ ...draft(owner), sponsor_name: 'Vera' })],
  ['with impressions', () => ({ ...draft(owner), impressions: 1000 })],
])('a member can’t create an ad %s', async (_what, ad) => {
  const { error } = await ads(owner).insert(ad())
  expect(error?.code).toBe('42501')
})

// Sent as strings, since JSON has neither NaN nor infinity. JavaScript would read 1e400 as
// Infinity and 1e-400 as 0. The code 23514 is a violated check constraint, so it is the table that
// refuses them.
test.each([
  { total_budget: 'NaN' },
  { total_budget: '1e400' },
  { daily_budget: '1e-400' },
  { end_date: 'infinity' },
])('an ad has no %o, with which nobody could count', async more => {
  const { error } = await ads(owner).insert({ ...draft(owner), ...more })
  expect(error?.code).toBe('23514')
})

test('a member promotes what they published, in their own name', async () => {
  const posts = await backend.pool.query(`insert into posts (user_id) values ($1), ($2) returning id`, [
    owner.id,
    viewer.id,
  ])
  const [own, other] = posts.rows.map(row => row.id)
  // 'Olu' is the name the owner was created with. The same field with 'Vera' is refused above.
  const promote = (promoted_post_id: string) =>
    ads(owner).insert({ ...draft(owner), promoted_post_id, sponsor_name: 'Olu' })
  expect((await promote(own)).error).toBeNull()
  expect((await promote(other)).error?.code).toBe('42501')
})

// Owners may move their ad between paused and pending, but not to approved, and the fields for
// payment, spending, sponsor and ownership are closed to them.
test.each([
  [{ title: 'Roses', daily_budget: 5, targeting: { gender: 'any' } }, true],
  [{ status: 'paused' }, true],
  [{ status: 'pending' }, true],
  [{ status: 'approved' }, false],
  [{ active: false }, false],
  [{ billing_status: 'paid' }, false],
  [{ spend: 0.5 }, false],
  [{ sponsor_name: 'A brand' }, false],
  [{ user_id: '00000000-0000-4000-8000-000000000000' }, false],
])('an owner’s change %j: %s', async (change, allowed) => {
  const id = await createAd()
  // With single, an update that matches no row is an error too. A missing code therefore proves
  // that the row was really changed and not just silently skipped.
  const { error } = await ads(owner).update(change).eq('id', id).select('id').single()
  expect(error?.code).toBe(allowed ? undefined : '42501')
})

test('an ad shows to members while it runs, without what concerns only its owner', async () => {
  const id = await createAd()
  // Gives undefined while the ad isn't offered, so one helper serves for both answers.
  const shown = async () =>
    (await viewer.client.rpc('running_ads')).data.find((ad: { id: string }) => ad.id === id)
  const see = () =>
    viewer.client.from('advertisement_impressions').insert({ advertisement_id: id, user_id: viewer.id })
  expect(await shown()).toBeUndefined()
  // An impression can't be recorded for an ad that isn't running. The same call succeeds after the
  // approval.
  expect((await see()).error?.code).toBe('42501')

  await ads(admin)
    .update({ ...approval, billing_txn_id: 'TX-1', targeting: { paymentProofUrl: 'proof.jpg' } })
    .eq('id', id)
  // Both fields were filled in just before, so the nulls show that they are blanked for members
  // and not merely unset.
  expect(await shown()).toMatchObject({ title: 'Flowers', billing_txn_id: null, targeting: null })
  expect((await see()).error).toBeNull()
  // The table itself stays closed to the viewer even while the ad runs. Row level security hides
  // the row, so reading, changing and deleting it find nothing instead of failing.
  expect((await ads(viewer).select().eq('id', id)).data).toEqual([])
  expect((await ads(viewer).update({ title: 'Ha' }).eq('id', id).select()).data).toEqual([])
  expect((await ads(viewer).delete().eq('id', id).select()).data).toEqual([])

  // One second in the past is enough: the ad is still approved and paid, and the end date alone
  // takes it away.
  const ended = { end_date: new Date(Date.now() - 1000).toISOString() }
  await ads(admin).update(ended).eq('id', id)
  expect(await shown()).toBeUndefined()
})

test('a banned member’s ads rest with the ban and go on after it', async () => {
  const ad = await createRunningAd()
  const runs = async () =>
    (await viewer.client.rpc('running_ads').throwOnError()).data.some(({ id }: { id: string }) => id === ad)
  const before = (await ads(admin).select().eq('id', ad).single().throwOnError()).data
  expect(await runs()).toBe(true)
  await admin.client.rpc('ban_member', { member: owner.id }).throwOnError()
  expect(await runs()).toBe(false)
  await admin.client.rpc('unban_member', { member: owner.id }).throwOnError()
  expect(await runs()).toBe(true)
  // Compares the whole row, so the ban has to work without leaving a trace in the ad.
  expect((await ads(admin).select().eq('id', ad).single().throwOnError()).data).toEqual(before)
})

test('events are counted for the owner, who doesn’t learn whose they are', async () => {
  const id = await createRunningAd()
  const event = { advertisement_id: id, user_id: viewer.id }
  const see = () => viewer.client.from('advertisement_impressions').insert(event)
  // Sent at the same moment, so an addition lost between them would show as less than 5. Five is
  // also below the 6 impressions that one person can have stored.
  await Promise.all(Array.from({ length: 5 }, see))
  await viewer.client.from('advertisement_clicks').insert(event)
  const { data } = await ads(owner).select('impressions, clicks').eq('id', id).single()
  expect(data).toEqual({ impressions: 5, clicks: 1 })

  // Asks for the number without the rows, and the number covers what the caller may read. The
  // owner gets 0 here although the ad's own total says 5.
  const count = async (who: Member) => {
    const events = who.client.from('advertisement_impressions')
    return (await events.select('*', { count: 'exact', head: true }).eq('advertisement_id', id)).count
  }
  const stranger = await backend.member('Stranger')
  expect(await Promise.all([viewer, owner, moderator, stranger].map(count))).toEqual([5, 0, 5, 0])

  // The event names the viewer but is sent by the stranger.
  const forged = await stranger.client.from('advertisement_clicks').insert(event)
  expect(forged.error?.code).toBe('42501')

  const like = () => viewer.client.from('ad_engagements').insert({ ...event, engagement_type: 'like' })
  // The second like breaks a unique constraint, code 23505. The awaits run in order, so it is
  // certain which of the two fails.
  expect([(await like()).error, (await like()).error?.code]).toEqual([null, '23505'])

  // What was shown stays paid for when the member leaves.
  await backend.pool.query('delete from auth.users where id = $1', [viewer.id])
  expect(await count(moderator)).toBe(5)
})

test('ranking learns who made an ad and how often one saw it today', async () => {
  const guest = await backend.member('Guest')
  const { data: house } = await ads(admin)
    .insert({ ...draft(admin), ...approval })
    .select('id')
    .single()
  const other = await createRunningAd()
  // Of the guest's three views, those from now and 23 hours ago count and the one from 25 hours
  // ago doesn't. The fourth belongs to the owner, so seen is 2.
  await backend.pool.query(
    `insert into advertisement_impressions (advertisement_id, user_id, created_at)
     values ($1, $2, now()), ($1, $2, now() - interval '23 hours'), ($1, $2, now() - interval '25 hours'), ($1, $3, now())`,
    [other, guest.id, owner.id],
  )
  const { data } = await guest.client.rpc('ad_standing', { of_ads: [house?.id, other] })
  expect(data).toHaveLength(2)
  // The order of the rows is left open. Together with the length of 2 it still rules out
  // additional ones.
  expect(data).toEqual(
    expect.arrayContaining([
      { advertisement_id: house?.id, by_staff: true, seen: 0 },
      { advertisement_id: other, by_staff: false, seen: 2 },
    ]),
  )
})

test('an owner creates, edits and pauses an ad; what only staff may set is not sent', async () => {
  const app = await openApp(backend, owner)
  const { createAdvertisement, updateAdvertisement, deleteAdvertisement } = app.state()
  const ad = await createAdvertisement({ title: 'Cake', startDate: '', totalBudget: 20, active: true })
  expect(ad).toMatchObject({ title: 'Cake', userId: owner.id, status: 'pending', totalBudget: 20 })
  expect(app.state().advertisements[0]).toEqual(ad)
  expect(app.state().getActiveAds('feed')).toEqual([])

  // Looks the ad up in the state on each call, since an object taken earlier could be out of date
  // after an update.
  const held = () => app.state().advertisements.find(({ id }) => id === ad?.id)
  // Sent straight to the table, these two fields get the whole update refused. Here the title is
  // saved, so the app must leave them out of what it sends.
  await updateAdvertisement(ad?.id ?? '', { title: 'Pie', status: 'approved', billingStatus: 'paid' })
  expect(held()).toMatchObject({ title: 'Pie', status: 'pending', billingStatus: 'unpaid' })
  await updateAdvertisement(ad?.id ?? '', { status: 'paused' })
  expect(held()?.status).toBe('paused')
  await deleteAdvertisement(ad?.id ?? '')
  expect(held()).toBeUndefined()
  await app.close()
})

test('an ad that is sent again is completed, and a moderator has no more rights to their own than anybody', async () => {
  const app = await openApp(backend, await backend.staff('moderator', 'Mo'))
  const { createAdvertisement, updateAdvertisement, deleteAdvertisement } = app.state()
  const id = randomUUID()
  await createAdvertisement({ id, title: 'Tea' })
  // The second call with the same id brings the ad up to date instead of failing on the existing
  // row.
  expect(await createAdvertisement({ id, title: 'Coffee' })).toMatchObject({ id, title: 'Coffee' })

  const held = await updateAdvertisement(id, { title: 'Cocoa', status: 'approved', billingStatus: 'paid' })
  expect(held).toMatchObject({ title: 'Cocoa', status: 'pending', billingStatus: 'unpaid' })
  const log = jest.spyOn(console, 'error').mockImplementation(() => {})
  // The third argument is the version that the caller last saw. It doesn't match the stored one,
  // so nothing is saved and the answer is null. The console is muted because a failure may be
  // logged there.
  expect(await updateAdvertisement(id, { title: 'Old' }, '2020-01-01')).toBeNull()
  log.mockRestore()
  // This ad belongs to the owner, and being a moderator doesn't help to delete it.
  expect(await deleteAdvertisement(await createRunningAd())).toBe(false)
  expect(await deleteAdvertisement(id)).toBe(true)
  await app.close()
})

test('a member is offered running ads and records what they do with them', async () => {
  const id = await createRunningAd()
  const app = await openApp(backend, 'Gast')
  const { loadAds, getSmartAds, recordAdImpression, recordAdEngagement } = app.state()
  await loadAds()
  const offered = async (...excluded: string[]) => (await getSmartAds('feed', excluded, 20)).map(ad => ad.id)
  expect(await offered()).toContain(id)
  expect(await offered(id)).not.toContain(id)

  const errors = jest.spyOn(console, 'error')
  await recordAdImpression(id)
  await recordAdEngagement(id, 'share')
  // The repeated share must pass without a word on the console and leave a single row.
  await recordAdEngagement(id, 'share')
  expect(errors).not.toHaveBeenCalled()
  const { data } = await app.supabase
    .from('ad_engagements')
    .select('engagement_type')
    .eq('advertisement_id', id)
  expect(data).toEqual([{ engagement_type: 'share' }])
  errors.mockRestore()
  await app.close()
})

test.each([
  ['advertisement_impressions', 'impressions', 6],
  ['advertisement_clicks', 'clicks', 3],
] as const)('%s beyond what one person can make are not stored', async (table, total, most) => {
  const advertisement_id = await createRunningAd()
  const fan = await backend.member('Fan')
  const event = { advertisement_id, user_id: fan.id }
  // 60 events in 11 requests: one insert of 50 rows and ten of one row. Supabase's builders send
  // nothing until they are awaited, so Promise.all starts them together and the limit has to hold
  // within a statement as well as between concurrent ones.
  const attempts = [
    fan.client.from(table).insert(Array(50).fill(event)),
    ...Array.from({ length: 10 }, () => fan.client.from(table).insert(event)),
  ]
  // What goes beyond the limit is dropped without an error, so the sender can't tell.
  for (const { error } of await Promise.all(attempts)) expect(error).toBeNull()
  // The limit is per person: the moderator's event still counts, which makes 6 + 1 = 7 impressions
  // or 3 + 1 = 4 clicks.
  await moderator.client.from(table).insert({ advertisement_id, user_id: moderator.id }).throwOnError()
  const { data } = await ads(owner).select(total).eq('id', advertisement_id).single()
  expect(data).toEqual({ [total]: most + 1 })
})
