/*
 * Exercises dating as the database enforces it: who is discovered, who may like, match and ask for
 * a date, and what suspension, blocks and age do to all of that. Tests act through the clients of
 * members and staff, whose calls are subject to the rules under test, and reach around them with
 * `sql` to arrange states or look at rows directly. A match needs a like from both sides, and a
 * date request needs a match, so many tests begin with two likes. One backend serves all tests and
 * rows stay behind, which is why tests that compare whole discovery results first delete the
 * profiles.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'
import { openApp } from '../member'

let backend: TestBackend
beforeAll(async () => {
  backend = await startTestBackend()
})
afterAll(() => backend.stop())

/**
 * Goes straight to the database pool and not through a member's client, so it can bring about what
 * the functions refuse, such as a date that already lies in the past.
 */
const sql = async (query: string, ...values: unknown[]) => (await backend.pool.query(query, values)).rows

/** A member with a dating profile. Without other wishes: 30 years old, and shown to everybody. */
async function dater(name: string, profile: Record<string, unknown> = {}) {
  const one = await backend.member(name)
  // The given profile is spread last, so its age replaces 30, even when it is null. A refused
  // insert throws here, before it can distort a later expectation.
  await one.client
    .from('dating_profiles')
    .insert({ user_id: one.id, age: 30, ...profile })
    .throwOnError()
  return one
}

/**
 * Without options the wishes stored in the seeker's own profile apply; an option takes the place
 * of the stored wish for that one call.
 */
const discover = async (who: Member, options = {}) => {
  const { data } = await who.client.rpc('discover_dating_profiles', options).throwOnError()
  return data as { profiles: { user_id: string; user: { full_name: string } }[]; hasMore: boolean }
}
/**
 * Sorted, so that expectations don't depend on the order of discovery. Expected lists therefore
 * have to be alphabetical.
 */
const names = async (who: Member, options = {}) =>
  (await discover(who, options)).profiles.map(({ user }) => user.full_name).sort()

/**
 * Doesn't throw, since many tests look at the refusal. The request is sent when the result is
 * awaited, so a call without `await` would do nothing.
 */
const like = (who: Member, whom: Member, super_like = false) =>
  who.client.rpc('like_dating_profile', { member: whom.id, super_like })
/**
 * Oldest first, which lets a test take the latest notice with `at(-1)`.
 */
const noticesOf = async (who: Member) =>
  (
    await sql('select type, title, message from notifications where user_id = $1 order by created_at', who.id)
  ).map(({ title, message }) => `${title}: ${message}`)

// Wishes about gender count in both directions: 'For men' is a woman and still isn't offered to a
// woman looking for women. Whoever states no wish is offered, whoever doesn't tell their gender
// isn't.
describe('discovery', () => {
  // Each case holds the seeker's profile, the others by name, and who is left. Of the range 25 to
  // 35, 25 itself belongs to it, 24 doesn't, and an unknown age is left out. The underscore in
  // 'a_b' has to stand for itself; as a wildcard of LIKE it would let 'acb' through. Near is about
  // 13 kilometres away. Far is only 0.6 degrees further east, but at this latitude that makes
  // about 40 kilometres, more than the 30 allowed.
  test.each([
    [
      'age',
      { age: 30, age_range_min: 25, age_range_max: 35 },
      { Young: { age: 24 }, Fits: { age: 25 }, Ageless: { age: null } },
      ['Fits'],
    ],
    [
      'city and country, whatever signs they have',
      { location_city: 'a_b', location_country: 'Peru' },
      {
        Fits: { location_city: 'New A_B town', location_country: 'PERU' },
        Elsewhere: { location_city: 'acb', location_country: 'Peru' },
      },
      ['Fits'],
    ],
    [
      'distance; whoever has no place stays',
      { location_latitude: 52.5, location_longitude: 13.4, max_distance_km: 30 },
      {
        Near: { location_latitude: 52.6, location_longitude: 13.5 },
        Far: { location_latitude: 52.5, location_longitude: 14 },
        Nowhere: {},
      },
      ['Near', 'Nowhere'],
    ],
    [
      'what both are looking for',
      { gender: 'female', looking_for: 'women' },
      {
        Open: { gender: 'female', looking_for: 'everyone' },
        Silent: { gender: 'female' },
        'For men': { gender: 'female', looking_for: 'men' },
        Man: { gender: 'male' },
        Discreet: { gender: 'prefer_not_to_say' },
      },
      ['Open', 'Silent'],
    ],
  ])('asks for %s', async (_what, own, others, expected) => {
    // Profiles of the previous case would otherwise turn up among the results.
    await sql('delete from dating_profiles')
    const seeker = await dater('Seeker', own)
    for (const [name, profile] of Object.entries(others)) await dater(name, profile)
    expect(await names(seeker)).toEqual(expected)
  })

  test('the app can ask by other filters than the stored ones', async () => {
    await sql('delete from dating_profiles')
    const seeker = await dater('Seeker', {
      location_city: 'Lima',
      location_country: 'Peru',
      looking_for: 'men',
    })
    const inRome = { location_city: 'Rome', location_country: 'Italy', age: 40, gender: 'female' }
    const [latitude, longitude] = [41.9, 12.5]
    const place = { location_latitude: latitude, location_longitude: longitude }
    // Each of the others departs from Fits in a single point, so a filter that is ignored shows up
    // as one extra name. Far lies one degree further east, about 83 kilometres at this latitude,
    // against the 30 asked for.
    const others = {
      Fits: {},
      Young: { age: 38 },
      Old: { age: 42 },
      'In Oslo': { location_city: 'Oslo' },
      'In Malta': { location_country: 'Malta' },
      Man: { gender: 'male' },
      Far: { location_longitude: 13.5 },
    }
    for (const [name, profile] of Object.entries(others))
      await dater(name, { ...inRome, ...place, ...profile })
    // The module is required inside a function, so it loads when `openApp` calls for it and not
    // together with this file.
    const app = await openApp(backend, seeker, {
      modules: () => require('#/features/dating/discovery') as typeof import('#/features/dating/discovery'),
    })
    const filters = {
      minAge: 39,
      maxAge: 41,
      maxDistance: 30,
      locationCity: 'rome',
      locationCountry: 'italy',
    }
    const ask = async (wishes?: object) =>
      (await app.extra.getDatingDiscovery(wishes)).profiles.map(({ user }) => user?.full_name)
    expect(await ask({ ...filters, latitude, longitude, lookingFor: 'women' })).toEqual(['Fits'])
    // Without wishes the stored ones are back in force: men in Lima, where nobody lives.
    expect(await ask()).toEqual([])
    await app.close()
  })

  test('offers nobody who was liked, passed, blocked, banned, suspended or limited, and pages through the rest', async () => {
    await sql('delete from dating_profiles')
    const seeker = await dater('Seeker')
    // `Promise.all` keeps the order of its input, so each variable holds the member of its name
    // although the profiles are created at the same time.
    const [liked, passed, blocked, blocker, banned, limited, paused] = await Promise.all(
      ['Liked', 'Passed', 'Blocked', 'Blocker', 'Banned', 'Limited', 'Paused'].map(name => dater(name)),
    )
    await like(seeker, liked as Member)
    await seeker.client
      .from('dating_passes')
      .insert({ passer_id: seeker.id, passed_id: passed?.id })
      .throwOnError()
    // A block works both ways: one of these was blocked by the seeker, the other did the blocking.
    for (const [from, to] of [
      [seeker, blocked],
      [blocker, seeker],
    ])
      await from?.client
        .from('blocked_users')
        .insert({ blocker_id: from.id, blocked_id: to?.id })
        .throwOnError()
    await sql('update users set banned_at = now() where id = $1', banned?.id)
    await sql('update dating_profiles set admin_limited = true where user_id = $1', limited?.id)
    await sql('update dating_profiles set is_active = false where user_id = $1', paused?.id)
    expect(await names(seeker)).toEqual([])
    // Asking for passed members again lifts that one exclusion and none of the others.
    expect(await names(seeker, { include_passed: true })).toEqual(['Passed'])

    for (let i = 0; i < 25; i++) await dater(`Number ${i}`)
    // Of the 25 new profiles a page takes 20. The next page is asked for by naming the members
    // already held, not by an offset, which leaves 25 - 20 = 5 and nothing after them.
    const first = await discover(seeker)
    const held = first.profiles.map(({ user_id }) => user_id)
    expect([first.profiles.length, first.hasMore]).toEqual([20, true])
    // The same question gives the same page in the same order; pages would overlap or leave gaps
    // otherwise.
    expect((await discover(seeker)).profiles).toEqual(first.profiles)
    const rest = await discover(seeker, { held })
    expect([rest.profiles.length, rest.hasMore]).toEqual([5, false])

    // Somebody from the end of the second page, so that coming first afterwards can only be due to
    // the boost that is still running.
    const last = rest.profiles[4]?.user_id
    await sql(
      `insert into dating_usage_tracking (user_id, feature_name, period_end) values ($1, 'boost', now() + interval '1 minute')`,
      last,
    )
    expect((await discover(seeker)).profiles[0]?.user_id).toBe(last)
  })
})

test('nobody learns where somebody lives or what staff noted', async () => {
  await sql('delete from dating_profiles')
  const home = { location_latitude: 48.137154, location_longitude: 11.576124 }
  const [seeker, other] = [
    await dater('Seeker', { location_latitude: 48, location_longitude: 11 }),
    await dater('Other', home),
  ]
  // The seeker is some 45 kilometres away, so the distance has to be raised for Other to be
  // certain to appear. Other is the only other profile left, hence `profiles[0]`.
  const { profiles } = await discover(seeker, { max_distance: 500 })
  const { data: opened } = await seeker.client.rpc('get_dating_profile', { member: other.id })
  for (const shown of [profiles[0], opened]) {
    // Makes sure that there is a profile to look at: the search for forbidden text below would
    // also pass on null.
    expect(shown).toMatchObject({ age: 30 })
    // Looks through the whole text, nested parts included, for the first digits of the home and
    // for names of fields that would give away a place, a distance or a note by staff.
    expect(JSON.stringify(shown)).not.toMatch(/48\.1|11\.5|admin_|latitude|distance/)
  }
  const rows = (who: Member, columns: string) =>
    who.client.from('dating_profiles').select(columns).eq('user_id', other.id)
  // Another member's row is filtered out without an error, while admins do see the row but are
  // refused the columns of its place.
  expect((await rows(seeker, 'id')).data).toEqual([])
  const admin = await backend.staff('admin')
  expect((await rows(admin, 'id')).data).toHaveLength(1)
  for (const column of ['location_latitude', 'near_longitude'])
    expect((await rows(admin, column)).error?.code).toBe('42501')
  // The owner alone is shown to get the exact coordinates back.
  expect((await other.client.rpc('get_dating_profile')).data).toMatchObject(home)
})
test("whoever asks from everywhere, for as long as they like, doesn't learn where somebody lives to 5 kilometres", async () => {
  await sql('delete from dating_profiles')
  // 15 kilometres apart, in opposite corners of one square.
  const homes = { Anna: [48.1002, 11.5462], Zoe: [48.1997, 11.6942] }
  const place = ([location_latitude, location_longitude]: number[]) => ({
    location_latitude,
    location_longitude,
  })
  // Eve gets no place of her own yet; `reach` gives her one as it goes along.
  const [eve, anna] = [await dater('Eve'), await dater('Anna', place(homes.Anna))]
  await dater('Zoe', place(homes.Zoe))

  /** How far Eve can pretend to go in one direction and still finds somebody: to 50 metres. */
  const reach = async (name: string, max_distance: number, north: number, east: number) => {
    // Halves the gap between an offset that finds the member and one that doesn't, taking for
    // granted that a whole degree is too far. The gap shrinks from 1 to 1/2048 in 11 rounds. A
    // result of 0 means that no probe found anybody.
    let [found, lost] = [0, 1]
    while (lost - found > 0.0005) {
      const degrees = (found + lost) / 2
      // The distance is a filter of her own as well as a question.
      const at = { latitude: 48.15 + north * degrees, longitude: 11.62 + east * degrees }
      // Switches between the two ways of asking as the search proceeds: 0.25 leaves 0.05 and moves
      // Eve's stored place, 0.75 leaves 0.15 and passes the place as an option. Both have to give
      // equally little away.
      const own = degrees % 0.2 < 0.1
      if (own)
        await eve.client
          .from('dating_profiles')
          .update(place([at.latitude, at.longitude]))
          .eq('user_id', eve.id)
      const seen = await names(eve, own ? { max_distance } : { ...at, max_distance })
      if (seen.includes(name)) found = degrees
      else lost = degrees
    }
    return found
  }
  // Ten edges, from five directions at a small and a large distance. With 11 rounds each, one call
  // makes 110 discoveries and the three calls below 330, which is what the longer time limit is
  // for.
  const locate = async (name: string) => {
    const edges = []
    for (const distance of [1, 25])
      for (const [north, east] of [
        [1, 0],
        [-1, 0],
        [0, 1],
        [0, -1],
        [0.7, 0.7],
      ] as const)
        edges.push(await reach(name, distance, north, east))
    return edges
  }
  const learned = await locate('Anna')
  // Every search has to have found Anna at least once. Two lists of zeros would be equal too and
  // prove nothing.
  expect(Math.min(...learned)).toBeGreaterThan(0)
  // Exactly equal, not merely close: from outside, the two homes can't be told apart.
  expect(await locate('Zoe')).toEqual(learned)

  // A phone places the same home a little differently each day, also beyond the square's corner.
  const [latitude, longitude] = homes.Anna as [number, number]
  // Moves the home by about 110 metres to the south and 150 to the west. If the answers changed on
  // crossing an edge, the change itself would tell that the home lies close to it.
  await anna.client
    .from('dating_profiles')
    .update(place([latitude - 0.001, longitude - 0.002]))
    .eq('user_id', anna.id)
    .throwOnError()
  expect(await locate('Anna')).toEqual(learned)

  // Neighbours find one another, wherever in their square they live.
  for (const [name, [latitude, longitude]] of Object.entries(homes))
    expect(await names(eve, { latitude, longitude, max_distance: 1 })).toContain(name)
}, 60_000)

// JSON has no number for infinity, but Postgres reads the word 'Infinity' as one, so it has to be
// refused as a value. The other cases are lists with the wrong shape inside.
test.each([
  { location_latitude: 38.7, location_longitude: 'Infinity' },
  { prompts: { question: 'Why?' } },
  { prompts: [null] },
  { prompts: [{ question: { text: 'Why?' }, answer: '' }] },
  { interests: [null] },
  { values: [['Honesty'], ['Humour']] },
])('a profile holds nothing that stops whoever comes across it, such as %j', async more => {
  const eve = await backend.member('Eve')
  // Inserted by hand because `dater` would throw on the refusal expected here.
  const { error } = await eve.client.from('dating_profiles').insert({ user_id: eve.id, age: 30, ...more })
  // Code 23514 is a violated check constraint: the table itself refuses the row, whichever way it
  // is written.
  expect(error?.code).toBe('23514')
})

describe('likes', () => {
  test('two who like each other at the same moment match once, and both are told', async () => {
    const [ana, ben] = [await dater('Ana'), await dater('Ben')]
    // Ana's like is sent twice on purpose. Whichever request completes the pair reports the match;
    // the other two must not, and there must be no second row.
    const answers = await Promise.all([like(ana, ben), like(ben, ana), like(ana, ben)])
    expect(answers.filter(({ data }) => (data as { isMatch: boolean }).isMatch)).toHaveLength(1)
    const matches = () => sql('select * from dating_matches where $1 in (user1_id, user2_id)', ana.id)
    expect(await matches()).toHaveLength(1)
    expect(await noticesOf(ana)).toContain("It's a Match!: You and Ben liked each other!")
    expect(await noticesOf(ben)).toContain("It's a Match!: You and Ana liked each other!")

    const [match] = await matches()
    const stranger = await dater('Stranger')
    const unmatch = (who: Member) => who.client.rpc('unmatch_dating_member', { match: match.id })
    // A stranger hears the same as if there were no such match, and so doesn't learn that it
    // exists.
    expect((await unmatch(stranger)).error?.message).toBe('Match not found')
    expect((await unmatch(ben)).error).toBeNull()
    // Neither a new profile nor another like brings the two together again.
    await ana.client.rpc('delete_dating_profile').throwOnError()
    await ana.client.from('dating_profiles').insert({ user_id: ana.id, age: 30 }).throwOnError()
    expect((await like(ana, ben)).error?.message).toBe("This member isn't available.")
    expect((await ana.client.from('dating_matches').select()).data).toEqual([])
    // Nor are the two shown to one another any more.
    expect((await ana.client.rpc('get_dating_profile', { member: ben.id })).data).toBeNull()
    expect((await ana.client.from('received_dating_likes').select()).data).toEqual([])
  })

  test('a like becomes a super like without a second notice', async () => {
    const [ana, ben] = [await dater('Ana'), await dater('Ben')]
    await like(ana, ben)
    // The second like changes the first one in place. A plain like afterwards doesn't turn the
    // super like back.
    expect((await like(ana, ben, true)).data).toMatchObject({ isMatch: false, like: { is_super_like: true } })
    expect((await like(ana, ben)).data).toMatchObject({ like: { is_super_like: true } })
    // Compares the whole list, so three calls must have left exactly one notice.
    expect(await noticesOf(ben)).toEqual(['New Like: Ana liked you!'])
  })

  test('whoever starts afresh to like somebody again tells them nothing new', async () => {
    const [ana, ben] = [await dater('Ana'), await dater('Ben')]
    await like(ana, ben)
    await ana.client.rpc('delete_dating_profile').throwOnError()
    await ana.client.from('dating_profiles').insert({ user_id: ana.id, age: 30 }).throwOnError()
    // The new like is accepted, so the silence towards Ben doesn't come from a refusal. What he
    // was told has to outlast Ana's profile.
    expect((await like(ana, ben)).error).toBeNull()
    expect(await noticesOf(ben)).toEqual(['New Like: Ana liked you!'])
  })

  test('a profile that is switched off opens only to whom its owner liked', async () => {
    const [ana, ben, eve] = [await dater('Ana'), await dater('Ben'), await dater('Eve')]
    await like(ana, ben)
    await ana.client.from('dating_profiles').update({ is_active: false }).eq('user_id', ana.id).throwOnError()
    const open = async (who: Member) => (await who.client.rpc('get_dating_profile', { member: ana.id })).data
    // Eve, whom Ana never liked, gets null. Ben was liked and needs to see who it was, and the
    // owner can open her own profile at any rate.
    expect([await open(eve), await open(ben), await open(ana)]).toEqual([
      null,
      expect.anything(),
      expect.anything(),
    ])
    // The like given earlier still counts, so Ben can complete the match while Ana is switched
    // off.
    expect((await like(ben, ana)).data).toMatchObject({ isMatch: true })
  })

  // Each case brings about one obstacle, given the liker first and the liked member second. In the
  // first case the parameters are swapped: the liked member is the one who blocks.
  test.each<[string, (liker: Member, liked: Member) => Promise<unknown>]>([
    [
      'somebody who blocked them',
      (a, b) => sql('insert into blocked_users (blocker_id, blocked_id) values ($2, $1)', a.id, b.id),
    ],
    [
      'anybody while suspended',
      a => sql('update dating_profiles set admin_suspended = true where user_id = $1', a.id),
    ],
    ['anybody while banned', a => sql('update users set banned_at = now() where id = $1', a.id)],
    ['anybody without an age', a => sql('update dating_profiles set age = null where user_id = $1', a.id)],
    [
      'anybody as a minor',
      a => sql(`update users set date_of_birth = now() - interval '17 years' where id = $1`, a.id),
    ],
    [
      'whoever switched their profile off',
      (_a, b) => sql('update dating_profiles set is_active = false where user_id = $1', b.id),
    ],
    ['a banned member', (_a, b) => sql('update users set banned_at = now() where id = $1', b.id)],
  ])('nobody likes %s', async (_what, arrange) => {
    const [liker, liked] = [await dater('Liker'), await dater('Liked')]
    await arrange(liker, liked)
    expect((await like(liker, liked)).error?.code).toBe('42501')
    // A select without columns still returns one empty object for each row, so an empty list means
    // that no like was stored.
    expect(await sql('select from dating_likes where liker_id = $1', liker.id)).toEqual([])
  })
})

test('dating is for adults', async () => {
  // Young states an age below 18, whereas Hidden states 25 against a date of birth 17 years ago.
  // The date of birth decides then, and 18 itself is old enough.
  const [young, hidden] = [await backend.member('Young'), await backend.member('Hidden')]
  await sql(`update users set date_of_birth = now() - interval '17 years' where id = $1`, hidden.id)
  const add = (who: Member, age: number) =>
    who.client.from('dating_profiles').insert({ user_id: who.id, age })
  expect((await add(young, 17)).error?.code).toBe('22023')
  expect((await add(hidden, 25)).error?.code).toBe('22023')
  expect((await add(young, 18)).error).toBeNull()
})

test("whose date of birth turns out to be a minor's disappears from dating, and staff can still suspend them", async () => {
  await sql('delete from dating_profiles')
  // Young ends up with a match, a like that Adult hasn't answered, and a waiting date request, so
  // that each list checked below would have something to show.
  const [young, adult, match] = [await dater('Young'), await dater('Adult'), await dater('Match')]
  await like(young, match)
  await like(match, young)
  await like(young, adult)
  const details = { date_title: 'Tea', date_location: 'Here', date_time: '2030-01-01T18:00:00Z' }
  await match.client.rpc('create_date_request', { recipient: young.id, details }).throwOnError()
  // Members can enter such a date themselves. The way back is closed to them, as the attempts
  // further down show.
  await young.client.from('users').update({ date_of_birth: '2015-01-01' }).eq('id', young.id).throwOnError()

  // Young is gone from discovery; Match, who is only connected to her, stays.
  expect(await names(adult)).toEqual(['Match'])
  expect((await adult.client.from('received_dating_likes').select()).data).toEqual([])
  for (const [who, whom] of [
    [adult, young],
    [young, adult],
  ] as const) {
    expect((await who.client.rpc('get_dating_profile', { member: whom.id })).data).toBeNull()
    expect((await like(who, whom)).error?.code).toBe('42501')
  }
  const asked = await match.client.rpc('create_date_request', { recipient: young.id, details })
  expect(asked.error?.message).toBe('Dating is for adults.')

  // Both sides lose sight of everything that ties them together. Likes are narrowed to those the
  // other one gave, and the list's name is compared along with its rows so that a failure says
  // which list it was.
  for (const [who, whom] of [
    [match, young],
    [young, match],
  ] as const)
    for (const [list, of] of [
      ['own_dating_matches', {}],
      ['dating_matches', {}],
      ['dating_likes', { liker_id: whom.id }],
      ['received_dating_likes', {}],
      ['dating_date_requests', {}],
    ] as const)
      expect([list, (await who.client.from(list).select().match(of)).data]).toEqual([list, []])

  // No way back leads through the date of birth, except through admins.
  for (const date_of_birth of [null, '1990-01-01', '2015-01-02'])
    expect(
      (await young.client.from('users').update({ date_of_birth }).eq('id', young.id)).error?.message,
    ).toMatch(/under 18/)
  const admin = await backend.staff('admin')
  const correct = (who: Member, born: string) =>
    who.client.rpc('correct_date_of_birth', { member: young.id, born })
  // The member can't use the correction meant for staff either, and staff can't enter a date in
  // the future.
  expect((await correct(young, '1990-01-01')).error?.code).toBe('42501')
  expect((await correct(admin, '2090-01-01')).error?.code).toBe('22023')
  expect((await correct(admin, '1990-01-01')).error).toBeNull()
  // The match is back after the correction, so it had been hidden and not deleted.
  expect((await match.client.from('own_dating_matches').select()).data).toHaveLength(1)
  expect((await correct(admin, '2015-01-01')).error).toBeNull()

  // The owner still gets her own profile while she counts as a minor, and its id is what the
  // suspension needs.
  const { data: own } = await young.client.rpc('get_dating_profile')
  const decision = { profile: own.id, decision: 'suspend' }
  expect((await admin.client.rpc('moderate_dating_profile', decision)).error).toBeNull()
})

test('a suspension outlasts the profile, and only staff of higher rank decide', async () => {
  const [member, admin, moderator] = [
    await dater('Rude'),
    await backend.staff('admin'),
    await backend.staff('moderator'),
  ]
  const profile = async () => (await member.client.rpc('get_dating_profile')).data
  // `seen` is the time of suspension that the deciding person had on their screen. Left out, it is
  // the current one; null is a value of its own and says that no suspension was seen. Hence the
  // comparison with undefined instead of `??`, which would treat both alike.
  const decide = async (who: Member, decision: string, seen?: string | null) => {
    const { id, admin_suspended_at } = await profile()
    const verdict = {
      profile: id,
      decision,
      reason: 'Rude',
      seen: seen === undefined ? admin_suspended_at : seen,
    }
    return who.client.rpc('moderate_dating_profile', verdict)
  }
  expect((await decide(moderator, 'suspend')).error?.code).toBe('42501')
  expect((await decide(member, 'unsuspend')).error?.code).toBe('42501')
  // Keeps the time of the first suspension, to present it later as an outdated view.
  const { admin_suspended_at: first } = (await decide(admin, 'suspend').then(({ data }) => data)) ?? {}
  // Lists that are older than what a colleague decided since.
  expect((await decide(admin, 'suspend', null)).error?.message).toMatch('A colleague has decided')
  expect((await decide(admin, 'unsuspend')).error).toBeNull()
  expect((await decide(admin, 'suspend')).error).toBeNull()
  // The profile is suspended again, as it was in the first view, but at another time. Comparing
  // the mere state would miss that two decisions lie in between.
  expect((await decide(admin, 'unsuspend', first)).error?.message).toMatch('A colleague has decided')
  const activate = () =>
    member.client.from('dating_profiles').update({ is_active: true }).eq('user_id', member.id)
  expect((await activate()).error?.message).toBe('Your dating profile is suspended.')

  // Neither a new profile nor the departure of the admin who decided lifts the suspension. The
  // reason stays, while the reference to that admin becomes null.
  await member.client.rpc('delete_dating_profile').throwOnError()
  await admin.client.rpc('delete_user_account').throwOnError()
  await member.client.from('dating_profiles').insert({ user_id: member.id, age: 30 }).throwOnError()
  expect(await profile()).toMatchObject({
    is_active: false,
    admin_suspended: true,
    admin_suspended_by: null,
    admin_suspended_reason: 'Rude',
  })
  const other = await backend.staff('admin')
  // Lifting the suspension also switches the profile on again.
  expect((await decide(other, 'unsuspend')).data).toMatchObject({ is_active: true, admin_suspended: false })
  // Paused by its member, which is no suspension to lift.
  await member.client.from('dating_profiles').update({ is_active: false }).eq('user_id', member.id)
  expect((await decide(other, 'unsuspend')).data).toMatchObject({ is_active: false })
})

test('lists of matches, likes and dates show the own ones without whom is blocked or banned, to admins too', async () => {
  const admin = await backend.staff('admin')
  await admin.client.from('dating_profiles').insert({ user_id: admin.id, age: 30 }).throwOnError()
  const [ana, ben, cleo] = [await dater('Ana'), await dater('Ben'), await dater('Cleo')]
  // Every pair gets a match, likes in both directions and a date request. Ana and Ben form a pair
  // without the admin, which must not appear in the admin's lists despite their rank.
  for (const [one, other] of [
    [admin, ana],
    [admin, ben],
    [admin, cleo],
    [ana, ben],
  ] as const) {
    await like(one, other)
    // The second like makes the match, without which the request for a date below would be
    // refused.
    await like(other, one)
    const details = { date_title: 'Tea', date_location: 'Here', date_time: '2030-01-01T18:00:00Z' }
    await other.client.rpc('create_date_request', { recipient: one.id, details }).throwOnError()
  }
  await ben.client.from('blocked_users').insert({ blocker_id: ben.id, blocked_id: admin.id }).throwOnError()
  await sql('update users set banned_at = now() where id = $1', cleo.id)

  // Names, for each list, where the other person is found. The last one spells out the foreign
  // key, as a request refers to users twice, as sender and as recipient, and the join would be
  // ambiguous.
  const lists = {
    own_dating_matches: 'matched_user',
    received_dating_likes: 'liker',
    dating_date_requests: 'from_user:users!dating_date_requests_from_user_id_fkey(full_name)',
  }
  for (const [list, person] of Object.entries(lists)) {
    const { data } = await admin.client.from(list).select(person).throwOnError()
    // Each row has the person as its only property, under a name that differs from list to list.
    // Taking the values makes the three lists comparable.
    const people = (data as unknown as Record<string, { full_name: string }>[]).flatMap(Object.values)
    // Ben is missing because of his block, Cleo because of her ban. A second Ana or a Ben would
    // come from the pair the admin has no part in.
    expect([list, people.map(({ full_name }) => full_name)]).toEqual([list, ['Ana']])
  }
})

test('a date is asked for, changed and answered once, by whom it concerns', async () => {
  const [ana, ben, eve] = [await dater('Ana'), await dater('Ben'), await dater('Eve')]
  await like(ana, ben)
  await like(ben, ana)
  const details = { date_title: 'Dinner', date_location: 'Harbour', date_time: '2030-01-01T18:00:00Z' }
  const ask = (who: Member, recipient: string) =>
    who.client.rpc('create_date_request', { recipient, details })
  expect((await ask(eve, ben.id)).error?.message).toMatch(/^Match not found/)
  const { data: request } = await ask(ana, ben.id).throwOnError()
  // Duration and number of people weren't given, so these are the defaults.
  expect(request).toMatchObject({ status: 'pending', date_duration_hours: 2, number_of_people: 2 })

  const change = (who: Member, changes: object) =>
    who.client.rpc('update_date_request', { request: request.id, details: changes })
  const answer = (who: Member) =>
    who.client.rpc('respond_to_date_request', { request: request.id, answer: 'accepted' })
  expect((await change(ben, { date_title: 'x' })).error?.code).toBe('42501')
  // Of the three changes only the title takes effect. Otherwise the sender could accept in the
  // recipient's place or pass the request on to somebody else.
  expect(
    (await change(ana, { date_title: 'Lunch', status: 'accepted', to_user_id: eve.id })).data,
  ).toMatchObject({
    date_title: 'Lunch',
    status: 'pending',
    to_user_id: ben.id,
  })
  // Whoever asks can't answer, and whoever is asked answers once. After that the request can't be
  // changed either, not even by an empty change.
  expect((await answer(ana)).error?.code).toBe('42501')
  expect((await answer(ben)).data).toMatchObject({ status: 'accepted' })
  expect((await answer(ben)).error?.message).toBe('Date request has already been responded to')
  expect((await change(ana, {})).error?.message).toBe('Can only update pending date requests')
  expect(await noticesOf(ana)).toContain('Date Request Accepted!: Ben accepted your date request.')
})

test('a date is accepted as it was read, and unmatching cancels what is still ahead', async () => {
  const [ana, ben] = [await dater('Ana'), await dater('Ben')]
  await like(ana, ben)
  await like(ben, ana)
  const details = { date_title: 'Dinner', date_location: 'Harbour', date_time: '2090-01-01T18:00:00Z' }
  const ask = async () =>
    (await ana.client.rpc('create_date_request', { recipient: ben.id, details }).throwOnError()).data.id
  const read = async (request: string) =>
    (await ben.client.from('dating_date_requests').select().eq('id', request).single().throwOnError()).data
  // Gives the message of a refusal, or undefined if the date was accepted. `seen` is the
  // `updated_at` of the version that Ben has read.
  const accept = async (request: string, seen: string) =>
    (await ben.client.rpc('respond_to_date_request', { request, answer: 'accepted', seen })).error?.message

  const request = await ask()
  // Read before Ana moves the date to another place, so that its time stamp belongs to the old
  // version.
  const before = await read(request)
  await ana.client
    .rpc('update_date_request', { request, details: { date_location: 'My place' } })
    .throwOnError()
  expect(await accept(request, before.updated_at)).toBe(
    'This date request has changed. Please look at it again.',
  )
  expect(await read(request)).toMatchObject({ status: 'pending', date_location: 'My place' })
  expect(await accept(request, (await read(request)).updated_at)).toBeUndefined()

  const withdrawn = await ask()
  await ana.client.rpc('cancel_date_request', { request: withdrawn }).throwOnError()
  // The time stamp is outdated here as well, yet the answer speaks of the cancellation: that is
  // the more useful reason and has to win.
  expect(await accept(withdrawn, before.updated_at)).toBe('This date request has been cancelled.')

  const past = await ask()
  await accept(past, (await read(past)).updated_at)
  // Moved into the past directly, after it was accepted, since no request can be made or accepted
  // for a time gone by.
  await sql(`update dating_date_requests set date_time = now() - interval '1 day' where id = $1`, past)
  const { data: match } = await ben.client.from('own_dating_matches').select('id').single().throwOnError()
  await ben.client.rpc('unmatch_dating_member', { match: match.id }).throwOnError()
  // Unmatching cancels the accepted date of 2090, but the one of yesterday has taken place and
  // keeps its status.
  expect([(await read(request)).status, (await read(past)).status]).toEqual(['cancelled', 'accepted'])
})

test('no date is asked for, moved or accepted in the past', async () => {
  const [ana, ben] = [await dater('Ana'), await dater('Ben')]
  await like(ana, ben)
  await like(ben, ana)
  const ask = (date_time: string) =>
    ana.client.rpc('create_date_request', {
      recipient: ben.id,
      details: { date_title: 'Dinner', date_location: 'Harbour', date_time },
    })
  const inThePast = { error: { message: 'This date lies in the past.' } }
  expect(await ask('2020-01-01T18:00:00Z')).toMatchObject(inThePast)
  const { id: request } = (await ask('2090-01-01T18:00:00Z').throwOnError()).data
  const details = { date_time: '2020-01-01T18:00:00Z' }
  expect(await ana.client.rpc('update_date_request', { request, details })).toMatchObject(inThePast)
  // Time passes while a request waits, so the date has to be checked again on accepting. Declining
  // remains possible, as it settles the request without any date coming about.
  await sql(`update dating_date_requests set date_time = now() - interval '1 minute' where id = $1`, request)
  const answer = (reply: string) => ben.client.rpc('respond_to_date_request', { request, answer: reply })
  expect(await answer('accepted')).toMatchObject(inThePast)
  expect((await answer('declined')).error).toBeNull()
})

test('date requests reach nobody in a loop, and an answer across a block names nobody', async () => {
  const [ana, ben] = [await dater('Ana'), await dater('Ben')]
  await like(ana, ben)
  await like(ben, ana)
  const details = { date_title: 'Dinner', date_location: 'Harbour', date_time: '2030-01-01T18:00:00Z' }
  const ask = () => ana.client.rpc('create_date_request', { recipient: ben.id, details })
  let sent = 0
  // Each request is withdrawn before the next, because only one to the same match may wait at a
  // time. The bound of 20 ends the loop even if nothing is ever refused.
  for (; sent < 20; sent++) {
    const { data, error } = await ask()
    if (error) break
    await ana.client.rpc('cancel_date_request', { request: data.id }).throwOnError()
  }
  // The sixth attempt is refused: withdrawing a request doesn't give back the notice it has
  // caused.
  expect(sent).toBe(5)
  expect((await noticesOf(ben)).filter(notice => notice.startsWith('New Date Request'))).toHaveLength(5)

  // Lets two days pass for what has been told, so that Ana can ask once more.
  await sql(`update private.told_acts set told_at = now() - interval '2 days'`)
  const { data: request } = await ask().throwOnError()
  await ana.client.from('blocked_users').insert({ blocker_id: ana.id, blocked_id: ben.id }).throwOnError()
  // The notice would normally carry Ben's name, and a name can hold any message. After the block
  // it therefore says 'Someone'.
  await ben.client
    .from('users')
    .update({ full_name: 'I know where you live' })
    .eq('id', ben.id)
    .throwOnError()
  await ben.client.rpc('respond_to_date_request', { request: request.id, answer: 'declined' }).throwOnError()
  expect((await noticesOf(ana)).at(-1)).toBe('Date Request Declined: Someone declined your date request.')
})

test('a new column of a profile or its pictures reaches nobody else until it is listed', async () => {
  const ana = await dater('Ana')
  // One connection for the whole transaction, since the pool could run each query on another one,
  // where the added columns can't be seen.
  const client = await backend.pool.connect()
  try {
    await client.query('begin')
    // The default fills the column in existing rows as well as in the ones added below, so there
    // is something that could slip out.
    for (const table of ['dating_profiles', 'dating_photos', 'dating_videos'])
      await client.query(`alter table ${table} add private_note text default 'between us'`)
    await client.query(
      `with profile as (select id from dating_profiles where user_id = $1),
         photo as (insert into dating_photos (dating_profile_id, photo_url) select id, 'photo' from profile)
       insert into dating_videos (dating_profile_id, video_url) select id, 'video' from profile`,
      [ana.id],
    )
    // Calls the function that composes a shown profile directly. The clients use other connections
    // and would wait for the locks of this transaction.
    const { rows } = await client.query(
      'select private.shown_dating_profile(p) as shown from dating_profiles p where user_id = $1',
      [ana.id],
    )
    // The photo and the video have to be there, or the missing note would prove nothing.
    expect(rows[0].shown).toMatchObject({
      photos: [{ photo_url: 'photo' }],
      videos: [{ video_url: 'video' }],
    })
    expect(JSON.stringify(rows)).not.toContain('private_note')
  } finally {
    // Also takes back the added columns, as Postgres can undo changes to tables. It has to come
    // before the release, or the next user of the connection would inherit the open transaction.
    await client.query('rollback')
    client.release()
  }
})

test('one date request to a match waits at a time, however often and fast it is sent', async () => {
  const [ana, ben] = [await dater('Ana'), await dater('Ben')]
  await like(ana, ben)
  await like(ben, ana)
  const details = { date_title: 'Dinner', date_location: 'Harbour', date_time: '2030-01-01T18:00:00Z' }
  const ask = (who: Member, whom: Member) =>
    who.client.rpc('create_date_request', { recipient: whom.id, details })
  const asked = await Promise.all([ask(ana, ben), ask(ana, ben), ask(ana, ben)])
  // Refused requests have no data and drop out here, so of the three sent at once exactly one may
  // remain.
  const [sent, ...more] = asked.flatMap(({ data }) => data ?? [])
  expect(more).toEqual([])
  expect(asked.find(({ error }) => error)?.error?.message).toMatch(/still waiting for an answer/)
  // The limit applies to each direction: Ana's waiting request doesn't keep Ben from asking her.
  expect((await ask(ben, ana)).error).toBeNull()
  await ben.client
    .rpc('respond_to_date_request', { request: sent?.id as string, answer: 'declined' })
    .throwOnError()
  expect((await ask(ana, ben)).error).toBeNull()
})

test('admins find a dating profile by name or address, however many are newer', async () => {
  const [admin, old] = [await backend.staff('admin'), await dater('Zoë Old_Timer')]
  // Made older than all the others. With at most one result, a search that cut the list before
  // filtering would miss this profile.
  await sql(`update dating_profiles set created_at = '2001-01-01' where user_id = $1`, old.id)
  const { data: profile } = await old.client.from('dating_profiles').select('id').single().throwOnError()
  const find = (who: Member, search: string) => who.client.rpc('find_dating_profiles', { search, at_most: 1 })
  // Spaces around the search, letter case and the dots on the ë don't matter. The underscore and
  // the percent sign stand for themselves, so 'zoe%timer' finds nothing.
  expect((await find(admin, ' zoe OLD_t')).data).toEqual([profile.id])
  expect((await find(admin, 'zoe%timer')).data).toEqual([])
  expect((await find(old, 'zoe')).error?.code).toBe('42501')

  const other = await dater('Somebody')
  await like(old, other)
  await like(other, old)
  const pairs = async (who: Member, kind: string, search: string) =>
    who.client.rpc('find_dating_pairs', { kind, search })
  // Two members who like each other make one match, but two likes.
  for (const [kind, count] of Object.entries({ matches: 1, likes: 2 })) {
    expect((await pairs(admin, kind, 'zoë old_')).data).toHaveLength(count)
    expect((await pairs(admin, kind, 'zoe%old')).data).toEqual([])
    expect((await pairs(old, kind, 'zoe')).error?.code).toBe('42501')
  }
})

test('whose dating profile is suspended asks nobody for a date and accepts none, but can decline and cancel', async () => {
  const [ana, ben] = [await dater('Ana'), await dater('Ben')]
  await like(ana, ben)
  await like(ben, ana)
  const details = { date_title: 'Dinner', date_location: 'Harbour', date_time: '2030-01-01T18:00:00Z' }
  const ask = (who: Member, whom: Member) =>
    who.client.rpc('create_date_request', { recipient: whom.id, details })
  // Both requests have to be sent before the suspension, which would block Ana's own.
  const [sent, received] = [(await ask(ana, ben)).data, (await ask(ben, ana)).data]
  await sql('update dating_profiles set admin_suspended = true where user_id = $1', ana.id)

  const answer = (reply: string) =>
    ana.client.rpc('respond_to_date_request', { request: received.id, answer: reply })
  const change = ana.client.rpc('update_date_request', { request: sent.id, details: { date_title: 'Tea' } })
  // Asking, changing and accepting all move towards a date and meet the same refusal. Declining
  // and cancelling lead away from one and stay open to her.
  for (const { error } of [await ask(ana, ben), await change, await answer('accepted')])
    expect(error?.message).toBe('Your dating profile is suspended.')
  expect((await answer('declined')).error).toBeNull()
  expect((await ana.client.rpc('cancel_date_request', { request: sent.id })).error).toBeNull()

  // Nor does a date that is over keep anybody in dating.
  await sql(
    `insert into dating_date_requests (match_id, from_user_id, to_user_id, date_title, date_location, date_time)
     select id, $1, $2, 'Tea', 'Harbour', now() - interval '1 day' from dating_matches where $1 in (user1_id, user2_id)`,
    ben.id,
    ana.id,
  )
  // Touches just the date that was inserted above, because Ben's earlier request has already been
  // declined.
  await sql(
    `update dating_date_requests set status = 'accepted' where from_user_id = $1 and status = 'pending'`,
    ben.id,
  )
  await sql(`update users set date_of_birth = '2015-01-01' where id = $1`, ben.id)
  expect((await ana.client.rpc('delete_dating_profile')).error).toBeNull()
})

// Each case gives the expected score and then the two profiles. Lists agree in part, as with Music
// and Art out of three interests each, and the second case has values on one side only. Two empty
// profiles contradict each other in nothing and reach 100.
test.each([
  [
    60,
    {
      interests: ['Hiking', 'Music', 'Art'],
      values: ['Family', 'Honesty'],
      relationship_goals: ['Long-term'],
      mood: 'chill',
      weekend_style: 'homebody',
    },
    {
      interests: ['Music', 'Art', 'Travel'],
      values: ['Family'],
      relationship_goals: ['Long-term', 'Marriage'],
      mood: 'chill',
      weekend_style: 'exploring',
    },
  ],
  [
    26,
    {
      interests: ['Music', 'Art'],
      values: ['Family'],
      relationship_goals: ['Casual'],
      mood: 'fun',
      weekend_style: 'exploring',
    },
    { interests: ['Art', 'Travel'], relationship_goals: ['Marriage'], mood: 'fun' },
  ],
  [100, {}, {}],
])('two profiles agree to %i of 100', async (score, a, b) => {
  const [ana, ben] = [await dater('Ana', a), await dater('Ben', b)]
  const asked = async (who: Member, other: Member) =>
    (await who.client.rpc('dating_compatibility', { member: other.id })).data
  expect(await asked(ana, ben)).toBe(score)
  // Ben doesn't learn that she looked.
  const scores = async (who: Member) =>
    (await who.client.from('dating_compatibility_scores').select('compatibility_score')).data
  // Looking stores a score that Ana can read and Ben can't. This has to be checked before Ben asks
  // himself.
  expect([await scores(ana), await scores(ben)]).toEqual([[{ compatibility_score: score }], []])
  // The same from the other side, although the lists of the two differ in length.
  expect(await asked(ben, ana)).toBe(score)
})

test('badges are seen by whoever may open the profile', async () => {
  const [badged, stranger] = [await dater('Badged'), await backend.member('Stranger')]
  await sql(`insert into user_dating_badges (user_id, badge_type) values ($1, 'verified')`, badged.id)
  // Asked by a member who has no dating profile, which shows that none is needed to see badges.
  const seen = async () => (await stranger.client.from('user_dating_badges').select('badge_type')).data
  expect(await seen()).toEqual([{ badge_type: 'verified' }])
  await sql('update dating_profiles set is_active = false where user_id = $1', badged.id)
  // The badge is still stored; it is hidden together with the profile.
  expect(await seen()).toEqual([])
})
