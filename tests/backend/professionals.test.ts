/*
 * Checks the database side of the professional service: who is offered, reviews, applications,
 * availability, bookings, and what staff may decide. Rows that merely set a scene are written
 * through the pool past all rights, while the steps under test mostly go through a member's own
 * client, so that rights and functions answer as they would for the app. Tests make their own
 * members and professionals on one shared backend; where others' rows would disturb, they use a
 * role of their own or compare with counts taken from the database. Refusals are compared by
 * message or by Postgres error code.
 */
import { randomUUID } from 'node:crypto'
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
let counselor: string

beforeAll(async () => {
  backend = await startTestBackend()
  // This role is in the database from the start. Professionals and bookings below use it unless a
  // test names another.
  const { rows } = await backend.pool.query(`select id from professional_roles where name = 'Counselor'`)
  counselor = rows[0].id
})
afterAll(() => backend.stop())

const sql = (text: string, ...values: unknown[]) => backend.pool.query(text, values)

/** Writes a row past all rights and answers its id. */
async function store(table: string, row: Record<string, unknown>): Promise<string> {
  // The row's keys become the column list, and jsonb_populate_record casts each value to its
  // column's type, so lists, JSON and dates need no casts here. Columns that are not named are
  // left out of the insert and keep their defaults. Names go into the text as they are, so they
  // must come from the test itself.
  const list = Object.keys(row)
  const { rows } = await backend.pool.query(
    `insert into ${table} (${list}) select ${list} from jsonb_populate_record(null::${table}, $1) returning id`,
    [row],
  )
  return rows[0].id
}

/** An approved professional who is in the app at this moment. */
async function professional(name: string, profile: Record<string, unknown> = {}, who?: Member) {
  // Passing a member turns somebody who exists, such as staff, into a professional; the name alone
  // makes a new member.
  const member = who ?? (await backend.member(name))
  // The given profile is spread last, so it overrides the defaults, for instance the role or the
  // approval.
  const id = await store('professional_profiles', {
    user_id: member.id,
    role_id: counselor,
    full_name: name,
    approval_status: 'approved',
    ...profile,
  })
  await store('professional_status', { professional_id: id, status: 'online' })
  // The stored preference is not enough to count as online: it is weighed against the member's
  // last activity, which this call makes fresh.
  await member.client.rpc('stay_online').throwOnError()
  return { ...member, profile: id }
}

/**
 * Stored directly, so a session can start out in whatever status a test needs.
 */
const session = (member: Member, profile: string, status: string) =>
  store('professional_sessions', {
    user_id: member.id,
    professional_id: profile,
    role_id: counselor,
    session_type: 'live_chat',
    status,
  })

describe('who is offered', () => {
  // An automatic status follows activity: online at 0 idle minutes, away at 6, offline at 16. A
  // preference of away gives way to online after 5 idle minutes and stays away after 600. Busy is
  // kept as a manual choice, and what staff set holds even after 600 idle minutes.
  test.each([
    ['online', false, 0, 'online', 'automatic'],
    ['online', false, 6, 'away', 'automatic'],
    ['online', false, 16, 'offline', 'automatic'],
    ['away', false, 5, 'online', 'automatic'],
    ['away', false, 600, 'away', 'automatic'],
    ['busy', false, 0, 'busy', 'manual_override'],
    ['offline', true, 0, 'offline', 'admin_override'],
    ['online', true, 600, 'online', 'admin_override'],
  ])('%s (by staff: %s), idle for %i minutes: %s', async (preference, byStaff, idle, status, source) => {
    const member = await backend.member('Idle')
    // The member may or may not have a presence row yet; either way it ends as online with the
    // wanted idle time, so nothing but the idle time differs between cases.
    await backend.pool.query(
      `insert into user_status (user_id, status_type, last_active_at)
       values ($1, 'online', now() - make_interval(mins => $2))
       on conflict (user_id) do update set status_type = 'online', last_active_at = excluded.last_active_at`,
      [member.id, idle],
    )
    const { rows } = await backend.pool.query('select * from private.effective_status($1, $2, $3)', [
      member.id,
      preference,
      byStaff,
    ])
    expect(rows).toEqual([{ status, source, is_automatic: source === 'automatic' }])
  })

  // The start counts as quiet and the end does not. From 22:00 to 08:00 runs over midnight. 23:00
  // UTC is 18:00 in New York in January, hence not quiet. Equal ends make an empty span, seconds
  // are dropped and a missing zone counts as UTC. Unreadable times and unknown zones mean "not
  // quiet" rather than an error.
  test.each([
    ['22:00', '08:00', 'UTC', '23:00', true],
    ['22:00', '08:00', 'UTC', '08:00', false],
    ['22:00', '08:00', 'America/New_York', '23:00', false],
    ['09:00', '09:00', 'UTC', '09:00', false],
    ['09:00:30', '10:00', null, '09:00', true],
    ['', '', 'UTC', '09:00', false],
    ['soon', '10:00', 'UTC', '09:00', false],
    ['00:00', '23:59', 'Nowhere/Land', '09:00', false],
  ])('quiet from "%s" to "%s" in %s at %s UTC: %s', async (starts, ends, zone, time, expected) => {
    // A fixed day in January keeps the distance to New York at five hours, whenever the test is
    // run.
    const { rows } = await backend.pool.query('select private.is_quiet_hour($1, $2, $3, $4) as quiet', [
      starts,
      ends,
      zone,
      `2030-01-01T${time}Z`,
    ])
    expect(rows[0].quiet).toBe(expected)
  })

  test('the best first, and nobody who is busy enough, out of service or out of reach', async () => {
    const client = await backend.member('Client')
    // A role of its own keeps the professionals of other tests out of the lists below.
    const role = await store('professional_roles', { name: 'Tester', category: 'Tests' })
    const inRole = (name: string, profile = {}) => professional(name, { role_id: role, ...profile })
    const plain = await inRole('Plain')
    const rated = await inRole('Rated', { rating_average: 4.5, review_count: 30, location: 'London, UK' })
    const full = await inRole('Full', { max_concurrent_sessions: 1 })
    const absent = await inRole('Absent')
    const blocker = await inRole('Blocker')
    await inRole('Paused', { is_active: false })
    await inRole('Suspended', { approval_status: 'suspended' })
    // The client works in the same role, and must not be offered to themselves.
    await professional('Client', { role_id: role }, client)
    // One active session fills the limit of 1, so this professional drops out.
    await session(await backend.member('Other'), full.profile, 'active')
    // Plain has a confirmed booking and still has to be offered.
    await store('professional_sessions', {
      professional_id: plain.profile,
      session_type: 'offline_booking',
      status: 'confirmed',
    })
    // The helper made this one online; now the preference says offline. That puts them last in the
    // open search and out of the search for those online.
    await backend.pool.query(`update professional_status set status = 'offline' where professional_id = $1`, [
      absent.profile,
    ])
    await backend.pool.query('insert into blocked_users (blocker_id, blocked_id) values ($1, $2)', [
      blocker.id,
      client.id,
    ])

    const find = async (online: boolean) => {
      // The place is given in small letters and without the country, and still has to match
      // "London, UK".
      const args = { p_role_id: role, p_online_only: online, p_location: 'london' }
      const { data } = await client.client.rpc('find_professionals', args).throwOnError()
      return data as { profile: { full_name: string }; match_score: number; match_reasons: string[] }[]
    }
    const found = await find(false)
    expect(found.map(({ profile }) => profile.full_name)).toEqual(['Rated', 'Plain', 'Absent'])
    // The parts add up to 123. The reasons are compared as a whole list, order included.
    expect(found[0]).toMatchObject({
      match_score: 50 + 27 + 10 + 15 + 15 + 6,
      match_reasons: [
        'Currently online',
        'Highly rated',
        'Available now',
        'Experienced professional',
        'Local availability',
      ],
    })
    // Even the best match must not bring the professional's documents to a client.
    expect(found[0]?.profile).not.toHaveProperty('credential_documents')
    expect((await find(true)).map(({ profile }) => profile.full_name)).toEqual(['Rated', 'Plain'])
    expect(rated.profile).toBeTruthy()
  })
})

describe('reviews', () => {
  const review = async (author: Member, profile: string, isAnonymous: boolean, rating: number) => {
    // A review is accepted for an ended session of its author, so the session has to come first.
    const session_id = await session(author, profile, 'ended')
    const row = {
      session_id,
      professional_id: profile,
      user_id: author.id,
      rating,
      review_text: `From ${author.name}`,
      is_anonymous: isAnonymous,
    }
    await author.client.from('professional_reviews').insert(row).throwOnError()
    // Approving is a second change of the same row. Each call therefore makes two changes for
    // listeners, the insert and this update.
    await backend.pool.query(
      `update professional_reviews set moderation_status = 'approved' where session_id = $1`,
      [session_id],
    )
  }

  /** Every change of a review that somebody is told of, from now on. */
  const listen = async (who: Member) => {
    const changes: unknown[] = []
    const everything = { event: '*', schema: 'public', table: 'professional_reviews' } as const
    // The system message with status "ok" tells that database changes are now listened to. Going
    // on earlier could lose the first ones.
    await new Promise<void>(resolve =>
      who.client
        .channel('reviews')
        .on('postgres_changes', everything, change => changes.push(change))
        .on('system', {}, ({ status }) => status === 'ok' && resolve())
        .subscribe(),
    )
    // The same array goes on filling after it has been handed out, so the caller can watch it
    // grow.
    return changes
  }

  test('an anonymous one tells the professional its stars and text only, even one who is staff', async () => {
    // The reviewed professional holds a high staff role, which must not open a way to the author
    // of an anonymous review.
    const reviewed = await professional('Reviewed', {}, await backend.staff('super_admin', 'Reviewed'))
    const [named, hidden] = [await backend.member('Nora'), await backend.member('Hidden')]
    const moderator = await backend.staff('moderator')
    // Both have to listen before the first review is written.
    const [toldModerator, toldReviewed] = await Promise.all([listen(moderator), listen(reviewed)])
    await review(hidden, reviewed.profile, true, 2)
    await review(named, reviewed.profile, false, 5)

    const { data } = await reviewed.client.rpc('received_reviews').throwOnError()
    // Newest first, so the later review by Nora leads. The anonymous one lacks the session's date
    // as well as name and picture, since the date alone could tell who it was.
    expect(data).toMatchObject([
      { rating: 5, reviewer_name: 'Nora', session_date: expect.any(String) },
      {
        rating: 2,
        review_text: 'From Hidden',
        reviewer_name: null,
        reviewer_picture: null,
        session_date: null,
      },
    ])
    // The table is tried directly and as an embedded part of sessions and of profiles, because an
    // embedded read is another way to the same rows.
    for (const [table, columns] of [
      ['professional_reviews', '*'],
      ['professional_sessions', 'id, professional_reviews(*)'],
      ['professional_profiles', 'id, professional_reviews(*)'],
    ] as const) {
      const read = await reviewed.client.from(table).select(columns)
      // A refused read has null as its data, which passes here too. The quotes make this look for
      // the exact field and not for names that merely begin with the word.
      expect(JSON.stringify(read.data)).not.toContain('"rating"')
    }

    // Two reviews with two changes each make 4. An empty list for the professional says something
    // only after the moderator has been told of all of them.
    while (toldModerator.length < 4) await new Promise(resolve => setTimeout(resolve, 20))
    expect(toldReviewed).toEqual([])
    await Promise.all([moderator, reviewed].map(({ client }) => client.removeAllChannels()))

    // Staff still see both authors, the anonymous one included.
    const seen = await moderator.client
      .from('professional_reviews')
      .select('user_id')
      .eq('professional_id', reviewed.profile)
    expect(seen.data).toHaveLength(2)

    // The driver hands numeric columns over as text, hence the cast to float. The stars are 2 and
    // 5, so the average is 3.5.
    const { rows } = await backend.pool.query(
      'select rating_average::float, rating_count, review_count from professional_profiles where id = $1',
      [reviewed.profile],
    )
    expect(rows).toEqual([{ rating_average: 3.5, rating_count: 2, review_count: 2 }])
  })

  test('are written about ended sessions of one’s own only, and wait for staff', async () => {
    const reviewed = await professional('Reviewed')
    const [client, stranger] = [await backend.member('Client'), await backend.member('Stranger')]
    // The session belongs to the client whoever writes the review, so passing the stranger tests a
    // review of somebody else's session. The answer is the error code, or undefined when the row
    // was accepted.
    const attempt = async (who: Member, status: string, more = {}) => {
      const session_id = await session(client, reviewed.profile, status)
      const row = { session_id, professional_id: reviewed.profile, user_id: who.id, rating: 1, ...more }
      return (await who.client.from('professional_reviews').insert(row)).error?.code
    }
    expect(await attempt(stranger, 'ended')).toBe('42501')
    expect(await attempt(client, 'active')).toBe('42501')
    // The session would allow this review; it is refused because its author tries to approve it as
    // well.
    expect(await attempt(client, 'ended', { moderation_status: 'approved' })).toBe('42501')
    expect(await attempt(client, 'ended')).toBeUndefined()
    // The accepted review waits for staff, so the professional does not see it yet.
    expect((await reviewed.client.rpc('received_reviews')).data).toEqual([])
  })
})

test('clients learn who their professional is, and nothing else of the profile', async () => {
  const [paul, client, stranger] = [
    await professional('Paul', { quiet_hours_start: '22:00' }),
    await backend.member('Client'),
    await backend.member('Stranger'),
  ]
  await session(client, paul.profile, 'ended')
  const profileFor = async (who: Member) =>
    (await who.client.from('professional_profiles').select('quiet_hours_start').eq('id', paul.profile)).data
  const own = [{ quiet_hours_start: '22:00' }]
  // The client is refused without an error: rows they have no right to are simply not there.
  expect(await Promise.all([paul, await backend.staff('moderator'), client].map(profileFor))).toEqual([
    own,
    own,
    [],
  ])

  const known = async (who: Member) => (await who.client.from('session_professionals').select()).data
  // Having had a session is what lets the client see this row, with its id, member and name. The
  // stranger had none and gets nothing.
  expect(await known(client)).toEqual([{ id: paul.profile, user_id: paul.id, full_name: 'Paul' }])
  expect(await known(stranger)).toEqual([])
  // A client who can't read the profile itself can still reach the name through their session. The
  // joins are picked by the names of their foreign keys.
  const { data: booked } = await client.client.from('professional_sessions').select(
    `professional:session_professionals!professional_sessions_professional_id_fkey(
         full_name, user:users!professional_profiles_user_id_fkey(full_name))`,
  )
  expect(booked).toEqual([{ professional: { full_name: 'Paul', user: { full_name: 'Paul' } } }])
})

test('a role that somebody has can’t be deleted, and moderators can’t touch any', async () => {
  // Makes sure that somebody holds the role, otherwise the admin's attempt would meet no obstacle.
  await professional('Holder')
  const remove = async (who: Member) =>
    (await who.client.from('professional_roles').delete().eq('id', counselor)).error?.code
  // The two fail for different reasons: 42501 means that the moderator lacks the right, while
  // 23503 means that the admin has it but a row still refers to the role.
  expect(await remove(await backend.staff('moderator'))).toBe('42501')
  expect(await remove(await backend.staff('admin'))).toBe('23503')
})

/**
 * Oldest first, so at(-1) in the tests is the latest notice.
 */
const saidTo = async (who: Member) =>
  (await who.client.from('notifications').select('title, message, data').order('created_at')).data ?? []

/**
 * Turns a call into one text: the error's message, or "done" when there was none. A refusal is
 * thereby an answer to compare and not an exception.
 */
const message = async (call: PromiseLike<{ error: { message: string } | null }>) =>
  (await call).error?.message ?? 'done'

describe('applications', () => {
  // Two things here must not be stored as sent: the spaces around the bio, and the applicant's own
  // claim that a document is verified. The path carries the applicant's id, which the check of the
  // folder depends on.
  const details = (who: Member, file = 'licence.pdf') => ({
    bio: ' Ten years of practice ',
    credentials: ['LMFT'],
    credentialDocuments: [{ type: 'pdf', url: `professional-credentials/${who.id}/${file}`, verified: true }],
  })
  // The cast lets a test send incomplete details that the typed client would not accept.
  const apply = (who: Member, given: object) =>
    who.client.rpc('apply_as_professional', { p_role_id: counselor, p_details: given as never })

  test('a new one takes the place of the one that waits, and keeps its documents', async () => {
    const [ana, moderator] = [await backend.member('Ana'), await backend.staff('moderator')]
    const first = await apply(ana, details(ana)).throwOnError()
    const second = await apply(ana, details(ana, 'diploma.pdf')).throwOnError()
    // The second application has replaced the first, so the first id can't be decided any more.
    expect(
      await message(moderator.client.rpc('approve_professional_application', { p_id: first.data })),
    ).toMatch('no longer there')
    const reject = { p_id: second.data, p_reason: 'The licence has expired.' }
    await moderator.client.rpc('reject_professional_application', reject).throwOnError()
    expect(
      await message(moderator.client.rpc('approve_professional_application', { p_id: second.data })),
    ).toMatch('already been rejected')
    expect((await saidTo(ana)).at(-1)?.message).toMatch('The licence has expired.')

    const third = await apply(ana, details(ana)).throwOnError()
    // Two at the same moment.
    const approve = () => moderator.client.rpc('approve_professional_application', { p_id: third.data })
    // The approval that comes second is answered as done, not as an error.
    expect(await Promise.all([message(approve()), message(approve())])).toEqual(['done', 'done'])
    // Expects exactly one row, so two approvals at once must not have made two profiles.
    const { data } = await ana.client.from('professional_profiles').select().single()
    expect(data).toMatchObject({
      full_name: 'Ana',
      bio: 'Ten years of practice',
      credential_documents: [{ url: `professional-credentials/${ana.id}/licence.pdf`, verified: false }],
      approval_status: 'approved',
    })

    // What is changed afterwards is looked at again, as it is now.
    const change = { p_role_id: counselor, p_details: { ...details(ana), bio: 'Changed' } }
    // The name is changed before the profile is sent in again, and the profile has to take it over
    // then.
    await ana.client.from('users').update({ full_name: 'Ana Silva' }).eq('id', ana.id).throwOnError()
    await ana.client.rpc('resubmit_professional_profile', change).throwOnError()
    // The moderator names the version they looked at by its updated_at. The one read before the
    // change is refused and the fresh one accepted, so nobody approves what they have not seen.
    const again = (p_seen_at: string) =>
      message(moderator.client.rpc('approve_professional', { p_id: data?.id as string, p_seen_at }))
    expect(await again(data?.updated_at as string)).toMatch('has changed')
    const changed = await ana.client
      .from('professional_profiles')
      .select('updated_at, full_name, approval_status')
      .single()
    expect(changed.data).toMatchObject({ full_name: 'Ana Silva', approval_status: 'pending' })
    expect(await again(changed.data?.updated_at as string)).toBe('done')
  })

  test('name files of the applicant’s own folder only, and are decided by other staff', async () => {
    const [eve, moderator] = [await backend.member('Eve'), await backend.staff('moderator')]
    // Eve names a file in the moderator's folder.
    expect(await message(apply(eve, details(moderator)))).toMatch('upload your documents')
    expect(await message(apply(eve, {}))).toMatch('requires credentials')
    const own = await apply(moderator, details(moderator)).throwOnError()
    // Eve is refused as no staff, the moderator because the application is their own.
    for (const who of [eve, moderator]) {
      expect(await message(who.client.rpc('approve_professional_application', { p_id: own.data }))).not.toBe(
        'done',
      )
    }
  })

  test('their documents are read by their owner and staff', async () => {
    const [ana, eve, moderator] = [
      await backend.member('Ana'),
      await backend.member('Eve'),
      await backend.staff('moderator'),
    ]
    const files = (who: Member) => who.client.storage.from('professional-credentials')
    // Within the bucket the path begins with the bucket's name again, followed by the owner's id.
    const path = `professional-credentials/${ana.id}/1.pdf`
    const pdf = new Blob(['%PDF'], { type: 'application/pdf' })
    expect((await files(eve).upload(path, pdf)).error).toBeTruthy()
    expect((await files(ana).upload(path, pdf)).error).toBeNull()
    // Links for 60 seconds are asked for by owner, moderator and another member in turn; the last
    // gets none.
    const opened = await Promise.all([ana, moderator, eve].map(who => files(who).createSignedUrl(path, 60)))
    expect(opened.map(({ data }) => Boolean(data?.signedUrl))).toEqual([true, true, false])
  })
})

test('the app asks who of a role is best, and whether they could take one more session', async () => {
  const role = await store('professional_roles', { name: 'Guide', category: 'Tests' })
  await professional('Second', { role_id: role })
  // The rating puts this one ahead, and the limit of 1 lets a single session take them out again.
  const best = await professional('First', { role_id: role, rating_average: 4, max_concurrent_sessions: 1 })
  // Both modules export a canProfessionalAcceptSession. One is spread and the other kept under a
  // key of its own, otherwise one would replace the other. The first answers true or false, the
  // second also gives a reason.
  const app = await openApp(backend, 'Client', {
    modules: () => ({
      ...(require('#/state/professionals/matching') as typeof import('#/state/professionals/matching')),
      acceptance:
        require('#/state/professionals/acceptance') as typeof import('#/state/professionals/acceptance'),
    }),
  })
  const { getBestMatchForRole, canProfessionalAcceptSession, acceptance } = app.extra
  expect((await getBestMatchForRole(role))?.profile.full_name).toBe('First')
  expect(await canProfessionalAcceptSession(best.profile)).toBe(true)

  // One running session reaches the limit: the best match passes to the next in the role.
  await session(await backend.member('Other'), best.profile, 'active')
  expect((await getBestMatchForRole(role))?.profile.full_name).toBe('Second')
  expect(await canProfessionalAcceptSession(best.profile)).toBe(false)
  expect(await acceptance.canProfessionalAcceptSession(best.profile)).toEqual({
    canAccept: false,
    reason: 'Maximum concurrent sessions reached',
  })
  // A role that nobody has gives null and no error.
  expect(await getBestMatchForRole(randomUUID())).toBeNull()

  const log = jest.spyOn(console, 'error').mockImplementation()
  // This app belongs to an ordinary member, and enforcing is for admins. The call must log the
  // refusal and not throw.
  await acceptance.enforceQuietHoursForAllProfessionals()
  expect(log).toHaveBeenCalledWith('Error enforcing quiet hours:', expect.anything())
  log.mockRestore()
  await app.close()
})

describe('availability', () => {
  // Valid as it stands, so a refusal comes from what a case replaces. At most 10 sessions are
  // allowed, hence 11.
  const usual = { p_status: 'busy', p_online: true, p_in_person: true, p_max_sessions: 4 }
  test.each([
    [{ p_timezone: 'Mars/Base' }, 'no time zone'],
    [{ p_quiet_start: '25:00', p_quiet_end: '08:00' }, 'times like 22:00'],
    [{ p_rate: -1 }, 'valid rate'],
    [{ p_max_sessions: 11 }, 'between 1 and 10'],
    [{ p_quiet_start: '', p_quiet_end: '', p_rate: 12.5 }, 'done'],
  ])('%j: %s', async (given, expected) => {
    const ana = await professional('Ana')
    expect(await message(ana.client.rpc('save_professional_availability', { ...usual, ...given }))).toMatch(
      expected,
    )
  })

  test('counts as busy in quiet hours, on the own screen as for members', async () => {
    // The end is not part of the quiet hours, so the minute 23:59 itself is not quiet.
    const ana = await professional('Ana', { quiet_hours_start: '00:00', quiet_hours_end: '23:59' })
    const client = await backend.member('Client')
    // Quiet but for one minute before midnight.
    const isQuiet = new Date().toISOString().slice(11, 16) !== '23:59'
    const status = isQuiet ? 'busy' : 'online'
    const own = () =>
      ana.client.rpc('effective_professional_status', { p_preference: 'online' }).single().throwOnError()
    expect((await own()).data).toEqual({
      status,
      is_automatic: true,
      source: isQuiet ? 'quiet_hours' : 'automatic',
    })
    // Other tests have left professionals of their own, so many are asked for and this one is
    // picked by id.
    const { data: found } = await client.client.rpc('find_professionals', { p_limit: 50 }).throwOnError()
    expect(
      found.find(({ profile }: { profile: { id: string } }) => profile.id === ana.profile),
    ).toMatchObject({
      status,
    })
    const reason = async (who: Member) =>
      (await who.client.rpc('why_professional_cannot_accept', { p_id: ana.profile }).throwOnError()).data
    // Null means that nothing stands in the way of a session.
    expect(await reason(client)).toBe(isQuiet ? 'Professional is in quiet hours' : null)

    const preference = async () =>
      (await ana.client.from('professional_status').select('status').single()).data?.status
    expect(await message(client.client.rpc('enforce_quiet_hours'))).toMatch('Only admins')
    expect(await preference()).toBe('online')
    // Until now the quiet hours changed what was shown while the stored preference stayed online;
    // the admin's run writes the status into the row.
    await (await backend.staff('admin')).client.rpc('enforce_quiet_hours').throwOnError()
    expect(await preference()).toBe(status)

    await sql('insert into blocked_users (blocker_id, blocked_id) values ($1, $2)', ana.id, client.id)
    // The answer after a block is worded as for a professional who is gone, so the client does not
    // learn of the block.
    expect(await reason(client)).toBe('Professional not found or inactive')
  })

  test('makes the status where there is none, and leaves what staff set', async () => {
    const ana = await professional('Ana')
    const saved = async () => {
      await ana.client.rpc('save_professional_availability', usual).throwOnError()
      return (await ana.client.from('professional_status').select('status').single()).data?.status
    }
    // Without a row to update, saving has to make one.
    await backend.pool.query('delete from professional_status where professional_id = $1', [ana.profile])
    expect(await saved()).toBe('busy')
    await backend.pool.query(
      `update professional_status set status = 'offline', status_override = true where professional_id = $1`,
      [ana.profile],
    )
    // Saving succeeds without an error, yet the status that staff have fixed remains.
    expect(await saved()).toBe('offline')
  })
})

describe('bookings', () => {
  // Fractions work too: 24.4 hours is 24 hours and 24 minutes from now.
  const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()
  // Each call draws a new id, so two calls are two bookings. Sending the same object again is a
  // repeat of one booking.
  const booking = (profile: string, given = {}) => ({
    p_id: randomUUID(),
    p_professional_id: profile,
    p_role_id: counselor,
    p_start: inHours(24),
    p_minutes: 60,
    p_location_type: 'video',
    ...given,
  })
  const pair = async () => {
    const pro = await professional('Paula Pro', { pricing_info: { rate: 40, unit: 'hour' } })
    return { pro, client: await backend.member('Carl Client') }
  }

  test('go from new to completed, each step told to the other side', async () => {
    const { pro, client } = await pair()
    // Sent twice under one id. Both calls succeed, but there is one row to read and one "New
    // Booking" notice at the end.
    const request = booking(pro.profile)
    // An answer got lost.
    await Promise.all([0, 1].map(() => client.client.rpc('book_professional', request).throwOnError()))
    const read = async (who: Member) =>
      (
        await who.client
          .from('professional_sessions')
          .select(
            `status, user_id, conversation_id, booking_fee_amount, booking_fee_currency, payment_status,
             reschedule_requested_by`,
          )
          .eq('id', request.p_id)
          .single()
          .throwOnError()
      ).data
    // The rate of 40 an hour for 60 minutes gives 40. The pricing names no currency, and the
    // booking is in USD.
    expect(await read(pro)).toMatchObject({
      status: 'scheduled',
      user_id: client.id,
      booking_fee_amount: 40,
      booking_fee_currency: 'USD',
      payment_status: 'pending',
    })
    // Booking ties the session to a conversation of exactly these two. Both lists are sorted
    // because the order of participants does not matter.
    const { rows } = await backend.pool.query('select participant_ids from conversations where id = $1', [
      (await read(client))?.conversation_id,
    ])
    expect(rows[0].participant_ids.sort()).toEqual([client.id, pro.id].sort())

    const p_id = request.p_id
    expect(await message(client.client.rpc('confirm_booking', { p_id }))).toMatch('Only the professional')
    expect(await message(pro.client.rpc('complete_booking', { p_id }))).toMatch('confirm this booking first')
    // The professional confirms the start they have seen. 25 hours is not the stored start, so it
    // counts as moved in the meantime.
    const confirm = (p_seen_start: string) =>
      message(pro.client.rpc('confirm_booking', { p_id, p_seen_start }))
    expect(await confirm(inHours(25))).toMatch('moved to another time')
    expect(await confirm(request.p_start)).toBe('done')
    const move = { p_id, p_start: inHours(48), p_reason: 'I am ill' }
    await pro.client.rpc('reschedule_booking', move).throwOnError()
    // A move by the professional keeps the booking confirmed and records which side asked for it.
    expect(await read(client)).toMatchObject({ status: 'confirmed', reschedule_requested_by: 'professional' })
    await pro.client.rpc('complete_booking', { p_id }).throwOnError()
    expect(await message(client.client.rpc('cancel_booking', { p_id }))).toMatch('already been completed')

    // Notices go to the other side alone: the professional hears of the booking, the client of the
    // three steps that the professional took.
    expect((await saidTo(pro)).map(({ title }) => title)).toEqual(['New Booking'])
    expect((await saidTo(client)).map(({ title }) => title)).toEqual([
      'Booking Confirmed',
      'Booking Moved',
      'Booking Completed',
    ])
  })

  // Each case spoils one value of a good request. An address made of a space counts as missing,
  // and the random role is not the professional's.
  test.each([
    [{ p_minutes: 0 }, 'valid duration'],
    [{ p_start: inHours(-1) }, 'future date'],
    [{ p_location_type: 'in_person', p_address: ' ' }, 'enter an address'],
    [{ p_role_id: randomUUID() }, 'professional role'],
  ])('%j is refused: %s', async (given, reason) => {
    const { pro, client } = await pair()
    expect(await message(client.client.rpc('book_professional', booking(pro.profile, given)))).toMatch(reason)
  })

  test('are not made with oneself, across a block or out of service, nor changed by others', async () => {
    const { pro, client } = await pair()
    const other = await backend.member('Other')
    const request = booking(pro.profile)
    await client.client.rpc('book_professional', request).throwOnError()
    for (const call of ['confirm_booking', 'cancel_booking', 'complete_booking'] as const) {
      expect(await message(other.client.rpc(call, { p_id: request.p_id }))).toMatch('not yours')
    }
    // The id exists already but belongs to the client. For somebody else it must not pass as a
    // repeat that succeeded.
    expect(await message(other.client.rpc('book_professional', request))).toMatch('Failed to create')
    expect(await message(pro.client.rpc('book_professional', booking(pro.profile)))).toMatch('yourself')
    await pro.client
      .from('blocked_users')
      .insert({ blocker_id: pro.id, blocked_id: client.id })
      .throwOnError()
    expect(await message(client.client.rpc('book_professional', booking(pro.profile)))).toMatch(
      "can't be booked",
    )
    const move = { p_id: request.p_id, p_start: inHours(30) }
    // After the block the booking can no longer be moved, but the client must still be able to get
    // out of it.
    expect(await message(client.client.rpc('reschedule_booking', move))).toMatch("can't reach")
    expect(await message(client.client.rpc('cancel_booking', { p_id: request.p_id }))).toBe('done')
  })

  const block = (by: Member, whom: Member) =>
    by.client.from('blocked_users').insert({ blocker_id: by.id, blocked_id: whom.id }).throwOnError()

  // Each case brings the step that ends the professional's access. The steps answer different
  // things, so the result is unknown and merely awaited.
  test.each<[string, (pro: Member, client: Member, p_id: string) => unknown]>([
    ['the client blocked them', (pro, client) => block(client, pro)],
    ['they blocked the client', (pro, client) => block(pro, client)],
    ['they are banned', pro => sql('update users set banned_at = now() where id = $1', pro.id)],
    [
      'the client is banned',
      (_, client) => sql('update users set banned_at = now() where id = $1', client.id),
    ],
    [
      'they are suspended',
      pro => sql(`update professional_profiles set approval_status = 'suspended' where user_id = $1`, pro.id),
    ],
    ['it is cancelled', (_, client, p_id) => client.client.rpc('cancel_booking', { p_id }).throwOnError()],
    [
      'it is over',
      (_pro, _client, p_id) =>
        sql(
          `update professional_sessions set scheduled_date = now() - interval '2 hours 1 minute' where id = $1`,
          p_id,
        ),
    ],
  ])('show the professional where the client lives until %s', async (_when, happen) => {
    const { pro, client } = await pair()
    const told = {
      location_address: '5 Elm Street',
      location_notes: 'Third floor',
      booking_notes: 'I am afraid',
    }
    const request = booking(pro.profile, {
      p_location_type: 'in_person',
      p_address: told.location_address,
      p_location_notes: told.location_notes,
      p_notes: told.booking_notes,
    })
    await client.client.rpc('book_professional', request).throwOnError()
    // Answers the error code if there is one, else the first row, or undefined when the member
    // sees no row at all.
    const read = async (who: Member, from = 'session_details') => {
      const { data, error } = await who.client
        .from(from)
        .select('location_address, location_notes, booking_notes')
        .eq('id', request.p_id)
      return error?.code ?? data?.[0]
    }
    expect(await read(await backend.member('Other'))).toBeUndefined()
    expect(await read(pro)).toEqual(told)
    // These columns can't be read from the table itself, even by the booking's professional;
    // session_details is the way to them, and it decides when to show them.
    expect(await read(pro, 'professional_sessions')).toBe('42501')
    await happen(pro, client, request.p_id)
    // The row itself stays visible, just without the three texts. The client goes on seeing what
    // they wrote.
    expect(await read(pro)).toEqual({ location_address: null, location_notes: null, booking_notes: null })
    expect(await read(client)).toEqual(told)
  })

  test('name nobody to somebody across a block, whatever they call themselves', async () => {
    const threat = 'I know where you live'
    const { pro, client } = await pair()
    // Two hours apart, so that the one-hour bookings do not overlap. One is cancelled by the
    // client, one by the professional, and the third by the professional's account going away.
    const [first, second, third] = [24, 26, 28].map(hours =>
      booking(pro.profile, { p_start: inHours(hours) }),
    )
    for (const one of [first, second, third]) await client.client.rpc('book_professional', one).throwOnError()
    await block(pro, client)
    // Both take a threat as their name after the block. A notice that quoted the name would carry
    // it across.
    await sql('update users set full_name = $2 where id = $1', client.id, threat)
    await sql('update professional_profiles set full_name = $2 where id = $1', pro.profile, threat)
    await client.client.rpc('cancel_booking', { p_id: first?.p_id }).throwOnError()
    await pro.client.rpc('cancel_booking', { p_id: second?.p_id }).throwOnError()
    await sql('delete from auth.users where id = $1', pro.id)
    // Exactly two notices: the second booking and the third. The client's own cancellation of the
    // first brings them none.
    expect((await saidTo(client)).map(({ message }) => message)).toEqual([
      'Your professional has cancelled your booking.',
      'Your professional no longer works on Tethervow. Your booking is cancelled.',
    ])

    // A fresh pair for the other direction, as the first professional is gone: here it is the
    // client who leaves.
    const other = await pair()
    await other.client.client.rpc('book_professional', booking(other.pro.profile)).throwOnError()
    await block(other.pro, other.client)
    await sql('update users set full_name = $2 where id = $1', other.client.id, threat)
    await sql('delete from auth.users where id = $1', other.client.id)
    expect((await saidTo(other.pro)).at(-1)?.message).toBe(
      'A member has left Tethervow. Their booking with you is cancelled.',
    )
  })

  test('of one client with one professional never overlap', async () => {
    const { pro, client } = await pair()
    const book = (who: Member, hours: number, p_id = randomUUID()) =>
      message(who.client.rpc('book_professional', booking(pro.profile, { p_id, p_start: inHours(hours) })))
    // 24.4 and 23.6 are 24 minutes to either side of 24, and 48 minutes from each other, so any
    // two of the three overlap and one alone can win.
    const atOnce = await Promise.all([book(client, 24), book(client, 24.4), book(client, 23.6)])
    expect(atOnce.filter(answer => answer === 'done')).toHaveLength(1)
    const later = randomUUID()
    expect(await book(client, 48, later)).toBe('done')
    // 36 seconds after the booking at 48 has ended.
    expect(await book(client, 49.01)).toBe('done')
    // Another client may book the same professional for the same time.
    expect(await book(await backend.member('Other'), 24)).toBe('done')
    const move = (hours: number) =>
      message(pro.client.rpc('reschedule_booking', { p_id: later, p_start: inHours(hours) }))
    // 49.5 falls into the booking that began at 49.01. 47.5 overlaps nothing but the old time of
    // the booking being moved, which must not stand in its own way.
    expect(await move(49.5)).toMatch('already a booking between')
    expect(await move(47.5)).toBe('done')
  })

  test('belong to the conversation that the member names, if it is theirs', async () => {
    const { pro, client } = await pair()
    const friend = await backend.member('Friend')
    const open = async (who: Member, other: Member) =>
      (await who.client.rpc('open_conversation', { other_id: other.id }).throwOnError()).data
    const bookedIn = async (p_conversation_id: string, hours: number) => {
      const request = booking(pro.profile, { p_conversation_id, p_start: inHours(hours) })
      await client.client.rpc('book_professional', request).throwOnError()
      const { rows } = await sql(
        'select conversation_id from professional_sessions where id = $1',
        request.p_id,
      )
      return rows[0].conversation_id
    }
    const mine = await open(client, friend)
    // The conversation is with a friend and not with the professional; being the client's own is
    // enough.
    expect(await bookedIn(mine, 24)).toBe(mine)
    // The client is not part of this conversation, so the booking falls back to the one between
    // client and professional.
    expect(await bookedIn(await open(friend, pro), 48)).toBe(await open(client, pro))
  })

  test('tell the two in which time zone the other lives, while they have something to attend', async () => {
    const { pro, client } = await pair()
    for (const [who, time_zone] of [
      [pro, 'America/New_York'],
      [client, 'Europe/London'],
    ] as const)
      await who.client.from('user_settings').update({ time_zone }).eq('user_id', who.id).throwOnError()
    const { p_id, ...rest } = booking(pro.profile)
    await client.client.rpc('book_professional', { p_id, ...rest }).throwOnError()
    const toldTo = async (who: Member) =>
      (await who.client.from('session_details').select('others_time_zone').eq('id', p_id).single()).data
        ?.others_time_zone
    const admin = await backend.staff('admin')
    // Each side gets the other's zone. The admin is neither side and gets null.
    expect([await toldTo(client), await toldTo(pro), await toldTo(admin)]).toEqual([
      'America/New_York',
      'Europe/London',
      null,
    ])
    await client.client.rpc('cancel_booking', { p_id }).throwOnError()
    expect([await toldTo(client), await toldTo(pro)]).toEqual([null, null])
  })

  test('can’t be made, moved and cancelled in a loop', async () => {
    const { pro, client } = await pair()
    // Two answers a round, for booking and moving. Five rounds fill the first ten places, so index
    // 10 is the sixth booking, the one refused.
    const answers: string[] = []
    for (let times = 0; times < 6; times += 1) {
      const request = booking(pro.profile)
      const { p_id } = request
      answers.push(await message(client.client.rpc('book_professional', request)))
      answers.push(await message(client.client.rpc('reschedule_booking', { p_id, p_start: inHours(30) })))
      await client.client.rpc('cancel_booking', { p_id })
    }
    expect(answers.slice(0, 10)).toEqual(Array(10).fill('done'))
    expect(answers[10]).toMatch('many bookings with this person today')
    // Five rounds with three notices each: booked, moved and cancelled. The refused round adds
    // none.
    expect((await saidTo(pro)).length).toBe(15)
  })

  test('stay with whoever is left when the other side goes', async () => {
    const { pro, client } = await pair()
    const [kept, left] = [booking(pro.profile), booking(pro.profile, { p_notes: 'Private' })]
    const gone = await backend.member('Gone')
    await client.client.rpc('book_professional', kept).throwOnError()
    await gone.client.rpc('book_professional', left).throwOnError()
    // Deleting the conversation must not take the booking with it; its status is still read at the
    // end.
    await backend.pool.query('delete from conversations where lower_id = $1 or higher_id = $1', [client.id])

    await backend.pool.query('delete from auth.users where id = $1', [gone.id])
    const ofPro = await pro.client.from('session_details').select('status, booking_notes').eq('id', left.p_id)
    // The professional keeps the cancelled booking, but the notes written by the member who left
    // are gone.
    expect(ofPro.data).toEqual([{ status: 'cancelled', booking_notes: null }])
    expect((await saidTo(pro)).at(-1)?.message).toMatch('Gone has left')

    await backend.pool.query('delete from auth.users where id = $1', [pro.id])
    const ofClient = await client.client.from('professional_sessions').select('status').eq('id', kept.p_id)
    expect(ofClient.data).toEqual([{ status: 'cancelled' }])
    expect((await saidTo(client)).at(-1)?.message).toMatch('Your booking is cancelled')
  })
})

test('staff who delete a profile call its bookings off, and both sides hear of it', async () => {
  const [paul, client] = [await professional('Paul'), await backend.member('Client')]
  const moderator = await backend.staff('moderator')
  const booked = await store('professional_sessions', {
    user_id: client.id,
    professional_id: paul.profile,
    role_id: counselor,
    session_type: 'offline_booking',
    status: 'confirmed',
    scheduled_date: new Date(Date.now() + 3_600_000).toISOString(),
  })
  await moderator.client.rpc('delete_professional_profile', { p_id: paul.profile }).throwOnError()
  const { data } = await client.client.from('professional_sessions').select('status').eq('id', booked)
  expect(data).toEqual([{ status: 'cancelled' }])
  expect((await saidTo(client)).map(({ title }) => title)).toEqual(['Booking Cancelled'])
  // Paul hears of the deletion alone and gets no extra notice for the booking that went with it.
  expect((await saidTo(paul)).map(({ title }) => title)).toEqual(['Professional Profile Deleted'])
})

test('reviews are moderated once, by other staff, and figures are for admins', async () => {
  // The professional is a moderator too, so the refusal below comes from the review being about
  // them and not from a missing role.
  const pro = await professional('Pro', {}, await backend.staff('moderator', 'Pro'))
  const moderator = await backend.staff('moderator')
  const review = await store('professional_reviews', { professional_id: pro.profile, rating: 4 })
  const moderate = (who: Member, p_status = 'approved') =>
    message(who.client.rpc('moderate_professional_review', { p_id: review, p_status }))
  expect(await moderate(pro)).toMatch("can't moderate")
  expect(await moderate(await backend.member('Member'))).toMatch('Only staff')
  expect(await moderate(moderator)).toBe('done')
  // The first decision stands, even against the same moderator with another answer.
  expect(await moderate(moderator, 'rejected')).toMatch('already been approved')

  expect(await message(moderator.client.rpc('professional_figures'))).toMatch('Only admins')
  const admin = await backend.staff('admin')
  const { data } = await admin.client.rpc('professional_figures').single().throwOnError()
  // Other tests have left sessions, so the expected figures are counted here instead of being
  // fixed. Both "ended" and "completed" count as completed.
  const { rows } = await backend.pool.query(
    `select count(*)::int as total_sessions,
       count(*) filter (where status in ('ended', 'completed'))::int as completed_sessions
     from professional_sessions`,
  )
  // Keeps the comparison from passing on 0 equal to 0; it relies on sessions left by earlier
  // tests.
  expect(rows[0].completed_sessions).toBeGreaterThan(0)
  expect(data).toMatchObject({ ...rows[0], total_escalations: 0 })
})

test('a moderator approves an admin’s profile, and can’t take it away', async () => {
  const { profile: p_id } = await professional('Pro', {}, await backend.staff('admin', 'Pro'))
  const moderator = await backend.staff('moderator')
  const attempts = {
    suspend_professional: { p_id },
    set_professional_service: { p_id, p_is_active: false },
    delete_professional_profile: { p_id },
  }
  for (const [name, args] of Object.entries(attempts)) {
    // The name is compared along with the message, so a failure shows which call it was.
    expect([name, await message(moderator.client.rpc(name, args))]).toEqual([
      name,
      'You cannot modify users with equal or higher role than yours',
    ])
  }
  await (await backend.staff('super_admin')).client.rpc('suspend_professional', { p_id }).throwOnError()
  const approve = async () => {
    // Read as text because a JavaScript Date keeps milliseconds and Postgres microseconds; a
    // shortened time would not match the stored version.
    const { rows } = await backend.pool.query(
      'select updated_at::text as p_seen_at from professional_profiles where id = $1',
      [p_id],
    )
    return message(moderator.client.rpc('approve_professional', { p_id, ...rows[0] }))
  }
  expect(await approve()).toMatch(/^Somebody with a higher role decided this/)
  // The refusal hangs on who decided last, not on whose profile it is. With the moderator entered
  // there, the same call goes through for the admin's profile.
  await backend.pool.query('update professional_profiles set approved_by = $2 where id = $1', [
    p_id,
    moderator.id,
  ])
  expect(await approve()).toBe('done')
})

test('a suspension stays with who imposed it when the profile is changed', async () => {
  const pro = await professional('Pro')
  const [admin, moderator] = [await backend.staff('admin'), await backend.staff('moderator')]
  await admin.client.rpc('suspend_professional', { p_id: pro.profile }).throwOnError()
  // Changed twice, because the second change starts from a profile that is already pending. Who
  // suspended it must be remembered through both.
  for (const bio of ['Better', 'Best']) {
    const change = {
      p_role_id: counselor,
      p_details: { bio, credentials: ['LMFT'], credentialDocuments: [] } as never,
    }
    await pro.client.rpc('resubmit_professional_profile', change).throwOnError()
  }
  const { data } = await pro.client.from('professional_profiles').select().single().throwOnError()
  expect(data.approval_status).toBe('pending')
  // The current version, so the moderator's refusal can't come from an outdated view. The admin
  // succeeds with the same arguments at the end.
  const ask = { p_id: pro.profile, p_seen_at: data.updated_at }
  for (const call of [
    moderator.client.rpc('approve_professional', ask),
    moderator.client.rpc('suspend_professional', { p_id: pro.profile }),
    moderator.client.rpc('delete_professional_profile', { p_id: pro.profile }),
  ])
    expect(await message(call)).toMatch(/^Somebody with a higher role decided this/)
  expect(await message(admin.client.rpc('approve_professional', ask))).toBe('done')
})

test('a new column of a profile reaches no client until it is listed', async () => {
  // One connection is held for the whole test, since begin and rollback have to reach the same
  // session; pool.query might pick another each time.
  const client = await backend.pool.connect()
  try {
    await client.query('begin')
    await client.query("alter table professional_profiles add private_note text default 'between us'")
    // Builds a profile row in memory from JSON and passes it to the function, so nothing has to be
    // stored.
    const { rows } = await client.query(
      `select private.public_profile(jsonb_populate_record(null::professional_profiles,
         '{"full_name": "Dr. Ada Quill", "private_note": "between us"}')) as shown`,
    )
    expect(rows[0].shown).toMatchObject({ full_name: 'Dr. Ada Quill' })
    expect(rows[0].shown).not.toHaveProperty('private_note')
  } finally {
    // Adding a column is undone by a rollback in Postgres, so the table is as before for others.
    // It runs even when an expectation fails, and before the connection goes back to the pool.
    await client.query('rollback')
    client.release()
  }
})
