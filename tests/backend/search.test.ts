/*
 * Checks who can find whom through `search_users`, and how much of a relationship the answer gives
 * away. Members are set up partly through their own clients, where the rules apply, and partly
 * through the pool, which writes settings and proven numbers directly. All tests share one
 * database that isn't emptied in between, so a new member whose name fits an exact list expected
 * later will break that test. Searches run as `viewer` unless another member is passed.
 */
import { type Member, startTestBackend, type TestBackend } from '../backend'

let backend: TestBackend
let viewer: Member
beforeAll(async () => {
  backend = await startTestBackend()
  viewer = await backend.member('Vera Viewer')
})
afterAll(() => backend.stop())

/**
 * Counted up at each use, so no two members get the same number: the first is +12125550100, the
 * next +12125550101.
 */
let lastNumber = 2_125_550_100

/**
 * Makes a member whose number counts as proven, unlike a bare `backend.member`; several tests rest
 * on that difference. Just the first space of the name is replaced, so Mara Lindqvist becomes
 * mara_lindqvist.
 */
async function person(name: string, privacy: object | null = null) {
  const member = await backend.member(name)
  const phone = `+1${lastNumber++}`
  const username = name.toLowerCase().replace(' ', '_')
  await backend.pool.query(
    'update users set phone_number = $2, phone_verified = true, username = $3 where id = $1',
    [member.id, phone, username],
  )
  await backend.pool.query('update user_settings set privacy_settings = $2 where user_id = $1', [
    member.id,
    privacy,
  ])
  return { ...member, phone, username }
}

async function search(search_query: string, who = viewer) {
  const { data, error } = await who.client.rpc('search_users', { search_query })
  // Throwing here keeps a refused search from passing as one without hits.
  if (error) throw error
  return data as Record<string, unknown>[]
}

const names = async (text: string, who = viewer) => (await search(text, who)).map(hit => hit.full_name)

const register = (who: Member, name: string, phone: string) =>
  who.client.rpc('register_relationship', { name, phone, relationship_type: 'married' })

test('finds members by name, username and number, and matches what was typed literally', async () => {
  const mara = await person('Mara Lindqvist')
  await person('Tamara Holm')
  await person('Mar%a 100')
  // The order counts: the name that begins with the text precedes the one that merely contains it.
  expect(await names('mara')).toEqual(['Mara Lindqvist', 'Tamara Holm'])
  expect(await names('lindq')).toEqual(['Mara Lindqvist'])
  expect(await names('li')).toEqual(['Mara Lindqvist'])
  expect(await names('mara_l')).toEqual(['Mara Lindqvist'])
  expect(await names('@mara_l')).toEqual(['Mara Lindqvist'])
  expect(await names(mara.phone)).toEqual(['Mara Lindqvist'])
  // As a LIKE pattern, r%a would fit Mara and Tamara as well. One hit shows that the percent sign
  // was taken as typed.
  expect(await names('r%a')).toEqual(['Mar%a 100'])
  expect(await names('  ')).toEqual([])
  expect((await backend.visitor().rpc('search_users', { search_query: 'mara' })).error?.code).toBe('42501')
})

test('finds names without the accents that nobody types, and with them', async () => {
  await person('Zoë Ångström')
  await person('Søren Đặng')
  // The last text also fits Søren Đặng, hence toContain and not an exact list.
  for (const text of ['zoe ang', 'Zoë', 'ANGSTROM', 'ångst', 'an']) {
    expect(await names(text)).toContain('Zoë Ångström')
  }
  // ø and đ have no Unicode decomposition, so stripping combining marks alone would not turn this
  // name into soren dang.
  expect(await names('soren dang')).toEqual(['Søren Đặng'])
})

test.each([
  ['Ana Luisa Hohenstein', ['ana hohenstein', 'Hohenstein, Ana', 'ana  luisa', 'luisa ána hohen']],
  ['Grace Mbeki-Nduka', ['mbeki grace', 'nduka mbeki', 'grace mb', 'mbeki-nduka']],
  ['Li  Na', ['na li', 'li na', ' Li   Na ']],
  ["Sinéad O'Connor", ['oconnor sinead', 'O’Connor', 'o connor']],
  ['Anna (Annie) Groß', ['annie gross', '"Anna Groß"']],
])('finds %s by any of the words, in any order', async (name, texts) => {
  const { id } = await person(name)
  for (const text of texts) expect((await search(text)).map(hit => hit.id)).toContain(id)
  // Every word has to fit: one that isn't in the name leaves no hit, however well the others
  // match.
  expect(await names(`${texts[0]} somebody`)).toEqual([])

  // Kai registers a partner under the same name with a number that no member has. Once staff
  // verify the claim, the name belongs to an account and also to a partner without one, and each
  // text must find both.
  const kai = await backend.member('Registrant')
  const { data: claim } = await register(kai, name, `+1${lastNumber++}`)
  const admin = await backend.staff('admin')
  await admin.client.rpc('staff_verify_relationship', { relationship: claim.id }).throwOnError()
  for (const text of texts) {
    expect((await search(text)).map(hit => hit.partner_user_id)).toContain(kai.id)
    const call = async (procedure: string) =>
      (await admin.client.rpc(procedure, { search: text, at_most: 9 }).throwOnError()).data
    // toMatchObject compares the length of arrays as well, so staff must get exactly one account
    // and one relationship for each text.
    expect(await call('find_accounts')).toMatchObject([{ id }])
    expect(await call('find_relationships')).toMatchObject([{ id: claim.id }])
  }
  const asked = await kai.client.rpc('find_relationships', { search: name, at_most: 9 })
  expect(asked.error?.code).toBe('42501')
})

test('whole names come before the many that begin alike', async () => {
  const { id } = await person('Wu Xi')
  // All 45 names hold a word starting with xi and one starting with wu, so they match the query
  // too. Wu Xi has to come first because its words match whole.
  for (let i = 0; i < 45; i++) await backend.member(`Xiomara Wurst${i}`)
  expect((await search('xi wu'))[0]).toMatchObject({ id })
})

/**
 * Takes the whole path to a verified couple: `one` registers, `other` finds the request and
 * accepts it. The first request is taken, so `other` should have no older one waiting. If none
 * arrived, reading its id throws and the test stops here.
 */
const couple = async (one: Member, other: Member & { phone: string }) => {
  await register(one, other.name, other.phone)
  const { data } = await other.client.from('relationship_requests').select().eq('to_user_id', other.id)
  await other.client.rpc('accept_relationship_request', { request: data?.[0].id }).throwOnError()
}

test('one answer holds the relationship of each hit, and confirmed partners without an account', async () => {
  const [ida, jon] = [await person('Ida Berg'), await person('Jon Dahl')]
  await couple(ida, jon)
  // A search by name gives away neither number. The next search is by the full number, and then
  // the hit does carry it.
  expect(await search('ida berg')).toMatchObject([
    {
      id: ida.id,
      email: null,
      phone_number: null,
      relationship_type: 'married',
      relationship_status: 'verified',
      partner_name: 'Jon Dahl',
      partner_phone: null,
      partner_user_id: jon.id,
    },
  ])
  expect(await search(ida.phone)).toMatchObject([{ id: ida.id, phone_number: ida.phone }])

  const kai = await person('Kai Moen')
  const { data: claim } = await register(kai, 'Absent Partner', '+12125557777')
  // Until it is verified, a claim reveals nothing about the person named: that name finds nobody,
  // and Kai's own hit says pending without a type or partner.
  expect(await search('absent')).toEqual([])
  expect(await search('kai moen')).toMatchObject([
    { relationship_status: 'pending', relationship_type: null, partner_name: null },
  ])

  const admin = await backend.staff('admin')
  await admin.client.rpc('staff_verify_relationship', { relationship: claim.id }).throwOnError()
  // The row is built from the partner's side: no account, therefore no id, and Kai, who
  // registered, stands as the partner.
  const absent = {
    id: null,
    full_name: 'Absent Partner',
    phone_number: null,
    relationship_status: 'verified',
    partner_name: 'Kai Moen',
    partner_user_id: kai.id,
  }
  expect(await search('absent')).toMatchObject([absent])
  expect(await search('+12125557777')).toMatchObject([{ ...absent, phone_number: '+12125557777' }])
  // Part of a number finds nothing; it has to be complete.
  expect(await search('5557777')).toEqual([])
})

test('members choose who finds them and by what', async () => {
  await person('Olga Hidden', { searchVisibility: false })
  const unlisted = await person('Olga Unlisted', { allowSearchByPhone: false })
  // `searchVisibility` takes a member out of the search by name, while `allowSearchByPhone` closes
  // the number alone.
  expect(await names('olga')).toEqual(['Olga Unlisted'])
  expect(await names(unlisted.phone)).toEqual([])
})

test('a number finds its owner alone, and nobody who only typed it', async () => {
  const [owner, copycat] = [await person('Rita Owner'), await backend.member('Rita Copycat')]
  // Typing a number into one's own row doesn't prove it, so the search below still leads to the
  // owner.
  await copycat.client.from('users').update({ phone_number: owner.phone }).eq('id', copycat.id).throwOnError()
  expect(await names(owner.phone)).toEqual(['Rita Owner'])

  // The number was given to somebody else, who proves it.
  await backend.pool.query('update users set phone_verified = true where id = $1', [copycat.id])
  expect(await names(owner.phone)).toEqual(['Rita Copycat'])
  // No filter is given and `single` fails unless exactly one row comes back, so `accounts` has to
  // show members just their own. Proving the number for the copycat took the proof from its former
  // owner.
  const { data } = await owner.client.from('accounts').select('phone_verified').single()
  expect(data).toEqual({ phone_verified: false })
})

test('a couple is seen as both partners chose, and reads as private otherwise', async () => {
  const [una, vic, alone] = [await person('Una Lund'), await person('Vic Lund'), await person('Alone Lund')]
  await couple(una, vic)
  const stranger = await backend.member('Stranger')
  // Replaces the whole settings object, so an earlier choice doesn't linger.
  const choose = (who: Member, profileVisibility: string) =>
    backend.pool.query('update user_settings set privacy_settings = $2 where user_id = $1', [
      who.id,
      { profileVisibility },
    ])
  // Asks the profile and the search, and insists that they agree. A member missing from the search
  // fails as well, since undefined is not null. For a private answer the text is searched for both
  // names together, because the member's own name may appear.
  const seen = async (who: Member, whose: Member) => {
    const { data } = await who.client.rpc('get_member_relationship', { member: whose.id }).throwOnError()
    const hit = (await search(whose.name.toLowerCase(), who)).find(({ id }) => id === whose.id)
    expect(data?.[0]?.status ?? null).toBe(hit?.relationship_status)
    if (hit?.relationship_status === 'private') {
      expect(JSON.stringify([data, hit])).not.toMatch(/Vic.*Una|Una.*Vic|married/)
    }
    return hit?.relationship_status
  }
  expect([await seen(stranger, una), await seen(stranger, alone)]).toEqual(['verified', null])

  await choose(vic, 'private')
  await choose(alone, 'private')
  // Una chose nothing, yet Vic's choice covers her too. Alone has no partner and reads the same,
  // so private doesn't tell whether there is one.
  for (const whose of [una, vic, alone]) expect(await seen(stranger, whose)).toBe('private')
  expect([await seen(una, una), await seen(una, vic)]).toEqual(['verified', 'verified'])

  await choose(vic, 'verified-only')
  expect(await seen(stranger, una)).toBe('private')
  // `person` sets a proven number and `backend.member` didn't for the stranger, which is what
  // verified-only turns on.
  expect(await seen(await person('Proven'), una)).toBe('verified')
})

test('a block hides both from each other, also through the partner; its author finds the profile', async () => {
  const [uma, pest, love] = [await person('Uma Quiet'), await person('Pest'), await person('Love Quiet')]
  await couple(uma, love)
  await uma.client.from('blocked_users').insert({ blocker_id: uma.id, blocked_id: pest.id })
  expect(await names('uma')).toEqual(['Uma Quiet'])
  expect([await names('uma', pest), await names('pest', uma)]).toEqual([[], []])
  // Love blocked nobody and is still found, but naming the partner would lead Pest to Uma.
  expect(await search('love quiet', pest)).toMatchObject([
    { relationship_status: 'private', partner_name: null, partner_user_id: null },
  ])
  const ask = async (who: Member, procedure: string, member: Member) =>
    (await who.client.rpc(procedure, { member: member.id })).data
  expect(await ask(pest, 'get_member_relationship', uma)).toEqual([])
  expect(await ask(pest, 'get_profile', uma)).toEqual([])
  // The block works one way here: its author can open the profile, the blocked member gets no row.
  expect(await ask(uma, 'get_profile', pest)).toMatchObject([{ full_name: 'Pest' }])
})

test('a profile counts what its viewer may see', async () => {
  const [ivo, fan] = [await person('Ivo Kask'), await person('Fan')]
  await fan.client.from('follows').insert({ follower_id: fan.id, following_id: ivo.id })
  // One post of each status: the fan's count leaves out the pending one, its author's count has
  // both.
  for (const status of ['approved', 'pending']) {
    const post = [ivo.id, status]
    await backend.pool.query(`insert into posts (user_id, moderation_status) values ($1, $2)`, post)
  }
  const profile = async (who: Member) => (await who.client.rpc('get_profile', { member: ivo.id })).data?.[0]
  expect(await profile(fan)).toMatchObject({
    full_name: 'Ivo Kask',
    post_count: 1,
    follower_count: 1,
    following_count: 0,
  })
  expect(await profile(ivo)).toMatchObject({ post_count: 2 })
})

test('numbers can’t be tried out one after the other, nor anybody searched for before an address is confirmed', async () => {
  const [target, guesser] = [await person('Greta Target'), await backend.member('Guesser')]
  const find = async (search_query: string, who: Member = guesser) =>
    who.client.rpc('search_users', { search_query })
  // Names a known member together with a guessed number, which would be a second way to test
  // whether the number is theirs.
  const tryOn = (phone: string) =>
    guesser.client.rpc('register_relationship', {
      name: '',
      phone,
      relationship_type: 'dating',
      partner: target.id,
    })
  // Uses up both ways of guessing with 60 different numbers. Registrations throw on an error, so
  // all 60 of those must go through.
  for (let i = 0; i < 60; i++) {
    await find(`+1303555${1000 + i}`)
    await tryOn(`+1303555${1000 + i}`).throwOnError()
  }
  // This is the right number and is refused all the same, so the answer doesn't confirm the guess.
  // The search by name further down still works.
  expect((await find(target.phone)).error?.message).toMatch('Please try again in an hour.')
  expect((await tryOn('+13035552000')).error?.message).toMatch('Please try again in an hour.')
  expect((await find('greta')).data).toHaveLength(1)
  const unconfirmed = await backend.member('Fresh', { confirmed: false })
  expect((await find('greta', unconfirmed)).error?.message).toBe('Please confirm your email address first.')
})

/** What each partner of a couple chose, and who looks: the search, the profile and the search by face agree. */
describe('one rule for who sees a couple', () => {
  type Viewer = 'stranger' | 'proven' | 'blocked by one' | 'blocker of one' | 'partner'
  const none = {}
  // Columns are the viewer, what the registrant chose, what the partner chose, and whether the
  // couple is seen. The stricter choice wins, whichever of the two made it, and a partner sees the
  // couple regardless.
  test.each<[Viewer, object, object, boolean]>([
    ['stranger', none, none, true],
    ['stranger', { profileVisibility: 'private' }, none, false],
    ['stranger', none, { profileVisibility: 'private' }, false],
    ['stranger', none, { profileVisibility: 'verified-only' }, false],
    ['proven', { profileVisibility: 'verified-only' }, { profileVisibility: 'verified-only' }, true],
    ['proven', none, { profileVisibility: 'private' }, false],
    ['blocked by one', none, none, false],
    ['blocker of one', none, none, false],
    ['partner', { profileVisibility: 'private' }, { profileVisibility: 'private' }, true],
  ])('%s, registrant %j, partner %j: %s', async (kind, registrantChose, partnerChose, isSeen) => {
    // The running number makes the names unique across the cases, since couples from earlier rows
    // stay in the database.
    const one = await person(`Ruth ${lastNumber}`, registrantChose)
    const other = await person(`Otto ${lastNumber}`, partnerChose)
    await couple(one, other)
    await backend.pool.query(
      `update relationships set partner_face_photo = 'https://example.com/storage/v1/object/public/avatars/x'
       where user_id = $1`,
      [one.id],
    )
    const who =
      kind === 'partner'
        ? other
        : kind === 'proven'
          ? await person(`Vera ${lastNumber}`)
          : await backend.member('Vera')
    // "One" in these labels means one of the couple, and it is `other`, not the variable `one`.
    // The lookups below ask for `one`, so a block with the partner has to hide the couple there as
    // well.
    const blocks = { 'blocked by one': [other.id, who.id], 'blocker of one': [who.id, other.id] }
    if (kind in blocks) {
      await backend.pool.query(
        'insert into blocked_users (blocker_id, blocked_id) values ($1, $2)',
        blocks[kind as keyof typeof blocks],
      )
    }

    const { data: profile } = await who.client
      .rpc('get_member_relationship', { member: one.id })
      .throwOnError()
    const hit = (await search(one.name, who)).find(({ id }) => id === one.id)
    // An empty select list is valid in Postgres and returns rows without columns; the row count is
    // all that's needed.
    const faces = await backend.pool.query('select from private.findable_faces($1) where user_id = $2', [
      who.id,
      one.id,
    ])
    const seen = {
      search: hit?.partner_name === other.name,
      profile: profile?.[0]?.partner_name === other.name,
    }
    // Comparing the three answers as one object makes a failure show which of them disagrees.
    expect({ ...seen, face: faces.rowCount === 1 }).toEqual({ search: isSeen, profile: isSeen, face: isSeen })
  })
})
