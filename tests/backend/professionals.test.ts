import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let counselor: string

beforeAll(async () => {
  backend = await startTestBackend()
  const { rows } = await backend.pool.query(`select id from professional_roles where name = 'Counselor'`)
  counselor = rows[0].id
})
afterAll(() => backend.stop())

/** Writes a row past all rights and answers its id. */
async function store(table: string, row: Record<string, unknown>): Promise<string> {
  const list = Object.keys(row)
  const { rows } = await backend.pool.query(
    `insert into ${table} (${list}) select ${list} from jsonb_populate_record(null::${table}, $1) returning id`,
    [row],
  )
  return rows[0].id
}

/** An approved professional who is in the app at this moment. */
async function professional(name: string, profile: Record<string, unknown> = {}, who?: Member) {
  const member = who ?? (await backend.member(name))
  const id = await store('professional_profiles', {
    user_id: member.id,
    role_id: counselor,
    full_name: name,
    approval_status: 'approved',
    ...profile,
  })
  await store('professional_status', { professional_id: id, status: 'online' })
  await member.client.rpc('stay_online').throwOnError()
  return { ...member, profile: id }
}

const session = (member: Member, profile: string, status: string) =>
  store('professional_sessions', {
    user_id: member.id,
    professional_id: profile,
    role_id: counselor,
    session_type: 'live_chat',
    status,
  })

describe('who is offered', () => {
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
    const role = await store('professional_roles', { name: 'Tester', category: 'Tests' })
    const inRole = (name: string, profile = {}) => professional(name, { role_id: role, ...profile })
    const plain = await inRole('Plain')
    const rated = await inRole('Rated', { rating_average: 4.5, review_count: 30, location: 'London, UK' })
    const full = await inRole('Full', { max_concurrent_sessions: 1 })
    const absent = await inRole('Absent')
    const blocker = await inRole('Blocker')
    await inRole('Paused', { is_active: false })
    await inRole('Suspended', { approval_status: 'suspended' })
    await professional('Client', { role_id: role }, client)
    await session(await backend.member('Other'), full.profile, 'active')
    await store('professional_sessions', {
      professional_id: plain.profile,
      session_type: 'offline_booking',
      status: 'confirmed',
    })
    await backend.pool.query(`update professional_status set status = 'offline' where professional_id = $1`, [
      absent.profile,
    ])
    await backend.pool.query('insert into blocked_users (blocker_id, blocked_id) values ($1, $2)', [
      blocker.id,
      client.id,
    ])

    const find = async (online: boolean) => {
      const args = { p_role_id: role, p_online_only: online, p_location: 'london' }
      const { data } = await client.client.rpc('find_professionals', args).throwOnError()
      return data as { profile: { full_name: string }; match_score: number; match_reasons: string[] }[]
    }
    const found = await find(false)
    expect(found.map(({ profile }) => profile.full_name)).toEqual(['Rated', 'Plain', 'Absent'])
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
    expect(found[0]?.profile).not.toHaveProperty('credential_documents')
    expect((await find(true)).map(({ profile }) => profile.full_name)).toEqual(['Rated', 'Plain'])
    expect(rated.profile).toBeTruthy()
  })
})

describe('reviews', () => {
  const review = async (author: Member, profile: string, isAnonymous: boolean, rating: number) => {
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
    await backend.pool.query(
      `update professional_reviews set moderation_status = 'approved' where session_id = $1`,
      [session_id],
    )
  }

  test('an anonymous one tells the professional its stars and text only, even one who is staff', async () => {
    const reviewed = await professional('Reviewed', {}, await backend.staff('super_admin', 'Reviewed'))
    const [named, hidden] = [await backend.member('Nora'), await backend.member('Hidden')]
    await review(hidden, reviewed.profile, true, 2)
    await review(named, reviewed.profile, false, 5)

    const { data } = await reviewed.client.rpc('received_reviews').throwOnError()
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
    for (const [table, columns] of [
      ['professional_reviews', '*'],
      ['professional_sessions', 'id, professional_reviews(*)'],
      ['professional_profiles', 'id, professional_reviews(*)'],
    ] as const) {
      const read = await reviewed.client.from(table).select(columns)
      expect(JSON.stringify(read.data)).not.toContain('"rating"')
    }

    const moderator = await backend.staff('moderator')
    const seen = await moderator.client
      .from('professional_reviews')
      .select('user_id')
      .eq('professional_id', reviewed.profile)
    expect(seen.data).toHaveLength(2)

    const { rows } = await backend.pool.query(
      'select rating_average::float, rating_count, review_count from professional_profiles where id = $1',
      [reviewed.profile],
    )
    expect(rows).toEqual([{ rating_average: 3.5, rating_count: 2, review_count: 2 }])
  })

  test('are written about ended sessions of one’s own only, and wait for staff', async () => {
    const reviewed = await professional('Reviewed')
    const [client, stranger] = [await backend.member('Client'), await backend.member('Stranger')]
    const attempt = async (who: Member, status: string, more = {}) => {
      const session_id = await session(client, reviewed.profile, status)
      const row = { session_id, professional_id: reviewed.profile, user_id: who.id, rating: 1, ...more }
      return (await who.client.from('professional_reviews').insert(row)).error?.code
    }
    expect(await attempt(stranger, 'ended')).toBe('42501')
    expect(await attempt(client, 'active')).toBe('42501')
    expect(await attempt(client, 'ended', { moderation_status: 'approved' })).toBe('42501')
    expect(await attempt(client, 'ended')).toBeUndefined()
    expect((await reviewed.client.rpc('received_reviews')).data).toEqual([])
  })
})

test('a role that somebody has can’t be deleted, and moderators can’t touch any', async () => {
  await professional('Holder')
  const remove = async (who: Member) =>
    (await who.client.from('professional_roles').delete().eq('id', counselor)).error?.code
  expect(await remove(await backend.staff('moderator'))).toBe('42501')
  expect(await remove(await backend.staff('admin'))).toBe('23503')
})
