/*
 * Checks who among staff may decide about relationships, reports, messages and ads, and above all
 * that nobody decides a matter they are party to. Most rows are planted through the database pool,
 * past all rights, and then acted on through a member's own client, whose data or error is what a
 * test compares. Two moderators exist so that one can be involved while the other, of the same
 * role, is not. One backend serves the whole run and nothing is cleaned up between tests, so each
 * test makes its own rows and asks for them by id.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let ana: Member
let ben: Member
let moderator: Member
let colleague: Member
let admin: Member

// Members are assigned by position, so the calls must stay in the order of the variables.
beforeAll(async () => {
  backend = await startTestBackend()
  ;[ana, ben, moderator, colleague, admin] = await Promise.all([
    backend.member('Ana'),
    backend.member('Ben'),
    backend.staff('moderator'),
    backend.staff('moderator'),
    backend.staff('admin'),
  ])
})
afterAll(() => backend.stop())

/** Writes a row past all rights and answers its id. */
async function store(table: string, row: Record<string, unknown>): Promise<string> {
  // Inside the template the array becomes a comma-separated list. Naming only the given columns
  // leaves the others to the table's defaults; selecting the whole populated record would put null
  // there. Table and column names go into the SQL as text, only the values as a parameter.
  const list = Object.keys(row)
  const { rows } = await backend.pool.query(
    `insert into ${table} (${list}) select ${list} from jsonb_populate_record(null::${table}, $1) returning id`,
    [row],
  )
  return rows[0].id
}

test('nobody closes the request to end their own relationship as staff', async () => {
  const relationship_id = await store('relationships', {
    user_id: ana.id,
    partner_user_id: moderator.id,
    type: 'dating',
    status: 'verified',
  })
  const id = await store('disputes', {
    relationship_id,
    initiated_by: ana.id,
    dispute_type: 'end_relationship',
  })
  // Gives undefined once the call is accepted, otherwise the text of the refusal.
  const close = async (who: Member) =>
    (await who.client.rpc('decide_relationship_end', { dispute: id, approved: false })).error?.message
  expect(await close(moderator)).toBe("You can't decide about your own relationship.")
  // The same dispute now comes from an admin, so the uninvolved colleague is held back by rank
  // alone. Afterwards it goes back to Ana. Refused calls leave it open, which lets one row serve
  // all three attempts, with the accepted one last.
  await backend.pool.query('update disputes set initiated_by = $2 where id = $1', [id, admin.id])
  expect(await close(colleague)).toMatch('Somebody with a higher role decided this.')
  await backend.pool.query('update disputes set initiated_by = $2 where id = $1', [id, ana.id])
  expect(await close(colleague)).toBeUndefined()
})

test('a moderator ends no couple by a report of their own; an admin may', async () => {
  const relationship_id = await store('relationships', {
    user_id: ana.id,
    partner_user_id: ben.id,
    type: 'dating',
    status: 'verified',
  })
  const report = (who: Member) =>
    store('false_relationship_reports', { relationship_id, reported_by: who.id })
  // The call is returned without being awaited, so that a test can either read its error or let it
  // throw. Only the admin asks to end the relationship, as the comparison is with that very
  // object.
  const resolve = (who: Member, id: string) =>
    who.client.rpc('resolve_false_relationship_report', {
      report: id,
      verdict: 'resolved',
      note: 'False',
      end_relationship: who === admin,
    })

  const theirs = await report(moderator)
  const REFUSAL = "You can't decide about your own report."
  expect((await resolve(moderator, theirs)).error?.message).toBe(REFUSAL)
  // The colleague settles the report that its author was refused, without asking for an end. The
  // ended status below can therefore only come from the admin's call.
  await resolve(colleague, theirs).throwOnError()
  await resolve(admin, await report(admin)).throwOnError()
  const { rows } = await backend.pool.query('select status from relationships where id = $1', [
    relationship_id,
  ])
  expect(rows).toEqual([{ status: 'ended' }])
})

test('moderators decide neither what they reported nor messages of their own', async () => {
  const profile = { content_type: 'profile', reported_user_id: ben.id, reason: 'Other' }
  // Files the report through the member's own client, unlike the stored rows above, so the right
  // to report is exercised too.
  const file = async (who: Member) =>
    (
      await who.client
        .from('reported_content')
        .insert({ ...profile, reporter_id: who.id, status: 'pending' })
        .select('id')
        .single()
        .throwOnError()
    ).data.id
  const dismiss = async (who: Member, report: string) =>
    (await who.client.rpc('decide_report', { report, decision: 'dismiss' })).error?.message
  const [theirs, admins] = [await file(moderator), await file(admin)]
  expect(await dismiss(moderator, theirs)).toBe("You can't decide about your own report.")
  // Same report and same role as in the refusal above; only the author differs.
  expect(await dismiss(colleague, theirs)).toBeUndefined()
  expect(await dismiss(admin, admins)).toBeUndefined()

  const { data: conversation } = await ben.client.rpc('open_conversation', { other_id: moderator.id })
  const message = await store('messages', {
    conversation_id: conversation,
    sender_id: ben.id,
    receiver_id: moderator.id,
    content: 'You promised',
  })
  const report = (who: Member) =>
    who.client
      .from('reported_content')
      .insert({ reporter_id: who.id, content_type: 'message', content_id: message, reason: 'Other' })
  // Reporting opens a message to staff, so only its two sides can.
  expect((await report(colleague)).error?.message).toBe('This is no longer there.')
  await report(moderator).throwOnError()
  // Asks for the deleted rows back, because a row that policies hide from a deletion raises no
  // error. A refusal shows as an empty list, a success as one row.
  const remove = async (who: Member) =>
    (await who.client.from('messages').delete().eq('id', message).select('id')).data
  expect(await remove(moderator)).toEqual([])
  expect(await remove(colleague)).toHaveLength(1)
})

test('staff don’t learn who reported them or their relationship', async () => {
  const couple = await store('relationships', {
    user_id: moderator.id,
    partner_user_id: ben.id,
    type: 'dating',
    status: 'verified',
  })
  await ana.client.rpc('report_false_relationship', { relationship: couple }).throwOnError()
  await ana.client
    .from('reported_content')
    .insert({ reporter_id: ana.id, content_type: 'profile', reported_user_id: moderator.id, reason: 'Other' })
    .throwOnError()
  // Counts what a member can read in three tables. Row policies leave rows out silently, so hidden
  // ones count as 0 and don't fail. The last filter reads the relationship's id as text from
  // inside the JSON column.
  const seenBy = async (who: Member) => {
    const reports = who.client.from('reported_content').select('id').eq('reported_user_id', moderator.id)
    const couples = who.client.from('false_relationship_reports').select('id').eq('relationship_id', couple)
    const notices = who.client.from('notifications').select('id').eq('data->>relationshipId', couple)
    return (await Promise.all([reports, couples, notices])).map(({ data }) => data?.length)
  }
  expect(await seenBy(moderator)).toEqual([0, 0, 0])
  // The colleague's ones prove that the rows exist, so the zeros above are due to who is asking.
  expect(await seenBy(colleague)).toEqual([1, 1, 1])
})

test('moderators neither approve nor bill ads; an edited ad waits again', async () => {
  const ad = (who: Member) =>
    store('advertisements', { user_id: who.id, created_by: who.id, title: 'Rings', status: 'pending' })
  // With single(), an update that gives back no row becomes an error with null data.
  const change = (who: Member, id: string, changes: object) =>
    who.client.from('advertisements').update(changes).eq('id', id).select('status').single()
  const approval = { status: 'approved', billing_status: 'paid', active: true }

  // 42501 is PostgreSQL's code for insufficient privilege. Owning the ad doesn't let a moderator
  // approve it.
  expect((await change(moderator, await ad(moderator), approval)).error?.code).toBe('42501')
  expect((await change(admin, await ad(admin), approval)).data).toEqual({ status: 'approved' })

  const anas = await ad(ana)
  expect((await change(moderator, anas, approval)).data).toBeNull()
  await change(admin, anas, approval).throwOnError()
  // Ana sends only a link, yet the status comes back as pending, so the change itself undoes the
  // approval.
  expect((await change(ana, anas, { link_url: 'https://example.com' })).data).toEqual({ status: 'pending' })
})
